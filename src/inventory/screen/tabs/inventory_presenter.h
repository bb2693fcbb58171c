#pragma once
#include "inventory/screen/tabs/page_presenters.h"

namespace inventory {

/// Runs the panel: makes the tabs, loads all pages in the background, and has them save before the panel leaves.
class InventoryPresenter final : public engine::Object {
public:
    InventoryPresenter(InventorySources sources, InventoryPanelVornView& panel);

    engine::Task<> Initialize();
    /// Opens the panel on the server's default tab.
    void Present();

private:
    struct TabPageBinding {
        enum class State { Loading, Loaded, Failed };
        Tab tab;
        engine::Ref<TabViewVorn> tabView;
        engine::Own<PagePresenter> page;
        State state = State::Loading;
    };
    using State = TabPageBinding::State;

    engine::Task<engine::Sprite> LoadTabIcon(Tab tab);
    void CreateBinding(const Tab& tab, engine::Sprite icon);
    engine::Task<> LoadPage(std::size_t index);
    void Retry();
    std::size_t DefaultBinding() const;
    void SelectBinding(std::size_t index);
    void ApplySelection(std::size_t index);
    void RefreshIndicators();
    engine::Task<> Close();
    engine::Task<bool> SavePage(PagePresenter& page);

    engine::Own<PlayerRepository> repository_;
    engine::Own<AssetProvider> assets_ = MakeInventoryAssetProvider();
    engine::Ref<InventoryPanelVornView> panel_;
    std::vector<TabPageBinding> bindings_;
    std::size_t current_ = 0;
    bool isOpen_ = false;
    bool isSaving_ = false;
    bool sectionsArrived_ = false;
};

}  // namespace inventory
