#pragma once
#include "match/core/views/seat_views.h"
#include "match/roles/popups/toast.h"

namespace match {

/// One bought item on its way from the shop's icon to a seat. It destroys itself there.
class ShopItemView final : public VornView {
public:
    static const engine::TypeOf<ShopItemView> type;
    static constexpr auto place = &MatchScreen::effects;
    /// A coupon shows its emote's own art in place of `icon`.
    void SetShopItemAsset(const std::string& shopItemName, const engine::Sprite& icon);
    void PlayBurst(const engine::Node& target);

private:
    engine::Ref<engine::Image> itemImage;
    double flyDuration = 0.6;
    double scaleUpDuration = 0.6;
    double targetScale = 0.7;
    double explodeRadius = 100;  // layout units
};

/// Lets what was bought in the match's shop fly to the player's seat.
class SucceedPurchaseResultPresenter final : public engine::Object {
public:
    /// Shows nothing for an item without art.
    void Present(const std::string& shopItemName, int amountOfReceivedItem);

private:
    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

class FailedPurchaseResultPresenter final : public engine::Object {
public:
    /// Without a text it shows the match's own.
    void Present(const std::string& text = "");

private:
    Needs<ToastViewManager> toasts_;
};

}  // namespace match
