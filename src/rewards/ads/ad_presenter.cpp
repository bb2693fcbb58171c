#include "rewards/ads/ad_presenter.h"

#include "engine/device/texts.h"
#include "engine/kernel/clock.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/clock_text.h"
#include "foundation/util/log.h"
#include "net/http/send_once.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/util/number_text.h"

namespace rewards {

using namespace foundation;
using analytics::AdStatus;

namespace {

constexpr int kSurpriseAmount = -1;

AdManager& Ads() { return ServiceLocator::Find<AdManager>(); }

std::string AdClockText(std::int64_t seconds) {
    return engine::utf8::PersianDigits(foundation::ClockText(std::chrono::seconds(seconds)));
}

}  // namespace

ui::DialogDto MessageOf(AdResult result) {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    switch (result) {
    case AdResult::NotAllowed:
        return {.Title = Texts::title_AdShowingNotAllowed, .Content = Texts::message_AdShowingNotAllowed};
    case AdResult::WatchedSuccessfully:
        return {.Title = Texts::title_AdWatchedSuccessfully,
                .Content = Texts::message_AdWatchedSuccessfully,
                .Kind = ui::DialogKind::GoodNews};
    case AdResult::NotSeenCompletely:
        return {.Title = Texts::title_AdNotSeenCompletely, .Content = Texts::message_AdNotSeenCompletely};
    case AdResult::RewardNotClaimedProperly:
        return {.Title = Texts::title_AdRewardNotClaimedProperly,
                .Content = Texts::message_AdRewardNotClaimedProperly,
                .Kind = ui::DialogKind::Error};
    case AdResult::Told: return {};
    default: return {.Title = Texts::title_AdNotAvailable, .Content = Texts::message_AdNotAvailable};
    }
}

const engine::TypeOf<AdPresenter> AdPresenter::type{
    "Features.Ads.AdPresenter",
    {engine::Field("showAd", &AdPresenter::showAd),
     engine::Field("nextAvailableAdText", &AdPresenter::nextAvailableAdText),
     engine::Field("shopVideoPackageAmount", &AdPresenter::shopVideoPackageAmount),
     engine::Field("adImage", &AdPresenter::adImage),
     engine::Field("siblingPresenters", &AdPresenter::siblingPresenters)}};
const engine::TypeOf<CoinAdPresenter> CoinAdPresenter::type{"Features.Ads.CoinAdPresenter",
                                                            {engine::Base<AdPresenter>()}};
const engine::TypeOf<GemAdPresenter> GemAdPresenter::type{"Features.Ads.GemAdPresenter", {engine::Base<AdPresenter>()}};

void AdPresenter::OnCreate() { showAd->clicked.Add(this, &AdPresenter::OnShowAdButtonClicked); }

void AdPresenter::Setup(AdPlacement adPlacement, int packageId) {
    packageId_ = packageId;
    adPlacement_ = adPlacement;
    ShowPackage();
    if (siblingPresenters.empty()) FindSiblings();
    countdown_.End();
    Ads().PrepareAdIfItsOkay();
    question_.SetShown(true);
    question_.Ask();
}

void AdPresenter::SetupWith(AdPlacement adPlacement, PackageGetter package) {
    package_ = package;
    AdPresenter::Setup(adPlacement, 0);
}

void AdPresenter::ShowPackage() {
    if (!package_) return GetNode().SetActive(true);
    const std::optional<AdPackage>& paid = (Ads().*package_)();
    GetNode().SetActive(paid.has_value());
    if (!paid) return;
    packageId_ = paid->Id;
    const int amount = int(paid->Item().amount);
    shopVideoPackageAmount->SetText(amount == kSurpriseAmount ? engine::Texts::Get("Global.General.Texts.Gift")
                                                              : ui::NumberText(amount));
}

void AdPresenter::FindSiblings() {
    for (auto* button : GetNode().Parent()->FindAll<AdPresenter>())
        if (button != this) siblingPresenters.emplace_back(button);
}

engine::Task<bool> AdPresenter::Load() {
    if (package_ && !(Ads().*package_)() && !co_await Ads().GetVideoRewardPackageInfo()) co_return false;
    ShowPackage();
    if (!co_await Ads().UpdateAdTime()) co_return false;
    RestartCountdown();
    co_return true;
}

void AdPresenter::StopCountdown() {
    countdown_.End();
    question_.SetShown(false);
}

void AdPresenter::OnShowAdButtonClicked() {
    if (adPlacement_ != AdPlacement::Shop || net::IsStillOpen(showing_)) return;
    Count(AdStatus::Click);
    Count(AdStatus::Request);
    if (!Ads().IsAdAvailable()) return ShowOutcome(AdResult::NotAvailable);
    Count(AdStatus::Ready);
    showing_ = ShowAd();
}

engine::Task<> AdPresenter::ShowAd() { ShowOutcome(co_await Ads().ShowAd(packageId_)); }

void AdPresenter::ShowOutcome(AdResult result) {
    if (result == AdResult::NotAvailable) Count(AdStatus::FailedShow);
    if (result == AdResult::WatchedSuccessfully) Count(AdStatus::Complete);
    if (result == AdResult::NotSeenCompletely) Count(AdStatus::Incomplete);
    SetData<AdsCount>(std::max<int>(0, Data<AdsCount>() - 1));
    if (result != AdResult::Told) ui::Popup_Message::Show(MessageOf(result));
    if (result == AdResult::NotAllowed) RestartCountdown();
    if (result == AdResult::WatchedSuccessfully || result == AdResult::Told) question_.Ask();
}

void AdPresenter::RestartCountdown() {
    countdown_.End();
    for (auto& sibling : siblingPresenters)
        if (sibling) sibling->countdown_.End();
    LogInfo("NEXT AD: {}", Ads().GetTimeRemaining());
    CountDown(Ads().GetTimeRemaining()).StopWith(countdown_);
}

/// By the calendar's clock, which goes on while the phone sleeps.
engine::Task<> AdPresenter::CountDown(std::int64_t seconds) {
    const std::int64_t end = engine::UnixSeconds() + seconds;
    for (std::int64_t left = seconds; left > 0; left = end - engine::UnixSeconds()) {
        ShowState(false, AdClockText(left));
        co_await engine::RealSeconds(1);
    }
    if (seconds > 0) co_return question_.Ask();  // how many there are today
    ShowState(true, engine::Texts::Get("Global.General.Texts.ReadyCount", {ui::NumberText(Ads().GetVideosLeft())}));
}

void AdPresenter::ShowState(bool isAllowed, const std::string& text) {
    adImage->SetActive(isAllowed);
    nextAvailableAdText->SetText(text);
    for (auto& sibling : siblingPresenters) {
        if (!sibling) continue;
        sibling->adImage->SetActive(isAllowed);
        sibling->nextAvailableAdText->SetText(text);
    }
}

void CoinAdPresenter::Setup(AdPlacement adPlacement, int) { SetupWith(adPlacement, &AdManager::CoinAdPackage); }
void CoinAdPresenter::Count(AdStatus status) { Raise(analytics::GameShopCoinAdEvent(status), this); }
void GemAdPresenter::Setup(AdPlacement adPlacement, int) { SetupWith(adPlacement, &AdManager::GemAdPackage); }
void GemAdPresenter::Count(AdStatus status) { Raise(analytics::GameShopGemAdEvent(status), this); }

}  // namespace rewards
