#pragma once
#include "assets/images/graphic_fader.h"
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
        engine::Callback<void()> retry = {};  // offered to the player after a failure, and run when the network is back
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
    void OfferRetry(engine::Callback<void()> retry);
    void EndLoading();
    void EndRetry();

    engine::Ref<engine::Graphic> graphic_;
    std::optional<GraphicFader> fader_;
    engine::Sprite drawnWhenLoadingBegan_;
    int requestNumber_ = 0;
    bool loading_ = false;
    bool failed_ = false;
    engine::Lifetime whileFailed_{this};
};

}  // namespace assets
