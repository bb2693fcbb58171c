#pragma once
#include "shop/package/events/event_propagator.h"
#include "shop/package/model/items.h"
#include "shop/package/model/purchase_results.h"
#include "shop/package/model/shop_package_model.h"
#include "shop/package/presentation/presenter_registry.h"
#include "ui/popups/answers.h"
#include "ui/popups/base_popup.h"

namespace shop {

/// The player closed a preview without buying.
struct PurchaseCancelledResult : PurchaseResult {};

/// Shows a whole package with a purchase button of its own. The first purchase closes it, whether it succeeds or fails.
class ShopPackagePurchasePreviewPopup : public ui::BasePopup,
                                        public EventListener,
                                        public ui::Answers<PurchaseResultPtr> {
public:
    static const engine::TypeOf<ShopPackagePurchasePreviewPopup> type;

    /// The presenters end with the popup. Their button reports on `previewBus`.
    void Present(const PackagePtr& model, engine::Own<PresenterRegistry> presenters, EventPropagator& previewBus);
    void OnEvent(const Event& propagatedEvent) override;
    void Close() override { Finish(std::make_shared<PurchaseCancelledResult>()); }
    void UpdateLayouts();

private:
    void Finish(PurchaseResultPtr result);

    engine::Ref<ShopPackageVornView> shopPackageVornView;
};

/// Opens the preview that suits a package, and completes with its outcome: a success, a failure or a cancellation.
struct ShopPackagePurchasePreviewPopupOpener {
    static engine::Task<PurchaseResultPtr> OpenPurchasePreviewPopup(PackagePtr model,
                                                                    engine::Own<PresenterRegistry> presenters,
                                                                    EventPropagator& previewBus);
};

struct DailyShopPackagePurchasePreviewPopupOpener {
    /// By the kind of the first item.
    static const engine::Type& PopupFor(const std::vector<ShopPackageItem>& items);
};

struct LimitedShopPackagePurchasePreviewPopupOpener {
    /// By the number of the items.
    static const engine::Type& PopupFor(const std::vector<ShopPackageItem>& items);
};

}  // namespace shop
