/*
 * Declares the match's side of the in-game shop: a popup that offers a node for the packages, and
 * a scene through which the shop reaches the match. The scene passes purchase results on to two
 * presenters, one for success and one for failure text, and tracks a single loading overlay.
 */
#pragma once
#include "engine/view/graphics.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/seats/shop/purchase_result_presenters.h"
#include "shop/in_game/in_game_shop_controller_service.h"

namespace match {

class InGameShopVornPopupView final : public PopupView, public shop::InGameShopPopupView {
public:
    static const engine::TypeOf<InGameShopVornPopupView> type;

    // Packages go directly under this node; Show counts its children to decide on the empty
    // notice.
    shop::ViewPlacement GetShopPackagesViewPlacement() const override { return {itemsViewTransform}; }
    void Show(const std::string& title, const std::string& description, shop::EventPropagator& bus) override;
    void Hide() override { ClosePopup(); }
    /// Fades out while a preview or a payment lies over it.
    void OnFrame(double) override;

private:
    void BeforeClose() override;

    engine::Ref<engine::Node> itemsViewTransform, emptyNotice;
    engine::Ref<engine::Label> headerTitleText, descriptionText;
    // Null until the first Show; BeforeClose sends nothing while it is.
    engine::Ref<shop::EventPropagator> eventPropagator_;
    // The state OnFrame saw last. It starts as false, so an uncovered popup begins without a fade.
    bool isCovered_ = false;
};

/// Lends the match's screen to the shop: a place for its popup, the loading overlay, and what follows a purchase.
class InGameShopVornScene final : public engine::Object, public shop::InGameShopScene {
public:
    InGameShopVornScene();

    shop::InGameShopPopupView& CreatePopupView() override;
    void ShowLoading() override;
    void StopLoading() override;
    void PresentSucceededPurchase(const std::string& itemIdentifier, int amount) override {
        succeeded_->Present(itemIdentifier, amount);
    }
    void ShowToast(const std::string& text) override { failed_->Present(text); }
    // False while a reconnect is in progress or the curtain is closed; both must be out of the
    // way.
    bool IsInView() const override;

private:
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SucceedPurchaseResultPresenter> succeeded_;
    Needs<FailedPurchaseResultPresenter> failed_;
    // Set from ShowLoading to StopLoading. Repeated ShowLoading calls in between keep the one
    // overlay.
    engine::Ref<LoadingOverlayView> loading_;
};

}  // namespace match
