/*
 * Shows the partner's icon on the home board when the ads are ready, and opens the ad's popup on a
 * tap. ShowWhenReady leaves an action with the service; RequestCreative then gets the picture and
 * places the icon. The tap passes on only the ad's id, with which the popup asks the client for
 * its own picture.
 */
#include "growth/ads/popup_ad_play.h"

#include "foundation/util/log.h"
#include "growth/ads/ad_slide_show.h"
#include "ui/home/home_board.h"

using namespace engine;
using foundation::LogInfo;
using foundation::ServiceLocator;

namespace growth {

const TypeOf<Popup_AdPlay> Popup_AdPlay::type{
    "Features.Ads.Popup_AdPlay",
    {Base<ui::BasePopup>(), Field("title", &Popup_AdPlay::title), Field("creative", &Popup_AdPlay::creative),
     Field("clickButton", &Popup_AdPlay::clickButton), Field("spinner", &Popup_AdPlay::spinner),
     Operation("Closing", &Popup_AdPlay::Closing)}};

void AdPlayIconPresenter::ShowWhenReady() {
    auto& service = ServiceLocator::Find<AdPlayService>();
    if (service.IsDisabled() || AreAdsRestricted()) return;
    pendingShow_ = Make<Object>();
    LogInfo("[AdPlay] Icon requested; sdkReady={}", service.IsReady() ? "True" : "False");
    auto show = [this, &service] {
        // The client is fetched when the action runs, as it may still be null now; the service
        // becomes ready only through its client's event.
        RequestCreative(*pendingShow_, *service.Client(), service.PopupButtonShowType()).Forget();
    };
    service.WhenReady({pendingShow_.get(), show});
}

Task<> AdPlayIconPresenter::RequestCreative(Object&, AdPlayClient& client, CreativeShowType showType) {
    constexpr int kOrder = 200;
    const auto creative = co_await client.RequestPopupButton(showType);
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    // Hidden before the result is tested, so a failed request also removes an earlier icon.
    home.Hide("AdPlayIcon");
    if (!creative.Succeeded()) co_return LogInfo("[AdPlay] No icon shown: {}", creative.state);
    auto showPicture = [picture = creative.picture](Node& icon) { icon.At("Picture").Find<Image>()->sprite = picture; };
    home.Show({.name = "AdPlayIcon",
               .picture = "megaphone",
               .text = creative.ad.Title,
               .order = kOrder,
               .action = {this, [id = creative.PopupId()] { OnIconClicked(id); }},
               .setup = {this, showPicture}});
    LogInfo("[AdPlay] Icon shown in the main menu.");
}

void AdPlayIconPresenter::OnIconClicked(int popUpId) {
    // An ad without a popup image has the id -1, so its icon does nothing. A second tap doesn't
    // stack another popup on the current one.
    if (popUpId < 0 || dynamic_cast<Popup_AdPlay*>(foundation::Popups().CurrentPopup())) return;
    if (auto* popup = foundation::Popups().OpenPopup<Popup_AdPlay>()) popup->Setup(popUpId).Forget();
}

Task<> Popup_AdPlay::Setup(int relatedAdId) {
    DisableBackButton();
    AdPlayClient* client = ServiceLocator::Find<AdPlayService>().Client();
    // The icon's tap can't come before the client exists, but Setup is public and checks for
    // itself.
    if (!client) co_return Closing();
    const auto result = co_await client->RequestPopup(relatedAdId);
    if (!result.Succeeded()) co_return Closing();
    spinner->SetActive(false);
    title->SetText(result.ad.Title);
    creative->sprite = result.picture;
    // Connected only now, so a tap during the load follows nothing. The ad is copied, because the
    // result ends with this coroutine.
    clickButton->clicked.Add(this, [this, client, ad = result.ad] {
        // Closing takes a while, so a second tap in that time must not follow the link again.
        if (!isClosing_) client->Follow(ad);
        Closing();
    });
}

void Popup_AdPlay::Closing() {
    if (!std::exchange(isClosing_, true)) Close({}, kCloseDelay);
}

}  // namespace growth
