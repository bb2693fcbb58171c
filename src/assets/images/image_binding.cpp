/*
 * Draws pictures into a graphic through coroutines that a newer request can overtake. Show cancels
 * what went before, puts up the placeholder or hides the graphic, and starts Load, which waits for
 * the picture and then for its turn in a frame. Cancel raises requestNumber_, so a Load that wakes
 * with an older number leaves without drawing. Retries after a failure are tied to whileFailed_
 * instead, which Cancel ends. drawnWhenLoadingBegan_ is compared with the graphic to notice
 * pictures drawn by other code.
 */
#include "assets/images/image_binding.h"

#include "assets/images/arrival_pacer.h"
#include "assets/images/picture_sign.h"
#include "engine/view/graphics.h"

using namespace engine;

namespace assets {

ImageBinding& ImageBinding::For(Graphic& graphic) {
    auto& binding = graphic.GetNode().FindOrAdd<ImageBinding>();
    // True for a new binding too. The fader is rebuilt because it remembers the resting opacity of
    // one particular graphic.
    if (binding.graphic_ != &graphic) {
        binding.graphic_ = &graphic;
        binding.fader_.emplace(graphic);
    }
    return binding;
}

Sprite ImageBinding::Drawn(const Graphic& graphic) {
    if (auto* image = dynamic_cast<const Image*>(&graphic)) return image->sprite;
    if (auto* raw = dynamic_cast<const RawImage*>(&graphic)) return Sprite::Of(raw->texture);
    return {};
}

void ImageBinding::Draw(Graphic& graphic, const Sprite& sprite) {
    if (auto* image = dynamic_cast<Image*>(&graphic)) image->sprite = sprite;
    if (auto* raw = dynamic_cast<RawImage*>(&graphic)) raw->texture = sprite.texture;
}

void ImageBinding::Show(Request request) {
    Cancel();
    const int number = requestNumber_;
    if (request.placeholder) {
        Draw(*graphic_, *request.placeholder);
        request.onApplied(*request.placeholder);
        if (number != requestNumber_) return;  // the callback has made a newer request
    }
    if (!request.picture.Done()) {
        loading_ = true;
        if (!request.placeholder) HideUnlessMasking();
        LoadingSpinner::Of(GetNode()).Show();
    }
    // Must come after the placeholder is drawn, or the placeholder would be taken for another
    // code's picture, and before Load, which compares against it.
    drawnWhenLoadingBegan_ = Drawn(*graphic_);
    Load(number, std::move(request)).Forget();
}

Task<> ImageBinding::Load(int number, Request request) {
    Sprite sprite;
    try {
        sprite = co_await request.picture;
    } catch (...) {
        LogException("a picture");
    }
    // Both limits test one shared counter. After five admissions in a frame, a picture that had to
    // load waits for the next, while one that was ready still gets in.
    const int perFrame = loading_ ? ArrivalPacer::PicturesPerFrame : ArrivalPacer::ReadyPicturesPerFrame;
    // The number is tested before TryAdmit, so an outdated request uses up no place in the frame.
    // A failed picture needs none and skips the wait.
    while (sprite && number == requestNumber_ && graphic_ && !ArrivalPacer::TryAdmit(perFrame)) {
        if (!request.placeholder) HideUnlessMasking();
        co_await NextFrame();
    }
    if (number != requestNumber_ || !graphic_) co_return;
    // Read before EndLoading clears it; it decides between fading in and showing at once.
    const bool waited = loading_;
    EndLoading();
    if (Drawn(*graphic_) != drawnWhenLoadingBegan_) {  // other code has drawn its own picture
        fader_->Show();
        co_return;
    }
    if (sprite) {
        pauses_.Reset();
        Draw(*graphic_, sprite);
        if (waited)
            fader_->FadeIn();
        else
            fader_->Show();
        request.onApplied(sprite);
    } else {
        fader_->Show();
        OfferRetry(request.retry);
        if (request.reload.Alive()) ReloadLater(whileFailed_, request).Forget();
        request.onFailed();
    }
}

/// What a mask frames stays in sight.
void ImageBinding::HideUnlessMasking() {
    auto* mask = GetNode().Find<Mask>();
    if (!mask || !mask->Enabled()) fader_->Hide();
}

// Notices another code's picture while the load is still running, so the spinner goes and the
// graphic reappears without waiting for the download.
void ImageBinding::AfterFrame(double) {
    if (loading_ && graphic_ && Drawn(*graphic_) != drawnWhenLoadingBegan_) Cancel();
}

void ImageBinding::Cancel() {
    ++requestNumber_;
    EndLoading();
    EndRetry();
    if (graphic_) fader_->Show();
}

void ImageBinding::EndLoading() {
    if (std::exchange(loading_, false)) LoadingSpinner::Of(GetNode()).Hide();
}

void ImageBinding::OfferRetry(const Callback<void()>& retry) {
    if (!retry.Alive()) return;
    failed_ = true;
    auto& icon = RetryIcon::Of(GetNode());
    icon.tapped.Add(&whileFailed_, [retry] { retry(); });
    icon.Show();
    RetryLater(whileFailed_, retry).Forget();
}

// pauses_ belongs to the binding and is reset only when Load gets a picture, so its count carries
// over from one failed request to the next. ReloadLater keeps its own.
Task<> ImageBinding::RetryLater(Lifetime& whileFailed, Callback<void()> retry) {
    co_await pauses_.Next(*this, whileFailed);
    retry();
}

Task<> ImageBinding::ReloadLater(Lifetime& whileFailed, Request request) {
    PictureRetry pauses;
    Sprite sprite;
    while (!sprite) {
        co_await pauses.Next(*this, whileFailed);
        sprite = co_await request.reload();
        if (Drawn(*graphic_) != drawnWhenLoadingBegan_) co_return;  // other code has drawn its own picture
    }
    Draw(*graphic_, sprite);
    fader_->FadeIn();
    request.onApplied(sprite);
}

void ImageBinding::EndRetry() {
    whileFailed_.End();
    if (std::exchange(failed_, false)) RetryIcon::Of(GetNode()).Hide();
}

}  // namespace assets
