/*
 * Fills a banner popup with the given texts, picture and link, and handles its button. Setup has
 * to run before the button is pressed, since it stores the link that decides between opening a
 * page and closing the popup.
 */
#include "seasons/leaderboard/popup_banner.h"

#include "assets/images/remote_image.h"
#include "engine/device/texts.h"
#include "foundation/util/link_opening.h"

using namespace engine;

namespace seasons {

const TypeOf<Popup_Banner> Popup_Banner::type{
    "Features.LayerThree.Leaderboard.Popup_Banner",
    {Base<BasePopup>(), Field("title", &Popup_Banner::title), Field("description", &Popup_Banner::description),
     Field("buttonText", &Popup_Banner::buttonText), Field("bannerImage", &Popup_Banner::bannerImage),
     Operation("OnButtonPressed", &Popup_Banner::OnButtonPressed)}};

void ShowBannerImage(Image& image, const std::string& url) {
    // Switched in both directions, so an image that was hidden for lack of a URL comes back with
    // the next one.
    image.GetNode().SetActive(!url.empty());
    if (!url.empty()) assets::RemoteImage::SetRemoteImage(image, url);
}

void Popup_Banner::Setup(const Content& content) {
    const auto write = [](Label& label, const std::string& text, const char* usual) {
        label.SetText(text.empty() ? Texts::Get(usual) : text);
    };
    write(*title, content.title, "boards.BannerTitle");
    write(*description, content.description, "boards.BannerDescription");
    write(*buttonText, content.buttonText, "boards.BannerPopupButtonText");
    ShowBannerImage(*bannerImage, content.imageUrl);
    bannerUrl_ = content.url;
}

void Popup_Banner::OnButtonPressed() {
    // Only the case without a link closes the popup here.
    if (bannerUrl_.empty()) return Close({}, kCloseDelay);
    foundation::ApplicationOpenUrlHelper::OpenUrl(bannerUrl_);
}

}  // namespace seasons
