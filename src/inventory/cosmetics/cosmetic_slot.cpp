/*
 * Draws a picture or a skeleton into a host graphic, or into an added child when the host is of
 * the other kind. Show draws at once what the source has ready; otherwise it draws a placeholder
 * or nothing and starts Load, which checks requestNumber_ to see whether it has been replaced
 * meanwhile. A failed load can offer a retry, which leads back to Show. Changes to the host's
 * image, material, offset and freezing are recorded as they are made, and Cancel uses these
 * records to hand the host back.
 */
#include "inventory/cosmetics/cosmetic_slot.h"

#include "assets/images/arrival_pacer.h"
#include "assets/images/remote_image.h"
#include "engine/view/layout.h"
#include "inventory/cosmetics/cosmetic_spine.h"

using namespace engine;
using assets::CosmeticVisual;

namespace inventory {

CosmeticSlot& CosmeticSlot::For(Graphic& host) {
    auto* image = dynamic_cast<Image*>(&host);
    auto* spine = dynamic_cast<SkeletonGraphic*>(&host);
    // Checked before a slot is added, so an unsuitable host doesn't get one.
    if (!image && !spine) throw std::invalid_argument("a cosmetic needs an image or a skeleton graphic");
    auto& slot = host.GetNode().FindOrAdd<CosmeticSlot>();
    slot.hostImage_ = image;
    slot.hostSpine_ = spine;
    return slot;
}

// Requests

void CosmeticSlot::Show(Request request) {
    // Has to come first: it raises the number that makes an older load drop its result.
    EndRequest();
    request_ = request;
    // Otherwise the area outlives the request, so a later picture in a skeleton host can take the
    // same box.
    if (request.centerSticker) spineArea_.reset();
    // A remote image still on its way to this host could otherwise replace the cosmetic.
    if (hostImage_) assets::RemoteImage::CancelRemoteImage(*hostImage_);

    const bool canLoad = request.source && !request.id.empty();
    if (const auto ready = canLoad ? request.source->TryGetReady(request.id) : CosmeticVisual()) {
        Draw(ready);
        request.callbacks.onApplied(ready);
        return;
    }
    // Without a placeholder this draws the empty visual, which clears what the last request
    // showed.
    Draw(request.source && request.placeholder ? request.source->PlaceholderFor(request.id) : CosmeticVisual());
    if (!canLoad) {
        request.callbacks.onFailed();
        return;
    }
    SetLoading(true);
    Load(requestNumber_).Forget();
}

void CosmeticSlot::Cancel() {
    EndRequest();
    shown_ = {};
    // A fade cut short, or a skeleton hidden while empty, would otherwise stay transparent.
    for (auto& [graphic, fader] : faders_)
        fader.Show();
    if (addedImage_) addedImage_->GetNode().SetActive(false);
    if (addedSpine_) addedSpine_->GetNode().SetActive(false);
    EnableHostImage();
    RestoreHostMaterial();
    UndoStickerCentering();
    Thaw();
}

void CosmeticSlot::EndRequest() {
    // If "a" is loading as number 5 and "b" is shown, the number becomes 6; when "a" arrives, it
    // finds 5 outdated and ends.
    ++requestNumber_;
    SetLoading(false);
    // Ends the tap handler and the timed retry together, so whichever comes first stops the other
    // by way of Show.
    whileFailed_.End();
    if (retryIcon_) retryIcon_->Hide();
}

Task<> CosmeticSlot::Load(int requestNumber) {
    // A copy, since request_ may be replaced while this waits.
    const Request request = request_;
    CosmeticVisual visual;
    try {
        visual = co_await request.source->Load(request.id);
    } catch (...) {
        // The visual stays empty, so an exception takes the same path as a source that has
        // nothing.
        LogException("loading a cosmetic");
    }
    // TryAdmit is asked last, so an empty or outdated load doesn't use up an admission.
    while (visual && requestNumber == requestNumber_ && !assets::ArrivalPacer::TryAdmit())
        co_await NextFrame();
    // Before SetLoading, so that an outdated load doesn't hide the spinner of the newer one.
    if (requestNumber != requestNumber_) co_return;
    SetLoading(false);
    // Ends without either callback when the host now shows something else.
    if (!request.source || !StillOwnsHost()) co_return;

    if (visual) {
        pauses_.Reset();
        DrawWithFade(visual);
        request.callbacks.onApplied(visual);
        co_return;
    }
    // Even when this art is drawn, the request still counts as failed and onFailed follows.
    if (const auto missing = request.source->Missing(); missing && request.placeholder) DrawWithFade(missing);
    if (request.source->CanRetry(request.id)) OfferRetry();
    request.callbacks.onFailed();
}

/// False when other code has put its own art there.
bool CosmeticSlot::StillOwnsHost() const {
    // While the host image is switched off for a skeleton child, its sprite doesn't matter.
    if (hostImage_) return hidHostImage_ || hostImage_->sprite == drawnSprite_;
    return hostSpine_ && hostSpine_->Data() == drawnSkeleton_;
}

void CosmeticSlot::OfferRetry() {
    retryIcon_ = &assets::RetryIcon::Of(IndicatorTarget());
    retryIcon_->tapped.Add(&whileFailed_, [this] { Retry(); });
    retryIcon_->Show();
    RetryLater(whileFailed_).Forget();
}

Task<> CosmeticSlot::RetryLater(Lifetime& whileFailed) {
    co_await pauses_.Next(*this, whileFailed);
    Retry();
}

void CosmeticSlot::Retry() {
    if (!request_.source) return;
    // Comes before Show, which asks the same source for the id again.
    request_.source->AllowRetry(request_.id);
    Show(request_);
}

void CosmeticSlot::SetLoading(bool loading) {
    loading_ = loading;
    if (loading) {
        spinner_ = &assets::LoadingSpinner::Of(IndicatorTarget());
        spinner_->Show();
    } else if (spinner_) {
        spinner_->Hide();
    }
}

void CosmeticSlot::SetIndicatorArea(Node* area) {
    if (indicatorArea_.Get() == area) return;
    // Must precede the change of area, because the old indicators are hidden through pointers that
    // are then dropped.
    RemoveIndicators();
    indicatorArea_ = area;
}

/// They belong to the area's node, where the next one who needs them finds them.
void CosmeticSlot::RemoveIndicators() {
    if (spinner_) spinner_->Hide();
    if (retryIcon_) retryIcon_->Hide();
    spinner_ = nullptr;
    retryIcon_ = nullptr;
}

// Drawing

/// Returns the graphic that it has drawn into.
Graphic* CosmeticSlot::Draw(const CosmeticVisual& visual) {
    shown_ = visual;
    Graphic* drawn = nullptr;
    if (visual.IsSpine()) {
        HidePicture();
        drawn = hostSpine_ ? &DrawSkeletonInHost(visual) : &DrawSkeletonInChild(visual);
    } else if (visual) {
        // Must run before HideSkeleton: it may pose the placeholder in the host to measure it, and
        // HideSkeleton clears that again.
        MeasureSpineArea();
        HideSkeleton();
        drawn = &DrawPicture(visual.Sprite);
    } else {
        HidePicture();
        HideSkeleton();
    }
    // Undoes a former Hide or unfinished fade on this graphic.
    if (drawn) FaderOf(*drawn).Show();
    return drawn;
}

void CosmeticSlot::DrawWithFade(const CosmeticVisual& visual) {
    if (Graphic* drawn = Draw(visual)) FaderOf(*drawn).FadeIn();
}

Graphic& CosmeticSlot::DrawPicture(const Sprite& sprite) {
    if (hostImage_) {
        EnableHostImage();
        hostImage_->sprite = sprite;
        drawnSprite_ = sprite;
        return *hostImage_;
    }
    if (!addedImage_) {
        addedImage_ = &AddChildGraphic<Image>("CosmeticPicture");
        addedImage_->keep_aspect = true;
    }
    PlaceAddedImage();
    addedImage_->color = hostSpine_->color;
    addedImage_->sprite = sprite;
    addedImage_->GetNode().SetActive(true);
    return *addedImage_;
}

Graphic& CosmeticSlot::DrawSkeletonInHost(const CosmeticVisual& visual) {
    // The last sticker's offset and update handler would otherwise act on the new skeleton.
    UndoStickerCentering();
    Thaw();
    ApplyHostMaterial(visual);
    CosmeticSpine::Apply(*hostSpine_, visual);
    drawnSkeleton_ = visual.SkeletonDataAsset;
    // Without centring, the bounds are kept as the box for a picture that may follow, for instance
    // after a placeholder.
    if (request_.centerSticker)
        StartStickerCentering();
    else if (auto bounds = CosmeticSpine::DrawnBounds(*hostSpine_))
        spineArea_ = bounds;
    return *hostSpine_;
}

Graphic& CosmeticSlot::DrawSkeletonInChild(const CosmeticVisual& visual) {
    if (!addedSpine_) addedSpine_ = &AddChildGraphic<SkeletonGraphic>("CosmeticSpine");
    addedSpine_->material = visual.Material;
    addedSpine_->color = hostImage_->color;
    CosmeticSpine::Apply(*addedSpine_, visual);
    addedSpine_->GetNode().SetActive(true);
    // Needs the node to be active, as FitAddedSpine returns at once for an inactive one.
    FitAddedSpine();
    return *addedSpine_;
}

void CosmeticSlot::HidePicture() {
    if (addedImage_) addedImage_->GetNode().SetActive(false);
    if (!hostImage_) return;
    // Recorded even if the slot didn't draw this sprite, so StillOwnsHost can notice a change
    // during the load.
    drawnSprite_ = hostImage_->sprite;
    // An image that is already off isn't marked, so the slot won't switch on what other code has
    // switched off.
    if (!hostImage_->SwitchedOn()) return;
    hostImage_->SetEnabled(false);
    hidHostImage_ = true;
}

void CosmeticSlot::HideSkeleton() {
    if (addedSpine_) addedSpine_->GetNode().SetActive(false);
    if (!hostSpine_) return;
    UndoStickerCentering();
    hostSpine_->Clear();
    drawnSkeleton_ = nullptr;
    // Noted only if the host was running, so that Thaw leaves a pause set by other code alone.
    if (!std::exchange(hostSpine_->frozen, true)) frozenWhileEmpty_ = true;
    FaderOf(*hostSpine_).Hide();
}

template <class T> T& CosmeticSlot::AddChildGraphic(const char* name) {
    Node& child = GetNode().AddChild(name);
    child.MakeFirst();
    // Keeps the child out of the host's layout; touches are turned off below for a similar reason,
    // so that it doesn't take them from the host.
    child.Add<LayoutElement>().ignore = true;
    T& graphic = child.Add<T>();
    graphic.catches_touches = false;
    return graphic;
}

void CosmeticSlot::PlaceAddedImage() {
    Rect& rect = addedImage_->GetNode().rect;
    if (!spineArea_) {
        rect.Stretch();
        return;
    }
    // The area is measured from the host's pivot. As both anchors meet there, a centre of (0, 50)
    // and a size of 80 by 100 can be used directly as position and sizeDelta.
    rect.anchorMin = GetNode().rect.pivot;
    rect.anchorMax = GetNode().rect.pivot;
    rect.position = spineArea_->Center();
    rect.sizeDelta = spineArea_->Size();
}

void CosmeticSlot::FitAddedSpine() {
    if (!addedSpine_ || !addedSpine_->GetNode().ActiveSelf()) return;
    Node& artwork = addedSpine_->GetNode();
    // Clears the former fit, so that it doesn't carry over into this one.
    artwork.rect.scale = {1, 1};
    artwork.rect.position = {};
    // By all poses: one pose of an animation that grows would blow it up far beyond the host.
    auto pose = CosmeticSpine::AnimationBounds(*addedSpine_);
    if (!pose) pose = CosmeticSpine::DrawnBounds(*addedSpine_);
    if (pose) CosmeticSpine::FitInRect(artwork, GetNode(), *pose);
}

/// A picture in a skeleton host takes the box that the placeholder's skeleton would.
void CosmeticSlot::MeasureSpineArea() {
    // An area that is already known is kept. If none can be measured, PlaceAddedImage stretches
    // the picture over the host.
    if (!hostSpine_ || spineArea_ || request_.centerSticker || !request_.source) return;
    const CosmeticVisual placeholder = request_.source->PlaceholderFor(request_.id);
    if (!placeholder.IsSpine()) return;
    UndoStickerCentering();
    CosmeticSpine::Apply(*hostSpine_, placeholder);
    spineArea_ = CosmeticSpine::DrawnBounds(*hostSpine_);
}

void CosmeticSlot::StartStickerCentering() {
    // Relies on UndoStickerCentering having run; otherwise an offset from earlier centring would
    // be saved as the host's own.
    hostOffset_ = std::exchange(hostSpine_->offset, {});
    CenterSticker();
    hostSpine_->updated.Add(&whileCentering_, [this] { CenterSticker(); });
}

/// By the first pose that shows anything. That centre then stays, so that the sticker can move.
void CosmeticSlot::CenterSticker() {
    if (!stickerSpineCenter_)
        if (auto bounds = CosmeticSpine::DrawnBounds(*hostSpine_)) stickerSpineCenter_ = bounds->Center();
    // With the host's centre at (0, 0) and the sticker's at (10, -5), the offset becomes (-10, 5).
    // The host's centre is read anew at each update, so a resize is followed.
    if (stickerSpineCenter_) hostSpine_->offset = GetNode().rect.Local().Center() - *stickerSpineCenter_;
}

assets::GraphicFader& CosmeticSlot::FaderOf(Graphic& graphic) {
    return faders_.try_emplace(&graphic, graphic).first->second;
}

// Handing the host back

void CosmeticSlot::EnableHostImage() {
    if (std::exchange(hidHostImage_, false) && hostImage_) hostImage_->SetEnabled(true);
}

/// A host with a material of its own keeps it.
void CosmeticSlot::ApplyHostMaterial(const CosmeticVisual& visual) {
    // Comes first, so that a material swapped in earlier isn't mistaken for the host's own.
    RestoreHostMaterial();
    if (!visual.CatalogMaterial || hostSpine_->material) return;
    hostSpine_->material = visual.CatalogMaterial;
    hostMaterialSwapped_ = true;
}

void CosmeticSlot::RestoreHostMaterial() {
    if (std::exchange(hostMaterialSwapped_, false) && hostSpine_) hostSpine_->material.reset();
}

void CosmeticSlot::UndoStickerCentering() {
    // Ends the updates before the offset is restored, so that CenterSticker can't move it again.
    whileCentering_.End();
    if (hostOffset_ && hostSpine_) hostSpine_->offset = *hostOffset_;
    hostOffset_.reset();
    stickerSpineCenter_.reset();
}

void CosmeticSlot::Thaw() {
    if (std::exchange(frozenWhileEmpty_, false) && hostSpine_) hostSpine_->frozen = false;
}

}  // namespace inventory
