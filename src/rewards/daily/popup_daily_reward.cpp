#include "rewards/daily/popup_daily_reward.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "net/http/send_once.h"
#include "rewards/daily/daily_reward_feature_controller.h"
#include "rewards/items/repositories.h"
#include "rewards/result/popup_reward_result.h"
#include "ui/util/number_text.h"

using namespace engine;
using namespace foundation;

namespace rewards::daily {

using Card = DailyRewardPackagePresenter;
using MileStoneCard = MileStoneDailyRewardPackagePresenter;

const TypeOf<DailyRewardItemPresentation> DailyRewardItemPresentation::type{
    "Features.DailyReward.DailyRewardItemPresentation",
    {Field("amountText", &DailyRewardItemPresentation::amountText)}};
const TypeOf<DailyRewardCurrencyPresentation> DailyRewardCurrencyPresentation::type{
    "Features.DailyReward.DailyRewardCurrencyPresentation",
    {Base<DailyRewardItemPresentation>(), Field("pile", &DailyRewardCurrencyPresentation::pile)}};
const TypeOf<DailyRewardCouponPresentation> DailyRewardCouponPresentation::type{
    "Features.DailyReward.DailyRewardCouponPresentation",
    {Base<DailyRewardItemPresentation>(), Field("picture", &DailyRewardCouponPresentation::picture)}};
const TypeOf<DailyRewardPackagePresenter> DailyRewardPackagePresenter::type{
    "Features.DailyReward.DailyRewardPackagePresenter",
    {Field("dayLabel", &Card::dayLabel), Field("tickIcon", &Card::tickIcon),
     Field("claimableMarker", &Card::claimableMarker), Field("itemParent", &Card::itemParent),
     Field("coinItem", &Card::coinItem), Field("gemItem", &Card::gemItem), Field("couponItem", &Card::couponItem)}};
const TypeOf<StreakDailyRewardPackagePresenter> StreakDailyRewardPackagePresenter::type{
    "Features.DailyReward.StreakDailyRewardPackagePresenter", {Base<DailyRewardPackagePresenter>()}};
const TypeOf<MileStoneDailyRewardPackagePresenter> MileStoneDailyRewardPackagePresenter::type{
    "Features.DailyReward.MileStoneDailyRewardPackagePresenter",
    {Base<DailyRewardPackagePresenter>(), Field("rewardIcons", &MileStoneCard::rewardIcons),
     Field("containerIcon", &MileStoneCard::containerIcon), Field("bubble", &MileStoneCard::bubble),
     Operation("OnRewardPackageClicked", &MileStoneCard::OnRewardPackageClicked)}};
const TypeOf<StreakDailyRewardPresenter> StreakDailyRewardPresenter::type{
    "Features.DailyReward.StreakDailyRewardPresenter",
    {Field("dayParent", &StreakDailyRewardPresenter::dayParent),
     Field("finalDayParent", &StreakDailyRewardPresenter::finalDayParent)}};
const TypeOf<MileStoneDailyRewardPresenter> MileStoneDailyRewardPresenter::type{
    "Features.DailyReward.MileStoneDailyRewardPresenter",
    {Field("fill", &MileStoneDailyRewardPresenter::fill),
     Field("cardParent", &MileStoneDailyRewardPresenter::cardParent)}};
const TypeOf<Popup_DailyReward> Popup_DailyReward::type{
    "Features.DailyReward.Popup_DailyReward",
    {Base<BasePopup>(), Field("mileStones", &Popup_DailyReward::mileStones),
     Field("streak", &Popup_DailyReward::streak), Field("closeButton", &Popup_DailyReward::closeButton)}};
const TypeOf<ClaimDailyRewardPackagesController> ClaimDailyRewardPackagesController::type{
    "Features.DailyReward.ClaimDailyRewardPackagesController",
    {Field("claimButton", &ClaimDailyRewardPackagesController::claimButton),
     Field("claiming", &ClaimDailyRewardPackagesController::claiming),
     Operation("ClaimRewardPackages", &ClaimDailyRewardPackagesController::ClaimRewardPackages)}};

namespace {

/// Old cards leave the layout at once, though they are destroyed at the end of the frame.
void ClearCards(Node& parent) {
    for (auto& child : parent.Children())
        child->SetActive(false);
    parent.DestroyChildren();
}

}  // namespace

void DailyRewardItemPresentation::Setup(const RewardItem& item, const DailyReward&) {
    const auto amountOf = [](const auto& any) {
        if constexpr (requires { any.amount; }) return any.amount;
        return 0;
    };
    const int amount = std::visit(amountOf, item);
    amountText->SetText(amount > 0 ? ui::NumberText(amount) : "");
}

void DailyRewardCurrencyPresentation::Setup(const RewardItem& item, const DailyReward& track) {
    DailyRewardItemPresentation::Setup(item, track);
    const int amount = std::get<RewardCurrencyItemImplementation>(item).amount;
    const int last = track.PictureIndexOf(amount, int(pile.size()));
    for (std::size_t i = 0; i < pile.size(); ++i)
        pile[i]->GetNode().SetActive(int(i) <= last);
}

void DailyRewardCouponPresentation::Setup(const RewardItem& item, const DailyReward& track) {
    DailyRewardItemPresentation::Setup(item, track);
    if (auto* asset = std::get_if<RewardAssetItemImplementation>(&item)) {
        const bool isRemote = Popup_RewardResult::IsRemoteImageAsset(asset->assetType);
        const auto kind = RewardTileKindOf(asset->name).value_or(RewardTileKind::Avatar);
        return ShowRewardPicture(*picture, isRemote ? RewardTileKind::RemoteImage : kind, asset->imageId);
    }
    const auto& coupon = std::get<RewardCouponItemImplementation>(item);
    inventory::EmoteArt::SetCouponImageById(
        *picture, coupon.imageId, [name = coupon.name](int) { return name; },
        [id = coupon.imageId] { return SpriteRepository::Get().GetSpriteById(id); });
}

const std::string& DailyRewardPackagePresenter::RetrieveDailyRewardItemPresentation(RewardItemType type) const {
    switch (type) {
    case RewardItemType::CoinReward: return coinItem;
    case RewardItemType::GemReward: return gemItem;
    default: return couponItem;  // one picture: a coupon, an avatar, a frame
    }
}

void DailyRewardPackagePresenter::ShowState(const DailyRewardPackage& package, const DailyReward& track) {
    const bool isDue = track.CanClaimReward(package.claimableDayNumber) && !IsToday(Data<DailyRewardLastClaimTime>());
    tickIcon->SetActive(package.isClaimed);
    claimableMarker->SetActive(isDue && !package.isClaimed);
}

void DailyRewardPackagePresenter::ShowItems(const DailyRewardPackage& package, const DailyReward& track) {
    for (auto& item : package.rewardItems)
        Templates::Build(RetrieveDailyRewardItemPresentation(GetRewardItemType(item)), *itemParent)
            .Find<DailyRewardItemPresentation>()
            ->Setup(item, track);
}

void StreakDailyRewardPackagePresenter::Setup(const DailyRewardPackage& package, const DailyReward& track) {
    constexpr int kLastOrdinalDay = 10;
    const int day = package.claimableDayNumber;
    const bool hasOrdinal = Texts::Locale() == "fa" && day >= 1 && day <= kLastOrdinalDay;
    dayLabel->SetText(hasOrdinal ? Utility::GetNumberOfDayOrdinalText(day)
                                 : Texts::Get("prizes.daily.day", {ui::NumberText(day)}));
    ShowState(package, track);
    if (day != track.finalLevel) ShowItems(package, track);
}

void MileStoneDailyRewardPackagePresenter::Setup(const DailyReward& track, std::size_t rewardIndex) {
    const DailyRewardPackage& package = track.rewardPackages[rewardIndex];
    containerIcon->sprite =
        Sprite::Named(rewardIcons.at(rewardIndex * rewardIcons.size() / track.rewardPackages.size()));
    dayLabel->SetText(ui::NumberText(package.claimableDayNumber));
    dayLabel->GetNode().SetActive(!package.isClaimed);
    constexpr std::size_t kMostItemsInTheMiddle = 2;
    if (package.rewardItems.size() > kMostItemsInTheMiddle)
        bubble->GetNode().rect.pivot.x = GetNode().rect.anchorMin.x;  // a wide bubble stays within the bar
    ShowState(package, track);
    ShowItems(package, track);
}

void StreakDailyRewardPresenter::Setup(const DailyReward& track) {
    ClearCards(*dayParent);
    ClearCards(*finalDayParent);
    for (auto& package : track.rewardPackages) {
        Node& card = package.claimableDayNumber == track.finalLevel
                         ? Templates::Build("Daily_Final_Day", *finalDayParent)
                         : Templates::Build("Daily_Day", *dayParent);
        card.Find<StreakDailyRewardPackagePresenter>()->Setup(package, track);
    }
}

void MileStoneDailyRewardPresenter::Setup(const DailyReward& track) {
    constexpr double kFillSeconds = 1.5;
    ClearCards(*cardParent);
    for (std::size_t index = 0; index < track.rewardPackages.size(); ++index) {
        Node& card = Templates::Build("Daily_Milestone", *cardParent);
        const Vec2 place{1 - double(index + 1) / double(track.rewardPackages.size()),
                         0.5};  // the bar fills from the right
        card.rect.anchorMin = place;
        card.rect.anchorMax = place;
        card.Find<MileStoneDailyRewardPackagePresenter>()->Setup(track, index);
    }
    Tween::Kill(*fill);
    Tween::FillTo(*fill, track.FillAmount(), kFillSeconds).SetEase(Ease::OutQuad);
}

void Popup_DailyReward::OnCreate() {
    BasePopup::OnCreate();
    SetClosable(false);
    Listen<net::OutcomeIsSought>(this, &Popup_DailyReward::LetPlayerClose);
    if (auto* tracks = ServiceLocator::TryFind<DailyRewardRetrieverService>())
        tracks->Changed.Add(this, &Popup_DailyReward::Setup);  // after a missed day there are other prizes
    Setup();
}

void Popup_DailyReward::SetClosable(bool isClosable) {
    closeButton->SetActive(isClosable);
    backgroundButton->interactable = isClosable;
    backButtonWorks = isClosable;
}

void Popup_DailyReward::Setup() {
    auto* tracks = ServiceLocator::TryFind<DailyRewardRetrieverService>();
    const auto show = [tracks](auto& presenter, DailyRewardType type) {
        const DailyReward* track = tracks ? tracks->GetDailyReward(type) : nullptr;
        presenter.GetNode().SetActive(track != nullptr);
        if (track) presenter.Setup(*track);
    };
    show(*mileStones, DailyRewardType::Milestone);
    show(*streak, DailyRewardType::Streak);
}

void Popup_DailyReward::ShowTickAndClose() {
    Setup();
    Wait(kClaimedSeconds, {this, [this] { Close({}, kCloseDelay); }});
}

void ClaimDailyRewardPackagesController::ClaimRewardPackages() {
    if (claimButton->ActiveSelf()) Claim().Forget();
}

Task<> ClaimDailyRewardPackagesController::Claim() {
    claimButton->SetActive(false);
    claiming->SetActive(true);
    const auto showTickAndClose = [this] {
        claiming->SetActive(false);
        GetNode().Find<Popup_DailyReward>()->ShowTickAndClose();
    };
    if (co_await ServiceLocator::Find<DailyRewardFeatureController>().Claim({this, showTickAndClose})) co_return;
    claiming->SetActive(false);
    claimButton->SetActive(true);
    GetNode().Find<Popup_DailyReward>()->LetPlayerClose();
}

}  // namespace rewards::daily
