#pragma once
#include "engine/view/graphics.h"
#include "rewards/daily/reward_items.h"
#include "ui/popups/base_popup.h"

namespace rewards {

/// What the popup shows of a package of the older shop.
struct RewardResultPackage {
    struct Item {
        std::string itemName;
        float amount = 0;
    };
    std::string support_type;
    std::string imageId;
    std::vector<Item> items;
};

/// The player has taken a supporter status from the popup. The supporter feature opens its banner editor.
struct SupporterStatusClaimed : foundation::GameEvent {};

enum class RewardTileKind { Coin, Gem, Avatar, Sticker, Supporter, Coupon, RemoteImage };

/// The kind that an item's name stands for, if any.
std::optional<RewardTileKind> RewardTileKindOf(const std::string& itemName);
/// `imageID` is an asset's id, a URL, or the number or the name of a coupon.
void ShowRewardPicture(engine::Image& picture, RewardTileKind kind, const std::string& imageID);

/// One tile: a picture, and an amount below it.
class RewardResultSingleItem final : public engine::Component {
public:
    static const engine::TypeOf<RewardResultSingleItem> type;
    /// An amount of 0 is not shown.
    RewardResultSingleItem& Setup(RewardTileKind kind, const std::string& imageID, int amount);

private:
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Label> amountText;
};

/// Shows what the server has just granted, refreshes the wallet, and lets coins or gems fly to the HUD:
///
///     Popups().OpenPopup<rewards::Popup_RewardResult>()->Setup("coin", 500, "");
class Popup_RewardResult final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_RewardResult> type;

    // Call exactly one of them.
    Popup_RewardResult& Setup(const RewardResultPackage& package);
    Popup_RewardResult& Setup(const std::string& itemName, int amount, const std::string& imageID);
    Popup_RewardResult& Setup(const std::vector<daily::RewardItem>& rewardItems);

    static bool IsRemoteImageAsset(inventory::player_assets::AssetType assetType);
    /// The claim button.
    void OnClose();
    void Back() override { OnClose(); }

private:
    void AddTile(const std::string& itemName, int amount, const std::string& imageID);
    void AddTile(RewardTileKind kind, int amount, const std::string& imageID);
    Popup_RewardResult& Present();
    void ClosePopupAfterAnimation();

    engine::Ref<engine::Node> itemParent;
    engine::Ref<engine::Node> blockTouching;
    engine::Ref<engine::Node> instansiatedItem_;  // the last tile, from which the icons fly
    std::string itemName_;                        // the currency that flies; empty for none
    int amount_ = 0;
    bool hasSupporter_ = false;
    std::optional<engine::Task<bool>> walletRefresh_;
};

}  // namespace rewards
