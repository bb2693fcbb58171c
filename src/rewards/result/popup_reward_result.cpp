/*
 * Builds a popup with one tile per granted reward and, on closing, sends icons of a currency from
 * the last tile to the HUD counter. Each Setup overload turns its input into AddTile calls and
 * ends in Present, which starts the wallet refresh. AddTile leaves behind the tile, currency and
 * amount that OnClose hands to CurrencyFlight. The flight first takes the amount off the counter,
 * then gives it back in shares as the icons land. It closes the popup at the first landing and
 * destroys itself after the last.
 */
#include "rewards/result/popup_reward_result.h"

#include "assets/avatars/avatar_image.h"
#include "assets/images/remote_image.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/utility.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "rewards/items/repositories.h"
#include "rewards/result/wallet_refresh.h"
#include "ui/navigation/meta_hud_controller.h"
#include "ui/util/number_text.h"

using namespace engine;
using namespace foundation;

namespace rewards {

const TypeOf<RewardResultSingleItem> RewardResultSingleItem::type{
    "Features.LayerTwo.RewardResult.RewardResultSingleItem",
    {Field("picture", &RewardResultSingleItem::picture), Field("amountText", &RewardResultSingleItem::amountText)}};

const TypeOf<Popup_RewardResult> Popup_RewardResult::type{
    "Features.LayerTwo.RewardResult.Popup_RewardResult",
    {Base<BasePopup>(), Field("itemParent", &Popup_RewardResult::itemParent),
     Field("blockTouching", &Popup_RewardResult::blockTouching), Operation("OnClose", &Popup_RewardResult::OnClose)}};

namespace {

/// Icons that burst out of a tile and fly into the HUD, which counts up as they land. They outlive the popup.
class CurrencyFlight final : public Component {
public:
    void Start(const std::string& currency, int amount, Vec2 from, Callback<void()> onLanding) {
        currency_ = currency;
        amount_ = amount;
        onLanding_ = std::move(onLanding);
        auto& hud = ServiceLocator::Find<ui::MetaHUDController>();
        // The counter already includes the reward, so it steps back here and the landings bring it
        // up again. With an amount of 0 the icons still fly but the counter keeps its value.
        hud.IncreseCoinOrGemCount(-amount, currency, false);
        for (int i = 0; i < kCoinCount; ++i)
            Launch(from, hud.GetCoinOrGemPosition(currency));
    }

private:
    static constexpr int kCoinCount = 10;
    static constexpr double kExplosionRadius = 100;
    static constexpr double kIconScale = 0.65;

    void Launch(Vec2 from, Vec2 to) {
        using Utility::GetRandomNumber;
        Node& icon = Templates::Build("Reward_Flying_Icon", GetNode());
        icon.Find<Image>()->sprite = Sprite::Named(currency_);
        icon.rect.scale = {0, 0};
        icon.rect.SetWorldPosition(from);
        const Vec2 burst = Vec2{GetRandomNumber(-1, 1), GetRandomNumber(-1, 1)} * kExplosionRadius;
        Tween::Scale(icon, {kIconScale, kIconScale}, 0.1).SetEase(Ease::OutBack);
        Sequence(icon)
            .Append(Tween::Move(icon, icon.rect.position + burst, GetRandomNumber(0.25, 0.35)).SetEase(Ease::OutBack))
            .Append(Tween::MoveWorld(icon, to, GetRandomNumber(0.4, 0.7)).SetEase(Ease::InBack))
            .Call(this, [this, &icon] { Land(icon); });
    }

    void Land(Node& icon) {
        icon.SetActive(false);
        const bool isLast = ++landed_ == kCoinCount;
        // Integer division drops a remainder, which the last icon brings. For 57, nine icons add 5
        // each and the last adds 5 + 7 = 12; for 7, nine add 0 and the last adds 7.
        const int share = amount_ / kCoinCount + (isLast ? amount_ % kCoinCount : 0);
        // Looked up anew at each landing, because the HUD may have gone while the icons were in
        // the air.
        if (auto* hud = ServiceLocator::TryFind<ui::MetaHUDController>())
            hud->IncreseCoinOrGemCount(share, currency_, true);
        // The popup starts to close at the first landing, while the other icons are still flying.
        if (landed_ == 1) onLanding_();
        if (!isLast) return;
        Raise(WalletDataWasUpdated(), this);
        // Only the last icon may do this: the icons are built under this node and would go with
        // it.
        GetNode().Destroy();
    }

