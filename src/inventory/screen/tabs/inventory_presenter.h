#pragma once
#include <set>

#include "foundation/application/account_lifetime.h"
#include "inventory/loans/loan_item_expiration_registrar.h"
#include "inventory/screen/tabs/page_presenters.h"

namespace inventory {

/// Runs the panel: makes the tabs, loads all pages in the background, and has them save soon after each change and
/// before the panel leaves.
class InventoryPresenter final : public engine::Object {
public:
    InventoryPresenter(InventorySources sources, InventoryPanelVornView& panel);

    engine::Task<> Initialize();
    /// Opens the panel on the server's default tab.
    void Present();
    /// For a panel that ends while it is open or still saving, such as when a notification is tapped: saves what has
    /// changed, and then ends the presenter.
    static void SaveAndEnd(engine::Own<InventoryPresenter> presenter);

private:
    struct TabPageBinding {
        enum class State { Loading, Loaded, Failed };
        Tab tab;
        engine::Ref<TabViewVorn> tabView;
        engine::Own<PagePresenter> page;
        State state = State::Loading;
    };
    using State = TabPageBinding::State;

    engine::Task<> LoadTabs(InventoryPanelVornView& panel);
    engine::Task<engine::Sprite> LoadTabIcon(Tab tab);
    void CreateBinding(const Tab& tab, engine::Sprite icon);
    engine::Own<PagePresenter> CreatePage(ItemKind kind);
    engine::Task<> LoadPage(InventoryPanelVornView& panel, std::size_t index);
    void Retry();
    std::size_t DefaultBinding() const;
    void SelectBinding(std::size_t index);
    void ApplySelection(std::size_t index);
    void RefreshIndicators();
    engine::Task<> Close(InventoryPanelVornView& panel);
    /// For the pages that can't do without the server's word on what takes the item's place.
    template <class T> void ReloadAfterLoan(const LoanItemExpiredEvent<T>&);
    engine::Task<> ReloadOutdatedPages(engine::Lifetime&, InventoryPanelVornView& panel);
    void SaveSoon();
    engine::Task<> SaveAfterPause(engine::Lifetime&);
    static engine::Task<> SaveLast(engine::Own<InventoryPresenter> presenter);
    /// False when a page couldn't be saved. One save follows another, as each sends what the last one hasn't.
    engine::Task<bool> Save();
    engine::Task<bool> SaveAfter(std::optional<engine::Task<bool>> previous);
    engine::Task<bool> SavePage(PagePresenter& page);

    engine::Own<PlayerRepository> repository_;
    engine::Own<AssetProvider> assets_ = MakeInventoryAssetProvider();
    engine::Ref<InventoryPanelVornView> panel_;
    std::vector<TabPageBinding> bindings_;
    std::size_t current_ = 0;
    bool isOpen_ = false;
    bool saveWaits_ = false;
    bool sectionsArrived_ = false;
    std::set<ItemKind> outdated_;
    engine::Lifetime reload_{this};
    std::optional<engine::Task<bool>> lastSave_;
    engine::Lifetime pauseBeforeSave_{this};
    engine::LifeMark account_ = foundation::AccountLifetime().Life();
};

}  // namespace inventory
