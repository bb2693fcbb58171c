/*
 * Fills one popup from the server's ad, in one of several styles, and carries out its buttons.
 * Setup keeps a copy of the ad, shows or hides parts by style and has InitializeButtons build a
 * button for each model; a tap on one comes back to RunButton. Opening the popup, following a link
 * and closing have separate event names, all taken from the ad.
 */
#include "growth/ads/popup_sponsored_ad.h"

#include "assets/images/remote_image.h"
#include "engine/kernel/template.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/util/link_opening.h"
#include "growth/ads/ad_slide_show.h"
#include "ui/home/home_board.h"
#include "ui/util/button_look.h"

using namespace engine;

namespace growth {

const TypeOf<SetupConfigButton> SetupConfigButton::type{"Features.Ads.SetupConfigButton",
                                                        {Field("buttonText", &SetupConfigButton::buttonText)}};
const TypeOf<Popup_SponsoredAd> Popup_SponsoredAd::type{
    "Features.Ads.Popup_SponsoredAd",
    {Base<ui::BasePopup>(), Field("popupTitle", &Popup_SponsoredAd::popupTitle),
     Field("popupDescription", &Popup_SponsoredAd::popupDescription),
     Field("popupImage", &Popup_SponsoredAd::popupImage), Field("popupMainButton", &Popup_SponsoredAd::popupMainButton),
     Field("buttonContent", &Popup_SponsoredAd::buttonContent), Field("closeX", &Popup_SponsoredAd::closeX),
     Field("descriptionWell", &Popup_SponsoredAd::descriptionWell), Operation("Closing", &Popup_SponsoredAd::Closing)}};

void SetupConfigButton::Setup(const ButtonModel& model, Callback<void()> action) {
    static constexpr const char* kStyles[] = {"button.green", "button.red", "button.gold", "button.violet"};
    // A color outside the table falls back to the first style: 2 gives gold and 4 gives green. A
    // negative value becomes huge in the cast and ends there too.
    const auto color = std::size_t(model.ButtonColor);
    ui::SetButtonLook(GetNode(), kStyles[color < std::size(kStyles) ? color : 0]);
    buttonText->SetText(model.ButtonText);
    GetNode().Find<Button>()->clicked.Add(std::move(action));
}

void Popup_SponsoredAd::Setup(const SponsoredAdDto& ad) {
    using enum SponsoredAdStyle;
    // Copied first, since InitializeButtons and the later taps read the copy and not the caller's
    // ad.
    ad_ = ad;
    const SponsoredAdStyle style = ad.SponsoredAdPopupStyle;
    popupTitle->SetText(ad.PopupTitle);
    popupDescription->SetText(ad.PopupDescription);
    closeX->SetActive(ad.HasCloseButton);
    descriptionWell->SetActive(style != ImageOnly && style != ImageButton);
    // ImageButton and ImageTextButton have buttons whatever ButtonIsActive says, ImageOnly has
    // none, and other styles follow the flag. An empty list hides the row in each case.
    const bool hasButtons =
        style == ImageButton || style == ImageTextButton || (style != ImageOnly && ad.ButtonIsActive);
    buttonContent->SetActive(hasButtons && !ad.Buttons.empty());
    CountAdEvent(ad.OpenPopupEvent);
    assets::RemoteImage::SetRemoteImage(*popupImage, ad.PopupImageUrl);
    // Only in this style is the main button given the ad's own link.
    if (style == ImageOnly) popupMainButton->clicked.Add(this, [this] { OpenLink(ad_.PopupUrl); });
    InitializeButtons();
}

void Popup_SponsoredAd::InitializeButtons() {
    // The model is captured by value, so each button keeps its own. Buttons are built even if
    // their row is hidden.
    for (auto& model : ad_.Buttons)
        Templates::Build<SetupConfigButton>(*buttonContent).Setup(model, {this, [this, model] { RunButton(model); }});
}

void Popup_SponsoredAd::RunButton(const ButtonModel& button) {
    switch (button.Function) {
    case ButtonFunction::OpenUrl: return OpenLink(button.Url);
    case ButtonFunction::UseGiftCode: return;
    case ButtonFunction::OpenBanPopup:
        // Doesn't call Close, unlike the link and default cases.
        foundation::ServiceLocator::Find<ui::HomeBoard>().Press(ui::HamburgerMenuItems::REPORT_REASONS);
        return;
    default:
        // CountAdEvent would drop an empty name, so the event is raised directly.
        foundation::Raise(analytics::SponsoredAdEvent(ad_.ClosePopupEvent), this);  // also without a name
        // Not Closing, which would count the close event a second time.
        return Close();
    }
}

void Popup_SponsoredAd::OpenLink(const std::string& url) {
    foundation::ApplicationOpenUrlHelper::OpenUrl(url);
    CountAdEvent(ad_.OpenUrlEvent);
    // Closes without the close event, so a followed link is counted only as an opened one.
    Close();
}

void Popup_SponsoredAd::Closing() {
    CountAdEvent(ad_.ClosePopupEvent);
    Close({}, kCloseDelay);
}

}  // namespace growth
