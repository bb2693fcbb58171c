#include "assets/images/image_binding.h"

#include "assets/download/cosmetic_network.h"
#include "assets/images/picture_sign.h"
#include "engine/view/graphics.h"

using namespace engine;

namespace assets {

ImageBinding& ImageBinding::For(Graphic& graphic) {
    auto& binding = graphic.GetNode().FindOrAdd<ImageBinding>();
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

void ImageBinding::Show(Wish wish) {
    Cancel();
    const int request = request_;
    if (wish.placeholder) {
        Draw(*graphic_, *wish.placeholder);
        wish.onApplied(*wish.placeholder);
        if (request != request_) return;  // it wished for something else
    }
    if (!wish.picture.Done()) {
        loading_ = true;
        auto* mask = GetNode().Find<Mask>();  // what it frames stays in sight
        if (!wish.placeholder && !(mask && mask->Enabled())) fader_->Hide();
        LoadingSpinner::Of(GetNode()).Show();
    }
    drawnWhenLoadingBegan_ = Drawn(*graphic_);
    Load(request, std::move(wish)).Forget();
}

Task<> ImageBinding::Load(int request, Wish wish) {
    Sprite sprite;
    try {
        sprite = co_await wish.picture;
    } catch (...) {
        LogException("a picture");
    }
    if (request != request_ || !graphic_) co_return;
    const bool waited = loading_;
    EndLoading();
    if (Drawn(*graphic_) != drawnWhenLoadingBegan_) {  // others were faster
        fader_->Show();
        co_return;
    }
    if (sprite) {
        Draw(*graphic_, sprite);
        if (waited)
            fader_->FadeIn();
        else
            fader_->Show();
        wish.onApplied(sprite);
    } else {
        fader_->Show();
        OfferRetry(wish.retry);
        wish.onFailed();
    }
}

void ImageBinding::AfterFrame(double) {
    if (loading_ && graphic_ && Drawn(*graphic_) != drawnWhenLoadingBegan_) Cancel();
}

void ImageBinding::Cancel() {
    ++request_;
    EndLoading();
    EndRetry();
    if (graphic_) fader_->Show();
}

void ImageBinding::EndLoading() {
    if (std::exchange(loading_, false)) LoadingSpinner::Of(GetNode()).Hide();
}

void ImageBinding::OfferRetry(Callback<void()> retry) {
    if (!retry.Alive()) return;
    failed_ = true;
    auto& icon = RetryIcon::Of(GetNode());
    icon.tapped.Add(&waitsForRetry_, [retry] { retry(); });
    icon.Show();
    if (auto* network = foundation::ServiceLocator::TryFind<CosmeticNetwork>())
        network->Returned.Add(&waitsForRetry_, [this, retry] {
            if (Enabled()) retry();
        });
}

void ImageBinding::EndRetry() {
    if (!std::exchange(failed_, false)) return;
    waitsForRetry_.End();
    RetryIcon::Of(GetNode()).Hide();
}

}  // namespace assets
