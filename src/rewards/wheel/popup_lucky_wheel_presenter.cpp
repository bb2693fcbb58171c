/*
 * Takes the player from a tap on the wheel to the prize. Setup fills the slices and starts a
 * countdown that redraws the button. A tap runs WatchAdAndSpin, which needs a watched video or a
 * claim kept from an earlier one and then asks LuckyWheelManager for the outcome. The prize is
 * thus known before the wheel moves, and Spin only turns to the given slice and opens the result.
 * phase_ ties these steps together: it holds off a second tap, a close at the wrong moment and the
 * grey waiting look. untoldPrize_ keeps the prize if the popup is destroyed in mid-turn.
 */
#include "rewards/wheel/popup_lucky_wheel_presenter.h"

#include "assets/loaders/asset_manager_service.h"
#include "engine/motion/tween.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/clock_text.h"
#include "rewards/ads/ad_manager.h"
#include "rewards/ads/earned_claims.h"
#include "rewards/result/popup_reward_result.h"
#include "rewards/result/wallet_refresh.h"
#include "ui/links/redirect_gate.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/util/number_text.h"

using namespace engine;
using namespace foundation;

namespace rewards {

using WheelPopup = Popup_LuckyWheelPresenter;
using WheelTexts = ui::MessagePopupTitleAndContentContainer;

const TypeOf<RewardPackagePresenter> RewardPackagePresenter::type{
    "Features.LayerTwo.LuckyWheel.RewardPackagePresenter",
    {Field("rewardAmount", &RewardPackagePresenter::rewardAmount), Field("textOnly", &RewardPackagePresenter::textOnly),
     Field("rewardImage", &RewardPackagePresenter::rewardImage)}};
const TypeOf<MarkerCollisionSoundPresenter> MarkerCollisionSoundPresenter::type{
    "Features.LayerTwo.LuckyWheel.MarkerCollisionSoundPresenter",
    {Field("wheel", &MarkerCollisionSoundPresenter::wheel)}};
// phase_, untoldPrize_ and the ad presenter are not listed, as the class makes and keeps them
// itself.
const TypeOf<Popup_LuckyWheelPresenter> Popup_LuckyWheelPresenter::type{
    "Features.LayerTwo.LuckyWheel.Popup_LuckyWheelPresenter",
    {Base<BasePopup>(), Field("rewardsPackageList", &WheelPopup::rewardsPackageList),
     Field("nextAvailableSpinTimeText", &WheelPopup::nextAvailableSpinTimeText), Field("hint", &WheelPopup::hint),
     Field("spinButton", &WheelPopup::spinButton), Field("wheel", &WheelPopup::wheel),
     Operation("OnSpinMarkerClick", &WheelPopup::OnSpinMarkerClick)}};
const TypeOf<Popup_ClaimLuckyWheelReward> Popup_ClaimLuckyWheelReward::type{
    "Features.LayerTwo.LuckyWheel.Popup_ClaimLuckyWheelReward",
    {Base<BasePopup>(), Field("rewardImage", &Popup_ClaimLuckyWheelReward::rewardImage),
     Field("rewardAmount", &Popup_ClaimLuckyWheelReward::rewardAmount),
     Operation("OnConfirmClick", &Popup_ClaimLuckyWheelReward::OnConfirmClick)}};

namespace {

// 360 / 45 makes eight slices. StopAngle and the marker's pegs both use this step, so they agree
// on where a slice begins.
constexpr double kSliceDegrees = 45;

/// Either text of a slice may be the one that names the kind of its prize; the other is then the asset's id. Without a
/// kind it is the picture's URL.
std::pair<std::string, std::string> ItemNameAndImageOf(const RewardsListDto& reward) {
    // Name is tried first, so it wins when both texts name a kind.
    if (RewardTileKindOf(reward.Name)) return {reward.Name, reward.ImageID};
    if (RewardTileKindOf(reward.ImageID)) return {reward.ImageID, reward.Name};
    return {reward.Name, reward.ImageUrl};
}

/// The shop's picture of that id, else the one of the prize's kind. False when there is neither.
bool ShowPrizePicture(Image& image, const RewardsListDto& reward) {
    image.sprite = assets::GetLoader("local").GetAssetOfType(assets::AssetKind::ShopItem, reward.ImageID).Sprite;
    if (image.sprite) return true;
    const auto [name, imageId] = ItemNameAndImageOf(reward);
    const auto kind = RewardTileKindOf(name).value_or(RewardTileKind::RemoteImage);
    // A coupon is drawn from its name, the other kinds from the image id or URL.
    ShowRewardPicture(image, kind, kind == RewardTileKind::Coupon ? name : imageId);
    // Only a remote image with no address counts as having no picture.
    return kind != RewardTileKind::RemoteImage || !imageId.empty();
}

void RaiseResourceEvent(const RewardsListDto& reward) {
    using namespace analytics;
    const auto kind = RewardTileKindOf(reward.Name);
    // Only coins and gems are reported. A name without a kind gives an empty optional, which
    // differs from both and returns here too.
    if (kind != RewardTileKind::Coin && kind != RewardTileKind::Gem) return;
    const auto currency = kind == RewardTileKind::Coin ? ResourceCurrencyType::Coin : ResourceCurrencyType::Gem;
    Raise(ResourceChangedEvent(ResourceFlow::Source, currency, float(reward.Amount), "Lucky Wheel", "Lucky Wheel"));
}

void ShowPrize(const RewardsListDto& reward) {
    const auto [name, imageId] = ItemNameAndImageOf(reward);
    Popups().OpenPopup<Popup_RewardResult>()->Setup(name, reward.Amount, imageId);
}

/// For a wheel that was closed while it turned, as by a tapped notification.
Task<> ShowPrizeLater(RewardsListDto reward) {
    // The reward is a parameter by value, because the popup that held it is being destroyed when
    // this starts.
    co_await ui::RedirectGate::Get().WaitUntilOpen();
    ShowPrize(reward);
}

}  // namespace

void RewardPackagePresenter::Setup(const RewardsListDto& reward) {
    const bool hasPicture = ShowPrizePicture(*rewardImage, reward);
    rewardImage->GetNode().SetActive(hasPicture);
    textOnly->GetNode().SetActive(!hasPicture);
    // A single item shows no number, and neither does an empty slot, whose amount is 0.
    rewardAmount->GetNode().SetActive(reward.Amount > 1);
    rewardAmount->SetText(ui::NumberText(reward.Amount));
}

// Derives the tilt from the wheel's angle alone, so it needs no state of its own. Pegs sit at each
// multiple of 45 degrees and touch for the next 12. At 96 degrees the wheel is 6 past a peg,
// halfway through the contact, and the tilt is the full -24; at 0 or 12 past it the sine is zero,
// so the marker moves without a jump. StopAngle rests 22 past a peg, which leaves the marker
// upright.
void MarkerCollisionSoundPresenter::OnFrame(double) {
    constexpr double kContactDegrees = 12, kLargestTilt = 24;
    const double pastPeg = std::fmod(wheel->rect.rotation, kSliceDegrees);
    const bool touches = wheel->rect.rotation > 0 && pastPeg < kContactDegrees;
    GetNode().rect.rotation = touches ? -kLargestTilt * std::sin(M_PI * pastPeg / kContactDegrees) : 0;
}

Task<bool> LuckywheelAdPresenter::Show() {
    using analytics::AdStatus;
    using analytics::GameLuckyWheelAdEvent;
    auto& ads = ServiceLocator::Find<AdManager>();
    ads.PrepareAdForLuckywheelIfItsOkay();
    Raise(GameLuckyWheelAdEvent(AdStatus::Request), this);
    // Stays so when no ad is ready, which then ends in the same message as an ad that could not be
    // shown.
    AdResult result = AdResult::NotAvailable;
    if (ads.IsLuckywheelAdAvailable()) {
        Raise(GameLuckyWheelAdEvent(AdStatus::Ready), this);
        Completion<AdResult> shown;
        // Each callback holds its own copy of `shown`, and whichever is called resumes the wait
        // below with its result.
        const auto endWith = [&](AdResult end) { return Callback<void()>(this, [shown, end] { shown.Set(end); }); };
        ads.ShowLuckyWheelAd(endWith(AdResult::NotAvailable), endWith(AdResult::WatchedSuccessfully),
                             endWith(AdResult::NotSeenCompletely));
        result = co_await shown.Result();
    }
    if (result == AdResult::WatchedSuccessfully) {
        Raise(GameLuckyWheelAdEvent(AdStatus::Complete), this);
        co_return true;
    }
    if (result == AdResult::NotSeenCompletely) {
        Raise(GameLuckyWheelAdEvent(AdStatus::Incomplete), this);
        ui::Popup_Message::Show(
            {.Title = WheelTexts::title_AdNotSeenCompletely, .Content = WheelTexts::message_AdNotSeenCompletely});
    } else {
        ui::Popup_Message::Show(
            {.Title = WheelTexts::title_AdNotAvailable, .Content = WheelTexts::message_AdNotAvailable});
    }
    co_return false;
}

// Five turns are 1800 degrees, and 22 more is about half a slice, which puts the marker near the
// middle and not on a peg. Slice 3 gives 1822 + 135 = 1957, or 157 after the full turns.
double Popup_LuckyWheelPresenter::StopAngle(std::size_t slice) {
    constexpr double kFiveTurnsAndHalfASlice = 1822;
    return kFiveTurnsAndHalfASlice + double(slice) * kSliceDegrees;
}

// To be called once per opened popup, after the manager has loaded the wheel, since each call
// starts another countdown loop. Slots beyond the loaded rewards get an empty one.
void Popup_LuckyWheelPresenter::Setup() {
    const auto& rewards = ServiceLocator::Find<LuckyWheelManager>().GetRewards();
    for (std::size_t i = 0; i < rewardsPackageList.size(); ++i)
        rewardsPackageList[i]->Setup(i < rewards.size() ? rewards[i] : RewardsListDto());
    CountDown().Forget();
}

Task<> Popup_LuckyWheelPresenter::CountDown() {
    while (true) {
        // Rounded up, so that 0.4 seconds left still shows as one second and the button turns gold
        // only when OnSpinMarkerClick would accept the tap.
        const auto wait =
            std::chrono::ceil<std::chrono::seconds>(ServiceLocator::Find<LuckyWheelManager>().GetNextSpinTimeSpan());
        // Outside Rest the button stays gold even if the next spin time has already moved ahead.
        const bool isWaiting = wait.count() > 0 && phase_ == Phase::Rest;
        const char* look = isWaiting ? "button.grey" : "button.gold";
        spinButton->GetNode().Find<Panel>()->style = look;
        nextAvailableSpinTimeText->SetLook(look);
        hint->SetKey(isWaiting ? "prizes.wheel.wait" : "prizes.wheel.about");
        if (isWaiting)
            nextAvailableSpinTimeText->SetText(utf8::PersianDigits(ClockText(wait)));
        else
            nextAvailableSpinTimeText->SetKey("prizes.wheel.Spin");
        co_await RealSeconds(1);
    }
}

void Popup_LuckyWheelPresenter::OnSpinMarkerClick() {
    const auto& wheel = ServiceLocator::Find<LuckyWheelManager>();
    // IsSpinOpen comes first because it also tells the player about the open spin, which a tap in
    // another phase should still do.
    if (wheel.IsSpinOpen() || phase_ != Phase::Rest || wheel.GetNextSpinTimeSpan() > TimeSpan::zero()) return;
    WatchAdAndSpin().Forget();
}

Task<> Popup_LuckyWheelPresenter::WatchAdAndSpin() {
    auto& earned = EarnedClaims::Get();
    phase_ = Phase::Video;
    // A kept claim skips both the server's check and the video. Otherwise the check runs first, so
    // that no video is watched for a spin that isn't due.
    if (!earned.Has(EarnedClaims::kWheelVideo) &&
        !(co_await ServiceLocator::Find<LuckyWheelManager>().IsSpinDue() && co_await luckywheelAdPresenter_->Show())) {
        phase_ = Phase::Rest;
        co_return;
    }
    // Recorded before the request, so that a later try can go on without another video while the
    // claim is held.
    earned.Add(EarnedClaims::kWheelVideo);
    phase_ = Phase::Request;
    auto request = ServiceLocator::Find<LuckyWheelManager>().GetSingleClaimedRewardFromServer();
    // Waits for the end alone and takes the result afterwards, so phase_ is back at Rest before
    // anything is done with the outcome.
    co_await request.Finished();
    phase_ = Phase::Rest;
    const WheelSpin spin = co_await request;
    if (spin.outcome == WheelSpin::Outcome::Won) {
        Raise(analytics::OnReceiveLuckywheelReward(), this);
        Spin(spin.slice).Forget();
    } else if (spin.outcome != WheelSpin::Outcome::Told) {
        ShowWithoutPrize(spin);
    }
}

// Both outcomes refresh the wallet, as a granted prize may have changed it without being named.
// Only the one without a prize loads the next spin time again, which the countdown then picks up.
void Popup_LuckyWheelPresenter::ShowWithoutPrize(const WheelSpin& spin) {
    RefreshWalletAndHud().Forget();
    if (spin.outcome == WheelSpin::Outcome::Granted) {
        Raise(analytics::OnReceiveLuckywheelReward(), this);
        ui::Popup_Message::Show({.Title = Texts::Get("prizes.wheel.title"),
                                 .Content = Texts::Get("prizes.wheel.prize_arrived"),
                                 .Kind = ui::DialogKind::GoodNews});
        return;
    }
    ServiceLocator::Find<LuckyWheelManager>().GetNextAvailableSpinTimeFromServer().Forget();
    ui::Popup_Message::Show({.Title = WheelTexts::title_DataError,
                             .Content = spin.failure.empty() ? WheelTexts::message_DataError : spin.failure,
                             .Kind = ui::DialogKind::Error});
}

Task<> Popup_LuckyWheelPresenter::Spin(std::size_t slice) {
    constexpr double kSpinSeconds = 4, kButtonSeconds = 2, kRestSeconds = 0.4;
    constexpr float kSpinVolume = 0.7f;
    phase_ = Phase::Turn;
    // A copy, so the prize shown at the end is the one the turn began with, even if the manager
    // loads its slices again meanwhile.
    const RewardsListDto reward = ServiceLocator::Find<LuckyWheelManager>().GetRewards().at(slice);
    untoldPrize_ = reward;
    // Not awaited: the button shrinks for 2 seconds while the wheel turns for 4.
    Tween::Scale(spinButton->GetNode(), {0, 0}, kButtonSeconds).SetEase(Ease::InBack);
    PlaySound(SoundType::LuckywheelSpinStart, kSpinVolume);
    co_await Tween::Turn(*wheel, StopAngle(slice), kSpinSeconds).SetEase(Ease::OutCubic).Finished();
    co_await Seconds(kRestSeconds);
    // Cleared before the prize is shown, or OnDestroy would show it a second time.
    untoldPrize_.reset();
    ShowPrize(reward);
    RaiseResourceEvent(reward);
    PlaySound(SoundType::LuckywheelSpinWin);
    // This overload passes by the check in Close(), which would refuse because phase_ is still
    // Turn. Leaving it there also keeps a new spin from starting while the popup goes.
    Close({}, kCloseDelay);
}

void Popup_LuckyWheelPresenter::OnDestroy() {
    // Bound to the account and not to this popup, which is ending.
    if (untoldPrize_) ShowPrizeLater(*untoldPrize_).StopWith(AccountLifetime());
}

void Popup_LuckyWheelPresenter::Close() {
    // A close during Request is allowed, as the manager tells the outcome by a toast when the
    // player no longer waits.
    const bool isBusy = phase_ == Phase::Video || phase_ == Phase::Turn;
    if (!isBusy) Close({}, kCloseDelay);
}

void Popup_ClaimLuckyWheelReward::Setup(const std::string& rewardImageId, int amount, Callback<void()> onConfirm) {
    onConfirm_ = std::move(onConfirm);
    rewardAmount->SetText(ui::NumberText(amount));
    // Only the image id is filled in, so it has to match a shop picture or name a kind itself.
    ShowPrizePicture(*rewardImage, {.ImageID = rewardImageId});
    RefreshWalletAndHud().Forget();
}

void Popup_ClaimLuckyWheelReward::OnConfirmClick() {
    Close({}, kCloseDelay);
    // The handler is taken out of the member before it runs, so another tap during the close delay
    // can't run it again.
    std::exchange(onConfirm_, {})();
}

}  // namespace rewards
