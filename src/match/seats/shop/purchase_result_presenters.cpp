/*
 * Shows how a purchase in the match's shop ended. On success, one flying picture for each received
 * item goes from the shop icon to the player's own seat; on failure a toast appears. Each picture
 * is given its start position first, then its art, and then runs its burst, at whose end it
 * destroys itself.
 */
#include "match/seats/shop/purchase_result_presenters.h"

#include "engine/motion/tween.h"
#include "foundation/util/utility.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "match/core/assets/cosmetics.h"
#include "match/seats/shop/in_game_shop_entry.h"

using namespace engine;

namespace match {

const TypeOf<ShopItemView> ShopItemView::type{
    "Vorn.ShopItemView",
    {Base<VornView>(), Field("itemImage", &ShopItemView::itemImage), Field("flyDuration", &ShopItemView::flyDuration),
     Field("scaleUpDuration", &ShopItemView::scaleUpDuration), Field("targetScale", &ShopItemView::targetScale),
     Field("explodeRadius", &ShopItemView::explodeRadius)}};

void ShopItemView::SetShopItemAsset(const std::string& shopItemName, const Sprite& icon) {
    inventory::EmoteArt::SetCurrencyImage(*itemImage, shopItemName, icon);
}

void ShopItemView::PlayBurst(const Node& target) {
    constexpr double kScatterSeconds = 0.3;
    Node& node = GetNode();
    // The scatter is added to the node's current position, so the caller has to place the node
    // before the burst.
    const auto scatter = foundation::Utility::GetRandomVector3(explodeRadius);
    node.rect.scale = {0, 0};
    // The steps run one after another: grow, scatter, fly. With the default durations that takes
    // 0.6 + 0.3 + 0.6 = 1.5 seconds. The seat's position is read here, while the sequence is
    // built.
    Sequence(node)
        .Append(Tween::Scale(node, {targetScale, targetScale}, scaleUpDuration).SetEase(Ease::OutBack))
        .Append(Tween::Move(node, node.rect.position + Vec2{scatter[0], scatter[1]}, kScatterSeconds)
                    .SetEase(Ease::OutQuad))
        .Append(Tween::MoveWorld(node, target.rect.WorldPosition(), flyDuration).SetEase(Ease::InBack))
        .Call(this, [this] { GetNode().Destroy(); });
}

void SucceedPurchaseResultPresenter::Present(const std::string& shopItemName, int amountOfReceivedItem) {
    const Sprite icon = Cosmetics::ShopItem(shopItemName);
    // A coupon may have no icon of its own, but its emote's art counts as well.
    const bool hasArt = icon || inventory::EmoteArt::TryGetCouponEmote(shopItemName);
    if (!hasArt || !seats_->HasSeat(model_->MyLogicalId)) return;
    auto* shopIcon = screen_->GetNode().FindBelow<InGameShopIconVornView>();
    // Without a shop icon on the screen the items start from the header.
    const Node& source = shopIcon ? shopIcon->GetNode() : *screen_->header;
    // An amount of zero or less creates no views.
    for (int i = 0; i < amountOfReceivedItem; ++i) {
        auto& view = screen_->Create<ShopItemView>();
        view.GetNode().rect.SetWorldPosition(source.rect.WorldPosition());
        view.SetShopItemAsset(shopItemName, icon);
        view.PlayBurst(seats_->SeatOf(model_->MyLogicalId));
    }
}

void FailedPurchaseResultPresenter::Present(const std::string& text) {
    constexpr double kSeconds = 3;
    toasts_->Show(text.empty() ? Texts::Get("match_emotes.failed_in_game_shop_package_purchase") : text, kSeconds);
}

}  // namespace match
