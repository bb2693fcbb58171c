#pragma once
#include "engine/view/graphics.h"

namespace inventory {

/// Shows a picture or a sticker, or a turning icon while its presenter loads one.
class ImageVornView final : public engine::Component {
public:
    static const engine::TypeOf<ImageVornView> type;

    void Show() { content->SetActive(true); }
    void Hide() { content->SetActive(false); }
    void SetScale(double scale) { content->rect.scale = {scale, scale}; }
    void SetImage(const engine::Sprite& sprite);
    void ShowSticker(const std::string& stickerId);
    void ShowLoading();
    void HideLoading();

    engine::Ref<engine::Node> content;
    engine::Ref<engine::Node> loadingIcon;
    engine::Ref<engine::Image> icon;
};

}  // namespace inventory
