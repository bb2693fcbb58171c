/*
 * Runs the free rewards popup: a lucky wheel button with a countdown, two video offers and a list
 * of links loaded from the server. Open hands back a popup that is already up, or opens one and
 * sets it up. Setup starts the link request and the countdown as separate tasks, so neither holds
 * up the rest of the popup. When the links arrive, their number decides whether the scroll shadow
 * is shown.
 */
#include "social/links/popup_social_media_links.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "foundation/application/keep_current.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/clock_text.h"
#include "foundation/util/log.h"
#include "rewards/ads/ad_presenter.h"
#include "rewards/wheel/lucky_wheel_manager.h"
#include "social/links/social_link_view.h"
#include "ui/widgets/btn_open_link.h"

using namespace engine;
using foundation::ServiceLocator;

namespace social {

const TypeOf<LuckyWheelButtonController> LuckyWheelButtonController::type{
    "Features.SocialMediaLinks.LuckyWheelButtonController",
    {Field("message", &LuckyWheelButtonController::message),
     Operation("OpenWheel", &LuckyWheelButtonController::OpenWheel)}};

std::string LuckyWheelButtonController::CountdownText(std::chrono::seconds left) {
    return utf8::PersianDigits(foundation::ClockText(left));
}

void LuckyWheelButtonController::SetupLuckyWheel() {
    // The server's spin time is asked for here without waiting. The countdown below starts at once
    // with whatever time the manager holds.
    foundation::KeepCurrent(*this, {this, [] {
                                        auto& wheel = ServiceLocator::Find<rewards::LuckyWheelManager>();
                                        return wheel.GetNextAvailableSpinTimeFromServer();
                                    }});
    UpdateTimer().Forget();
}

void LuckyWheelButtonController::OpenWheel() { ServiceLocator::Find<rewards::LuckyWheelManager>().OpenWheel(); }

// The time is read anew each second, so the countdown follows the server's response.
Task<> LuckyWheelButtonController::UpdateTimer() {
    // The service is looked up again on each pass, and the loop ends once it is gone.
    while (auto* wheel = ServiceLocator::TryFind<rewards::LuckyWheelManager>()) {
        // Rounded up, so 0.2 seconds left still counts as 1, and the spin text appears only when
        // no time remains.
        const auto left = std::chrono::ceil<std::chrono::seconds>(wheel->GetNextSpinTimeSpan());
        if (left.count() > 0)
            message->SetText(CountdownText(left));
        else
            message->SetKey("prizes.wheel.Spin");
        co_await Seconds(1);
    }
}

const TypeOf<SetSocialMediaItems> SetSocialMediaItems::type{
    "Features.SocialMediaLinks.SetSocialMediaItems",
    {Field("Title", &SetSocialMediaItems::Title), Field("btn", &SetSocialMediaItems::btn)}};

void SetSocialMediaItems::Execute(const std::string& name, const std::string& url) {
    GetNode().name = "Link " + name;
    Title->SetText(name);
    // FindOrAdd lets Execute run again on the same node without adding a second link component.
    btn->FindOrAdd<ui::BtnOpenLink>().Link = url;
}

const TypeOf<Popup_SocialMediaLinks> Popup_SocialMediaLinks::type{
    "Features.SocialMediaLinks.Popup_SocialMediaLinks",
    {Base<ui::BasePopup>(), Field("luckyWheel", &Popup_SocialMediaLinks::luckyWheel),
     Field("list", &Popup_SocialMediaLinks::list), Field("scrollShadow", &Popup_SocialMediaLinks::scrollShadow)}};

Popup_SocialMediaLinks* Popup_SocialMediaLinks::Open() {
    // An open popup is returned without another Setup, which would add the handlers again and
    // build the rows a second time.
    if (auto* open = foundation::Popups().GetPopup<Popup_SocialMediaLinks>()) return open;
    auto* popup = foundation::Popups().OpenPopup<Popup_SocialMediaLinks>();
    if (popup) popup->Setup();
    return popup;
}

void Popup_SocialMediaLinks::Setup() {
    constexpr int kCoinVideoPackage = 16, kGemVideoPackage = 47;
    list->retryClicked.Add(this, [this] { LoadLinks().Forget(); });
    list->scroll->changed.Add(this, [this](Vec2 place) {
        const bool isMoreBelow = place.y > 0;
        // This changes only the shadow's opacity. OnAddNewButton decides whether its node is
        // active at all.
        scrollShadow->Find<Panel>()->color.a = isMoreBelow ? 1 : 0;
    });
    LoadLinks().Forget();
    luckyWheel->SetupLuckyWheel();
    GetNode().FindBelow<rewards::CoinAdPresenter>()->Setup(rewards::AdPlacement::Shop, kCoinVideoPackage);
    GetNode().FindBelow<rewards::GemAdPresenter>()->Setup(rewards::AdPlacement::Shop, kGemVideoPackage);
}

Task<> Popup_SocialMediaLinks::LoadLinks() {
    list->SetState(ui::ListState::Loading);
    auto response = co_await SocialMediaLinksRequest().Send();
    if (!response) {
        foundation::LogInfo("[SocialMediaLinksPopup]: SendRequest in Setup() failed");
        // No rows have been built at this point, so a retry after a failure doesn't repeat any.
        co_return list->SetState(ui::ListState::Failed);
    }
    list->SetState(response->links.empty() ? ui::ListState::Empty : ui::ListState::Rows);
    for (const SocialMediaLinkData& link : response->links)
        Templates::Build<SocialLinkView>(list->Content()).Setup(link);
    constexpr int kFixedOffers = 3;
    // The fixed offers count as buttons too: one link makes 4 and leaves the shadow off, two links
    // make 5 and turn it on.
    OnAddNewButton(kFixedOffers + int(response->links.size()));
}

void Popup_SocialMediaLinks::OnAddNewButton(int buttonCount) {
    constexpr int kButtonsWithoutShadow = 4;
    scrollShadow->SetActive(buttonCount > kButtonsWithoutShadow);
}

}  // namespace social
