/*
 * Switches between a turning loading icon and a picture or sticker. ShowLoading hides the picture
 * until HideLoading; ShowSticker ends the loading itself, but SetImage does not, so its caller has
 * to.
 */
#include "inventory/cosmetics/image_vorn_view.h"

#include "engine/motion/tween.h"
#include "inventory/cosmetics/cosmetic_views.h"

using namespace engine;

namespace inventory {

const TypeOf<ImageVornView> ImageVornView::type{
    "Infrastructure.Views.ImageVornView",
    {Field("content", &ImageVornView::content), Field("loadingIcon", &ImageVornView::loadingIcon),
     Field("icon", &ImageVornView::icon)}};

void ImageVornView::SetImage(const Sprite& sprite) {
    // A sticker still loading in the icon's slot could otherwise draw over the new sprite.
    StickerView::CancelSticker(*icon);
    icon->sprite = sprite;
}

void ImageVornView::ShowSticker(const std::string& stickerId) {
    HideLoading();
    StickerView::SetSticker(*icon, stickerId);
}

void ImageVornView::ShowLoading() {
    constexpr double kTurnSeconds = 1;
    constexpr int kForever = -1;
    icon->GetNode().SetActive(false);
    loadingIcon->SetActive(true);
    // Ends the earlier turn, so that a repeated call does not leave two running on one icon.
    Tween::Kill(*loadingIcon);
    loadingIcon->rect.rotation = 0;
    Tween::Turn(*loadingIcon, -360, kTurnSeconds).SetEase(Ease::InOutBack).SetLoops(kForever);
}

void ImageVornView::HideLoading() {
    Tween::Kill(*loadingIcon);
    loadingIcon->SetActive(false);
    icon->GetNode().SetActive(true);
}

}  // namespace inventory
