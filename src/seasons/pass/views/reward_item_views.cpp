#include "seasons/pass/views/reward_item_views.h"

#include "assets/avatars/avatar_image.h"
#include "assets/images/remote_image.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "rewards/items/repositories.h"
#include "seasons/pass/offer/season_pass_ticket_offer.h"
#include "shop/package/items/item_view_manager.h"
#include "ui/util/number_text.h"

using namespace engine;
using rewards::SpriteRepository;

namespace seasons {
namespace {

Node* BuildRewardView(const std::string& key, Node& container) {
    const auto prefab = rewards::PrefabRepository::Get().GetPrefab(key);
    return prefab ? &Templates::Build(*prefab, container) : nullptr;
}

bool FillRewardView(Node& view, const SeasonPassRewardData& data, const RewardViewOptions& options) {
    const Reward& reward = data.rewards.front();
    if (auto* chest = view.Find<ChestItem>()) chest->Setup(data.rewards, options);
    if (auto* item = view.Find<CurrencyItem>())
        return item->Setup(ItemNameOf(reward), std::get<CurrencyReward>(reward).currency.amount);
    if (auto* item = view.Find<SeasonPassAssetItem>()) {
        const auto& asset = std::get<AssetReward>(reward);
        item->Setup(asset.asset.imageId, options.showsLoan ? asset.expirationTime : "");
    }
    return true;
}

}  // namespace

void RemoveView(Node& view) {
    view.SetActive(false);
    view.Destroy();
}

void RemoveViewsOf(Node& container) {
    for (const Own<Node>& child : container.Children())
        RemoveView(*child);
}

bool SeasonPassTicketRewardSpawner::Spawn(const SeasonPassRewardData& data, Node& container,
                                          const RewardViewOptions& options) {
    using Type = SeasonPassTicketRewardType;
    const std::string key = Type::Resolve(data);
    if (key == Type::Unknown) return false;
    Node* view = BuildRewardView(key == Type::EmoteCoupon ? Type::Currency : key, container);
    if (!view) return false;
    if (FillRewardView(*view, data, options)) return true;
    RemoveView(*view);
    return false;
}

std::optional<foundation::TimeSpan> ParseLoanDuration(const std::string& text) {
    using namespace std::chrono;
    constexpr std::size_t kMostDigits = 7;
    const auto isNumber = [](const std::string& part) { return IsDigits(part) && part.size() <= kMostDigits; };
    if (isNumber(text)) return days(std::stoi(text));

    std::vector<std::string> parts = Split(text, ':');  // "3.00:00:00", or "3 00:00:00" as the shop writes it
    if (parts.size() != 3) return std::nullopt;
    const auto dot = parts[0].find_first_of(". ");
    parts.push_back(dot == std::string::npos ? "0" : parts[0].substr(0, dot));
    if (dot != std::string::npos) parts[0].erase(0, dot + 1);
    if (!std::ranges::all_of(parts, isNumber)) return std::nullopt;
    return days(std::stoi(parts[3])) + hours(std::stoi(parts[0])) + minutes(std::stoi(parts[1])) +
           seconds(std::stoi(parts[2]));
}

// Currencies

const TypeOf<CurrencyTypePresentation> CurrencyTypePresentation::type{"Zolvane.SeasonPass.CurrencyTypePresentation",
                                                                      {Field("icon", &CurrencyTypePresentation::icon)}};
const TypeOf<SeasonPassEmoteCouponPresentation> SeasonPassEmoteCouponPresentation::type{
    "Zolvane.SeasonPass.SeasonPassEmoteCouponPresentation", {Base<CurrencyTypePresentation>()}};
const TypeOf<CurrencyItem> CurrencyItem::type{
    "Zolvane.SeasonPass.CurrencyItem",
    {Field("content", &CurrencyItem::content), Field("amount", &CurrencyItem::amount)}};

void CurrencyTypePresentation::Setup(const std::string& currencyName) {
    icon->sprite = SpriteRepository::Get().GetSprite(currencyName);
}

void SeasonPassEmoteCouponPresentation::Setup(const std::string& id) {
    using inventory::EmoteArt;
    if (EmoteArt::IsEmote(id)) return EmoteArt::SetEmoteCoupon(*icon, id);
    EmoteArt::SetCurrencyImage(*icon, id,
                               EmoteArt::TryGetCouponEmote(id) ? Sprite() : SpriteRepository::Get().GetSprite(id));
}

bool CurrencyItem::Setup(const std::string& currencyName, int count) {
    const bool isCoupon = currencyName.find("coupon") != std::string::npos;
    Node* view = BuildRewardView(isCoupon ? "SeasonPassEmoteCoupon" : currencyName, *content);
    auto* picture = view ? view->Find<CurrencyTypePresentation>() : nullptr;
    if (!picture) {
        WarnSeasonPass("no prefab for the currency '" + currencyName + "', skipping it");
        return false;
    }
    picture->Setup(currencyName);
    amount->SetText(ui::NumberText(count));
    return true;
}

// Assets

const TypeOf<SeasonPassAssetItem> SeasonPassAssetItem::type{
    "Zolvane.SeasonPass.SeasonPassAssetItem",
    {Field("icon", &SeasonPassAssetItem::icon), Field("loanText", &SeasonPassAssetItem::loanText)}};
const TypeOf<AvatarItem> AvatarItem::type{"Zolvane.SeasonPass.AvatarItem", {Base<SeasonPassAssetItem>()}};
const TypeOf<StickerItem> StickerItem::type{"Zolvane.SeasonPass.StickerItem", {Base<SeasonPassAssetItem>()}};
const TypeOf<SeasonPassRemoteImageItem> SeasonPassRemoteImageItem::type{"Zolvane.SeasonPass.SeasonPassRemoteImageItem",
                                                                        {Base<SeasonPassAssetItem>()}};

void SeasonPassAssetItem::Setup(const std::string& imageId, const std::string& loanItemExpirationTime) {
    SetupItem(imageId);
    if (loanItemExpirationTime.empty()) return;
    const auto duration = ParseLoanDuration(loanItemExpirationTime);
    if (!duration) return FailSeasonPass("'" + loanItemExpirationTime + "' is no duration");
    loanText->SetText(shop::LoanItemTimerTextFormatter::Format(*duration));
    loanText->GetNode().Parent()->SetActive(true);
}

void AvatarItem::SetupItem(const std::string& avatarId) { assets::AvatarImage::SetAvatarIcon(*icon, avatarId); }

void StickerItem::SetupItem(const std::string& stickerId) {
    using namespace inventory::player_assets;
    rewards::PresentItem(Asset{.imageId = stickerId, .assetType = AssetType::Sticker}, icon->GetNode());
}

void SeasonPassRemoteImageItem::SetupItem(const std::string& imageUrl) {
    if (!imageUrl.empty()) assets::RemoteImage::SetRemoteImage(*icon, imageUrl);
}

// Chests

const TypeOf<ChestBubble> ChestBubble::type{
    "Zolvane.SeasonPass.ChestBubble",
    {Field("itemsContainer", &ChestBubble::itemsContainer), Field("canvas", &ChestBubble::canvas)}};
const TypeOf<ChestItem> ChestItem::type{
    "Zolvane.SeasonPass.ChestItem",
    {Field("icon", &ChestItem::icon), Field("bubbleParent", &ChestItem::bubbleParent),
     Field("leftBubble", &ChestItem::leftBubble), Field("rightBubble", &ChestItem::rightBubble),
     Field("openBubbleSortingOffset", &ChestItem::openBubbleSortingOffset),
     Operation("OpenBubble", &ChestItem::OpenBubble)}};

void ChestBubble::AddItem(const Reward& reward) {
    constexpr int kMostColumns = 4;
    Node& slot = itemsContainer->GetNode().AddChild("Slot");
    if (SeasonPassTicketRewardSpawner::Spawn({.rewards = {reward}}, slot, {.showsLoan = true}))
        itemsContainer->columns = std::min(itemsContainer->columns + 1, kMostColumns);
    else
        RemoveView(slot);
}

void ChestBubble::RaiseBy(int sortingOffset) {
    const Canvas* above = CanvasOf(*GetNode().Parent());
    if (above) canvas->layer = above->layer;
    canvas->order = (above ? above->order : 0) + sortingOffset;
}

void ChestItem::Setup(std::vector<Reward> contents, const RewardViewOptions& options) {
    contents_ = std::move(contents);
    isRight_ = options.isPaidColumn;
    icon->sprite = SpriteRepository::Get().GetSprite(options.chestSpriteKey);
}

void ChestItem::OpenBubble() {
    constexpr double kGrowSeconds = 0.5;
    constexpr double kOpenSeconds = 3;
    if (bubble_) return;
    Node& bubble = Templates::Build(isRight_ ? leftBubble : rightBubble, *bubbleParent);
    bubble_ = bubble.Find<ChestBubble>();
    bubble_->RaiseBy(openBubbleSortingOffset);
    for (const Reward& reward : contents_)
        bubble_->AddItem(reward);
    bubble.rect.scale = {0, 0};
    Sequence(bubble)
        .Append(Tween::Scale(bubble, {1, 1}, kGrowSeconds).SetEase(Ease::OutBack))
        .AppendWait(kOpenSeconds)
        .Append(Tween::Scale(bubble, {0, 0}, kGrowSeconds).SetEase(Ease::InBack))
        .Call(&bubble, [&bubble] { bubble.Destroy(); });
}

}  // namespace seasons
