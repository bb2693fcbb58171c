/*
 * Connects the inventory's button and panel to a presenter, and tells the loan popups when the
 * inventory is on view. OnStart makes the presenter only for a mock or an active feature; without
 * one, Open and OnDestroy do nothing. Open turns the shared visibility on and the panel's Closed
 * event turns it off. A development option shows the same screen in a popup with mocked data.
 */
#include "inventory/screen/inventory_main.h"

#include "foundation/devtools/dev_options.h"
#include "foundation/settings/feature_switches.h"
#include "inventory/loans/expired_inventory_loan_items_presenter.h"
#include "inventory/screen/tabs/inventory_presenter.h"
#include "ui/popups/base_popup.h"

using namespace engine;
using foundation::ServiceLocator;

namespace inventory {
namespace {

/// The inventory by itself, for the development console.
class Popup_InventoryPreview final : public ui::BasePopup {
public:
    static const TypeOf<Popup_InventoryPreview> type;
    void Back() override {
        if (!inventory->HandleBack()) BasePopup::Back();
    }
    Ref<InventoryMain> inventory;
};

const TypeOf<Popup_InventoryPreview> Popup_InventoryPreview::type{
    "Features.Inventory.Popup_InventoryPreview",
    {Base<ui::BasePopup>(), Field("inventory", &Popup_InventoryPreview::inventory)}};

// OnStart reads isMock to choose the sources, so the flag has to be set before that runs.
void ShowMockedInventory() { foundation::Popups().OpenPopup<Popup_InventoryPreview>()->inventory->isMock = true; }

const devtools::DevelopmentOptionsDefinition kInventoryOptions{
    "Features.Inventory.InventoryDevOptions", {{"Inventory", "Show Mocked Inventory", ShowMockedInventory}}};

}  // namespace

const TypeOf<InventoryMain> InventoryMain::type{
    "Features.Inventory.InventoryMain",
    {Optional("buttonView", &InventoryMain::buttonView), Field("panelView", &InventoryMain::panelView),
     Field("isMock", &InventoryMain::isMock)}};

InventoryMain::InventoryMain() = default;
InventoryMain::~InventoryMain() = default;

void InventoryMain::OnStart() {
    auto* activation = ServiceLocator::TryFind<foundation::InventoryFeatureActivationService>();
    const bool isActive = isMock || (activation && activation->IsActive());
    // The button may be missing, hence the checks. It is hidden before the early return, so an
    // inactive feature leaves no button without a click handler.
    if (buttonView) buttonView->GetNode().SetActive(isActive);
    if (!isActive) return;
    panelView->Closed.Add(this, [] { ExpiredInventoryLoanItemsPresenter::SetInventoryVisible(false); });
    presenter_ =
        Make<InventoryPresenter>(isMock ? InventorySources::Mocked() : InventorySources::OfServer(), *panelView);
    if (buttonView) buttonView->SetClick(this, &InventoryMain::Open);
    presenter_->Initialize().Forget();
}

void InventoryMain::OnDestroy() {
    if (!presenter_) return;
    // The screen can go while the panel is still open. The flag outlives it, and if left on, loan
    // popups could open without an inventory.
    ExpiredInventoryLoanItemsPresenter::SetInventoryVisible(false);
    InventoryPresenter::SaveAndEnd(std::move(presenter_));
}

void InventoryMain::Open() {
    if (!presenter_) return;
    presenter_->Present();
    // Comes after Present because it can open a loan popup at once, and the panel should be up by
    // then.
    ExpiredInventoryLoanItemsPresenter::SetInventoryVisible(true);
}

bool InventoryMain::HandleBack() {
    if (!panelView->IsShown()) return false;
    // Closes through the event, so the listener from OnStart also turns the visibility off. The
    // result true keeps the preview popup from going back itself.
    panelView->Closed.Raise();
    return true;
}

}  // namespace inventory
