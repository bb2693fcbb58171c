#pragma once
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"

namespace seasons {

/// A picture, a text and one button: what is behind a board's banner.
class Popup_Banner : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Banner> type;
    /// An empty text gives way to the usual one. Without a link the button closes the popup.
    struct Content {
        std::string title, description, buttonText, imageUrl, url;
    };
    void Setup(const Content& content);
    void OnButtonPressed();

private:
    engine::Ref<engine::Label> title, description, buttonText;
    engine::Ref<engine::Image> bannerImage;
    std::string bannerUrl_;
};

/// Loads a picture, or hides its node when there is no URL.
void ShowBannerImage(engine::Image& image, const std::string& url);

}  // namespace seasons
