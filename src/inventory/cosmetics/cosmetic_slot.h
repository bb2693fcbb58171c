#pragma once
#include "assets/images/graphic_borrower.h"
#include "assets/images/graphic_fader.h"
#include "assets/images/picture_retry.h"
#include "assets/images/picture_sign.h"
#include "assets/kinds/cosmetic_source.h"
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"

namespace inventory {

struct CosmeticCallbacks {
    /// Called once the cosmetic itself is drawn, never for a placeholder.
    engine::Callback<void(assets::CosmeticVisual)> onApplied;
    /// Called when there is nothing to draw or the load has failed.
    engine::Callback<void()> onFailed;
};

/// Shows one cosmetic in a graphic that another view owns: at once when it is ready, otherwise after a placeholder and
/// a spinner, with a retry after a failure. The host is an image or a skeleton graphic; art of the other kind goes into
/// a child. Screens use the facades of cosmetic_views.h.
class CosmeticSlot final : public engine::Component, public assets::GraphicBorrower {
public:
    struct Request {
        engine::Ref<assets::CosmeticSource> source;
        std::string id;
        CosmeticCallbacks callbacks;
        bool centerSticker = false;  // centres a skeleton in a skeleton host's rectangle
        bool placeholder = true;     // draws the source's placeholder and missing art
    };

    /// The slot of the host's node, added when missing. Throws for a host of another kind.
    static CosmeticSlot& For(engine::Graphic& host);

    /// Where the spinner and the retry icon go; null is the host's own rectangle.
    void SetIndicatorArea(engine::Node* area);
    /// Replaces the current request, whose callbacks are then never called.
    void Show(Request request);
    /// Drops the request and hands the host back as it was, with whatever art was last put into it.
    void Cancel() override;

    bool IsLoading() const { return loading_; }
    /// What was drawn last, placeholders included.
    const assets::CosmeticVisual& Shown() const { return shown_; }

    void OnResize() override { FitAddedSpine(); }
    void OnDestroy() override { RemoveIndicators(); }

private:
    // Requests
    void EndRequest();
    engine::Task<> Load(int requestNumber);
    bool StillOwnsHost() const;
    void OfferRetry();
    engine::Task<> RetryLater(engine::Lifetime& whileFailed);
    void Retry();
    engine::Node& IndicatorTarget() const { return indicatorArea_ ? *indicatorArea_ : GetNode(); }
    void SetLoading(bool loading);
    void RemoveIndicators();

    // Drawing
    engine::Graphic* Draw(const assets::CosmeticVisual& visual);
    void DrawWithFade(const assets::CosmeticVisual& visual);
    engine::Graphic& DrawPicture(const engine::Sprite& sprite);
    engine::Graphic& DrawSkeletonInHost(const assets::CosmeticVisual& visual);
    engine::Graphic& DrawSkeletonInChild(const assets::CosmeticVisual& visual);
    void HidePicture();
    void HideSkeleton();
    template <class T> T& AddChildGraphic(const char* name);
    void PlaceAddedImage();
    void FitAddedSpine();
    void MeasureSpineArea();
    void StartStickerCentering();
    void CenterSticker();
    assets::GraphicFader& FaderOf(engine::Graphic& graphic);

    // Handing the host back
    void EnableHostImage();
    void ApplyHostMaterial(const assets::CosmeticVisual& visual);
    void RestoreHostMaterial();
    void UndoStickerCentering();
    void Thaw();

    engine::Ref<engine::Image> hostImage_;
    engine::Ref<engine::SkeletonGraphic> hostSpine_;
    engine::Ref<engine::Image> addedImage_;
    engine::Ref<engine::SkeletonGraphic> addedSpine_;
    std::map<engine::Graphic*, assets::GraphicFader> faders_;

    engine::Ref<engine::Node> indicatorArea_;
    engine::Ref<assets::LoadingSpinner> spinner_;
    engine::Ref<assets::RetryIcon> retryIcon_;

    Request request_;
    int requestNumber_ = 0;  // only the load of this number may draw
    bool loading_ = false;
    engine::Lifetime whileFailed_{this};
    assets::PictureRetry pauses_;
    assets::CosmeticVisual shown_;

    // What the hosts hold by the slot's doing
    engine::Sprite drawnSprite_;
    std::shared_ptr<const engine::SkeletonData> drawnSkeleton_;
    std::optional<engine::Area> spineArea_;  // the box of a skeleton in the host, where a picture goes too
    std::optional<engine::Vec2> stickerSpineCenter_;

    // What the slot has changed about the host
    bool hidHostImage_ = false;
    bool frozenWhileEmpty_ = false;
    bool hostMaterialSwapped_ = false;
    std::optional<engine::Vec2> hostOffset_;
    engine::Lifetime whileCentering_{this};
};

}  // namespace inventory
