#pragma once
#include "inventory/screen/server/player_repository.h"
#include "inventory/screen/views/inventory_panel_vorn_view.h"

namespace inventory {

/// The server gave no items for a page.
struct PageLoadFailed : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Runs one tab: loads its items, follows the player's changes, and saves them.
class PagePresenter : public engine::Object {
public:
    /// The presenter for that kind of items, on its page of the panel.
    static engine::Own<PagePresenter> For(ItemKind kind, InventoryPanelVornView& panel, PlayerRepository& repository,
                                          AssetProvider& assets);

    virtual std::string Name() const = 0;
    /// Fills the page while it is hidden.
    virtual engine::Task<> Initialize() = 0;
    virtual void Activate() = 0;
    virtual void Deactivate() = 0;
    /// Sends what has changed since the last save that succeeded.
    virtual engine::Task<> Save() = 0;

    engine::Event<> Changed;  // by the player
};

}  // namespace inventory