    std::string currency_;
    int amount_ = 0;
    int landed_ = 0;
    Callback<void()> onLanding_;
};

// Adds up the entries of one currency, so that "coin" 100 and "Coin" 50 share a tile of 150. Gives
// 0 when there are none.
int SumOfCurrency(const std::vector<daily::RewardItem>& items, std::string_view name) {
    int sum = 0;
    for (auto& item : items) {
        auto* currency = std::get_if<daily::RewardCurrencyItemImplementation>(&item);
        if (currency && EqualsIgnoringCase(currency->name, name)) sum += currency->amount;
    }
    return sum;
}

void ShowCoupon(Image& picture, const std::string& numberOrName) {
    using inventory::EmoteArt;
    constexpr std::size_t kMaxDigits = 9;  // so that it fits an int
    // Nine digits give at most 999999999, which std::stoi can hold; a longer number would make it
    // throw. Anything else is treated as a name, with the ticket as the sprite handed along.
    if (!IsDigits(numberOrName) || numberOrName.size() > kMaxDigits)
        return EmoteArt::SetCurrencyImage(picture, numberOrName, Sprite::Named("ticket"));
    const int number = std::stoi(numberOrName);
    const auto& coupons = SpriteRepository::Get();
    EmoteArt::SetCouponImageById(
        picture, number, [&](int id) { return coupons.KeyOfId(id); }, [&] { return coupons.GetSpriteById(number); });
}

}  // namespace

// Coin and gem must match in full, apart from case, while the other kinds need only occur in the
// name. The first match in the list wins: "supporter_coupon" is a Supporter, and "coins" has no
// kind.
std::optional<RewardTileKind> RewardTileKindOf(const std::string& itemName) {
    using enum RewardTileKind;
    const std::string name = Lower(itemName);
    if (name == "coin") return Coin;
    if (name == "gem") return Gem;
    for (auto [part, kind] :
         {std::pair{"avatar", Avatar}, {"sticker", Sticker}, {"supporter", Supporter}, {"coupon", Coupon}})
        if (name.find(part) != name.npos) return kind;
    return std::nullopt;
}

void ShowRewardPicture(Image& picture, RewardTileKind kind, const std::string& imageID) {
    switch (kind) {
    case RewardTileKind::Coin: picture.sprite = Sprite::Named("coin"); break;
    case RewardTileKind::Gem: picture.sprite = Sprite::Named("gem"); break;
    case RewardTileKind::Supporter: picture.sprite = Sprite::Named("crown"); break;
    case RewardTileKind::Avatar: assets::AvatarImage::SetAvatarIcon(picture, imageID); break;
    case RewardTileKind::Sticker: inventory::StickerView::SetSticker(picture, imageID); break;
    case RewardTileKind::Coupon: ShowCoupon(picture, imageID); break;
    case RewardTileKind::RemoteImage:
        // Without a URL the picture keeps the sprite it had.
        if (!imageID.empty()) assets::RemoteImage::SetRemoteImage(picture, imageID);
    }
}

RewardResultSingleItem& RewardResultSingleItem::Setup(RewardTileKind kind, const std::string& imageID, int amount) {
    amountText->SetText(amount > 0 ? ui::NumberText(amount) : "");
    ShowRewardPicture(*picture, kind, imageID);
    return *this;
}

// For these types the list Setup hands imageId to RemoteImage as it is; other assets get their
// kind from their name.
bool Popup_RewardResult::IsRemoteImageAsset(inventory::player_assets::AssetType assetType) {
    using enum inventory::player_assets::AssetType;
    return assetType == TableItem || assetType == Decorative;
}

Popup_RewardResult& Popup_RewardResult::Setup(const RewardResultPackage& package) {
    hasSupporter_ = !IsBlank(package.support_type);
    // The supporter tile comes first, so that a currency tile after it becomes the one from which
    // the icons fly.
    if (hasSupporter_) AddTile(RewardTileKind::Supporter, 0, package.imageId);
    for (auto& item : package.items)
        AddTile(item.itemName, int(item.amount), package.imageId);
    return Present();
}

Popup_RewardResult& Popup_RewardResult::Setup(const std::string& itemName, int amount, const std::string& imageID) {
    AddTile(itemName, amount, imageID);
    return Present();
}

// Adds currencies, then assets, then coupons, and this order decides what flies. Coins 50 and gems
// 5 alone let the gems fly, as theirs is the last tile; an asset or coupon tile after them clears
// the currency, and nothing flies.
Popup_RewardResult& Popup_RewardResult::Setup(const std::vector<daily::RewardItem>& rewardItems) {
    for (const char* currency : {"coin", "gem"})
        if (const int sum = SumOfCurrency(rewardItems, currency)) AddTile(currency, sum, "");
    for (auto& item : rewardItems) {
        auto* asset = std::get_if<daily::RewardAssetItemImplementation>(&item);
        if (asset && IsRemoteImageAsset(asset->assetType))
            AddTile(RewardTileKind::RemoteImage, 0, asset->imageId);
        else if (asset)
            AddTile(asset->name, 0, asset->imageId);
    }
    for (auto& item : rewardItems)
        if (auto* coupon = std::get_if<daily::RewardCouponItemImplementation>(&item))
            AddTile(coupon->name, coupon->amount, coupon->imageId > 0 ? std::to_string(coupon->imageId) : "");
    return Present();
}

// A coupon without a numeric id passes on its own name, by which ShowCoupon can look for the
// picture. A name of no known kind gets a tile only if imageID is a URL, and is skipped otherwise.
void Popup_RewardResult::AddTile(const std::string& itemName, int amount, const std::string& imageID) {
    if (const auto kind = RewardTileKindOf(itemName))
        AddTile(*kind, amount, kind == RewardTileKind::Coupon && !IsDigits(imageID) ? itemName : imageID);
    else if (imageID.find("://") != imageID.npos)
        AddTile(RewardTileKind::RemoteImage, amount, imageID);
}

void Popup_RewardResult::AddTile(RewardTileKind kind, int amount, const std::string& imageID) {
    using enum RewardTileKind;
    const bool isCounted = kind == Coin || kind == Gem || kind == Coupon;
    instansiatedItem_ =
        &Templates::Build<RewardResultSingleItem>(*itemParent).Setup(kind, imageID, isCounted ? amount : 0).GetNode();
    // Returns before the fields below, so a supporter tile never names a currency to fly.
    if (kind == Supporter) return;
    itemName_ = kind == Coin ? "coin" : kind == Gem ? "gem" : "";
    amount_ = amount;
}

Popup_RewardResult& Popup_RewardResult::Present() {
    blockTouching->SetActive(false);
    PlaySound(SoundType::PrizeSFX);
    // Kept as a task, so that OnClose can ask whether the refresh is done without waiting for it.
    // OnClose relies on it being set, hence a Setup must have run.
    walletRefresh_ = RefreshWalletAndHud();
    return *this;
}

void Popup_RewardResult::OnClose() {
    // The blocker doubles as the mark that closing has begun, so a second press or Back does not
    // start another flight.
    if (blockTouching->ActiveSelf()) return;
    blockTouching->SetActive(true);
    if (!itemName_.empty() && ServiceLocator::TryFind<ui::MetaHUDController>()) {
        // The counter can step back only if it holds the reward already.
        const bool isCounted = walletRefresh_->Done() && walletRefresh_->await_resume();
        // Added to the popup's parent, not to the popup, so that the icons fly on after the popup
        // has closed.
        auto& flight = GetNode().Parent()->AddChild("Reward Flight").Add<CurrencyFlight>();
        // With 500 coins and a finished, successful refresh, the counter drops by 500 and each of
        // the ten icons returns 50. If the refresh is still running or has failed, 0 is passed.
        flight.Start(itemName_, isCounted ? amount_ : 0, instansiatedItem_->rect.WorldPosition(),
                     {this, [this] { Close({}, kCloseDelay); }});
    } else {
        ClosePopupAfterAnimation();
    }
    if (hasSupporter_) Raise(SupporterStatusClaimed(), this);
}

// The way out without a flight. It raises the wallet event itself, as there is no last icon to do
// so.
void Popup_RewardResult::ClosePopupAfterAnimation() {
    Raise(WalletDataWasUpdated(), this);
    Close({}, kCloseDelay);
}

}  // namespace rewards
