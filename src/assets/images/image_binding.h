#pragma once
#include "assets/images/graphic_fader.h"
#include "assets/images/picture_retry.h"
#include "assets/images/remote_sprite_source.h"

namespace assets {

/// Puts pictures into one image as they arrive. Only the newest request counts, and nothing that other code has put
/// there is ever painted over. Made with the first picture that needs waiting.
class ImageBinding final : public engine::Component {
public:
    using Applied = engine::Callback<void(engine::Sprite)>;
    struct Request {
        engine::Task<engine::Sprite> picture;            // empty: it can't be had
        std::optional<engine::Sprite> placeholder = {};  // shown meanwhile; without one the image is hidden
        Applied onApplied = {};
        engine::Callback<void()> onFailed = {};
        // After a failure, when PictureRetry says so:
        engine::Callback<void()> retry = {};                           // is also offered to the player
        engine::Callback<engine::Task<engine::Sprite>()> reload = {};  // the image keeps what it shows meanwhile
    };

    static ImageBinding& For(engine::Graphic& graphic);
    static ImageBinding* Find(engine::Graphic& graphic) { return graphic.GetNode().Find<ImageBinding>(); }

    void Show(Request request);
    /// The image keeps what it shows; a load under way is dropped.
    void Cancel();
    void FadeIn() { fader_->FadeIn(); }
    bool IsLoading() const { return loading_; }

    /// An image's sprite or a raw image's texture; other graphics have none.
    static engine::Sprite Drawn(const engine::Graphic& graphic);
    static void Draw(engine::Graphic& graphic, const engine::Sprite& sprite);

    void AfterFrame(double) override;

private:
    engine::Task<> Load(int number, Request request);
    void HideUnlessMasking();
    void OfferRetry(const engine::Callback<void()>& retry);
    engine::Task<> RetryLater(engine::Lifetime& whileFailed, engine::Callback<void()> retry);
    engine::Task<> ReloadLater(engine::Lifetime& whileFailed, Request request);
    void EndLoading();
    void EndRetry();

    engine::Ref<engine::Graphic> graphic_;
    std::optional<GraphicFader> fader_;
    engine::Sprite drawnWhenLoadingBegan_;
    int requestNumber_ = 0;
    bool loading_ = false;
    bool failed_ = false;
    engine::Lifetime whileFailed_{this};
    PictureRetry pauses_;
};

}  // namespace assets
