#pragma once
#include "engine/kernel/type.h"
#include "engine/view/button.h"

namespace inventory {

class InventoryPanelVornView;
class InventoryPresenter;

/// The inventory screen. A popup puts the template `InventoryMain` over its content and names the button that opens
/// it; the loading begins when that popup is created. The button is hidden while the server has the inventory off.
class InventoryMain final : public engine::Component {
public:
    static const engine::TypeOf<InventoryMain> type;
    InventoryMain();
    ~InventoryMain() override;

    void Open();
    /// For the popup's back key: saves and closes the panel. False when it isn't shown.
    bool HandleBack();
    void OnStart() override;
    void OnDestroy() override;

    engine::Ref<engine::Button> buttonView;
    engine::Ref<InventoryPanelVornView> panelView;
    bool isMock = false;  // shows fixed data instead of the server's

private:
    engine::Own<InventoryPresenter> presenter_;
};

}  // namespace inventory
