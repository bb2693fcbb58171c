#include "social/links/popup_social_media_links.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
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

using WheelButton = LuckyWheelButtonController;

const TypeOf<WheelButton> WheelButton::type{
    "Features.SocialMediaLinks.LuckyWheelButtonController",
    {Field("message", &WheelButton::message), Operation("OpenWheel", &WheelButton::OpenWheel)}};

std::string WheelButton::CountdownText(std::chrono::seconds left) {
    return utf8::PersianDigits(foundation::ClockText(left));
}

void WheelButton::SetupLuckyWheel() {
    ServiceLocator::Find<rewards::LuckyWheelManager>().GetNextAvailableSpinTimeFromServer().Forget();
    UpdateTimer().Forget();
}

void WheelButton::OpenWheel() { ServiceLocator::Find<rewards::LuckyWheelManager>().OpenWheel(); }

// The time is read anew each second, so the countdown follows the server's response.
Task<> WheelButton::UpdateTimer() {
    while (auto* wheel = ServiceLocator::TryFind<rewards::LuckyWheelManager>()) {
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
    btn->FindOrAdd<ui::BtnOpenLink>().Link = url;
}

using FreeRewards = Popup_SocialMediaLinks;

const TypeOf<FreeRewards> FreeRewards::type{
    "Features.SocialMediaLinks.Popup_SocialMediaLinks",
    {Base<ui::BasePopup>(), Field("luckyWheel", &FreeRewards::luckyWheel), Field("list", &FreeRewards::list),
     Field("scrollShadow", &FreeRewards::scrollShadow)}};

FreeRewards* FreeRewards::Open() {
    if (auto* open = foundation::Popups().GetPopup<FreeRewards>()) return open;
    auto* popup = foundation::Popups().OpenPopup<FreeRewards>();
    if (popup) popup->Setup();
    return popup;
}

void FreeRewards::Setup() {
    constexpr int kCoinVideoPackage = 16, kGemVideoPackage = 47;
    list->retryClicked.Add(this, [this] { LoadLinks().Forget(); });
    list->scroll->changed.Add(this, [this](Vec2 place) {
        const bool isMoreBelow = place.y > 0;
        scrollShadow->Find<Panel>()->color.a = isMoreBelow ? 1 : 0;
    });
    LoadLinks().Forget();
    luckyWheel->SetupLuckyWheel();
    GetNode().FindBelow<rewards::CoinAdPresenter>()->Setup(rewards::AdPlacement::Shop, kCoinVideoPackage);
    GetNode().FindBelow<rewards::GemAdPresenter>()->Setup(rewards::AdPlacement::Shop, kGemVideoPackage);
}

Task<> FreeRewards::LoadLinks() {
    list->SetState(ui::ListState::Loading);
    auto request = SocialMediaLinksRequest().Send();
    auto response = co_await request;
    if (!response) {
        foundation::LogInfo("[SocialMediaLinksPopup]: SendRequest in Setup() failed");
        co_return list->SetState(ui::ListState::Failed);
    }
    list->SetState(response->links.empty() ? ui::ListState::Empty : ui::ListState::Rows);
    for (const SocialMediaLinkData& link : response->links)
        Templates::Build<SocialLinkView>(list->Content()).Setup(link);
    constexpr int kFixedOffers = 3;
    OnAddNewButton(kFixedOffers + int(response->links.size()));
}

void FreeRewards::OnAddNewButton(int buttonCount) {
    constexpr int kButtonsWithoutShadow = 4;
    scrollShadow->SetActive(buttonCount > kButtonsWithoutShadow);
}

}  // namespace social
