/*
 * Runs the inventory panel from its first request to its last save. LoadTabs waits for older
 * writes, makes one binding for each kind of item, and starts the page loads side by side;
 * ApplySelection shows a page once it is loaded, it is current and the panel is open. Changes
 * reach the server through Save, which lets one save follow another. When the panel ends,
 * SaveAndEnd hands the presenter to SaveLast, and the next panel waits for that through
 * LastInventorySave.
 */
#include "inventory/screen/tabs/inventory_presenter.h"

#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "foundation/application/look_again.h"
#include "foundation/util/log.h"
#include "inventory/screen/server/table_item_arranger.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::LogInfo;
using foundation::LogWarning;

namespace inventory {

/// The saves of a panel that has ended. The next one loads when they are over, or it would show the old state.
struct LastInventorySave final : foundation::StateService<LastInventorySave> {
    std::optional<Task<>> task;
};

InventoryPresenter::InventoryPresenter(InventorySources sources, InventoryPanelVornView& panel)
    : repository_(Make<PlayerRepository>(std::move(sources))), panel_(&panel) {
    panel.Closed.Add(this, [this, &panel] { Close(panel).Forget(); });
    App::focused.Add(this, [this](bool isFocused) {
        if (isOpen_ && !isFocused) Save().Forget();  // the game may never come back
    });
    foundation::Listen<LoanItemExpiredEvent<Decorative>>(this, &InventoryPresenter::ReloadAfterLoan<Decorative>);
    foundation::Listen<LoanItemExpiredEvent<Coupon>>(this, &InventoryPresenter::ReloadAfterLoan<Coupon>);
    panel.retryButton->clicked.Add(this, &InventoryPresenter::Retry);
    foundation::Listen<foundation::LookAgain>(this, &InventoryPresenter::Retry);
}

Task<> InventoryPresenter::Initialize() { return LoadTabs(*panel_); }

// What works on the panel takes it as a parameter, and so ends with it.
Task<> InventoryPresenter::LoadTabs(InventoryPanelVornView& panel) {
    sectionsArrived_ = false;
    RefreshIndicators();
    repository_->GetConfig().Forget();  // the pages will find it cached
    // The sections are asked for only after these writes: the last panel's save, then the table's
    // restoring. The background attempts are stopped first, so that they don't do the same work as
    // Restore.
    if (auto& save = LastInventorySave::Get().task) co_await save->Finished();
    TableItemArranger::Get().StopRestoring();
    co_await TableItemArranger::Get().Restore().Finished();
    std::vector<Tab> tabs = co_await repository_->GetSections();
    std::ranges::stable_sort(tabs, {}, &Tab::Priority);

    std::vector<Task<Sprite>> loads;
    for (auto& tab : tabs)
        loads.push_back(LoadTabIcon(tab));
    const std::vector<Sprite> icons = co_await WhenAll(std::move(loads));
    for (std::size_t i = 0; i < tabs.size(); ++i)
        CreateBinding(tabs[i], icons[i]);

    sectionsArrived_ = true;
    SelectBinding(DefaultBinding());
    for (std::size_t i = 0; i < bindings_.size(); ++i)
        LoadPage(panel, i).Forget();
}

Task<Sprite> InventoryPresenter::LoadTabIcon(Tab tab) {
    if (Sprite icon = co_await TryLoadSprite(*assets_, tab.Slug)) co_return icon;
    co_return std::get<Sprite>(co_await assets_->LoadDefault(kTabIconAssetType, AssetProvider::Wanted::Sprite));
}

void InventoryPresenter::CreateBinding(const Tab& tab, Sprite icon) {
    // The panel has one page for a kind, so a second tab of that kind gets no binding. Of two
    // coupon tabs, the one with the lower Priority value stays.
    const bool pageIsTaken = std::ranges::count(bindings_, tab.Kind, [](auto& other) { return other.tab.Kind; });
    if (pageIsTaken) return;
    TabViewVorn& view = panel_->tabContainer->CreateTab();
    view.Render({tab.DisplayName, std::move(icon), tab.Selected});
    view.Bind({this, [this, index = bindings_.size()] { SelectBinding(index); }});
    bindings_.push_back({tab, &view, CreatePage(tab.Kind)});
}

Own<PagePresenter> InventoryPresenter::CreatePage(ItemKind kind) {
    auto page = PagePresenter::For(kind, *panel_, *repository_, *assets_);
    page->Changed.Add(this, &InventoryPresenter::SaveSoon);
    return page;
}

Task<> InventoryPresenter::LoadPage(InventoryPanelVornView&, std::size_t index) {
    // The reference is held across the wait, so bindings_ must not grow or shrink while a page
    // loads.
    TabPageBinding& binding = bindings_[index];
    binding.state = State::Loading;
    State outcome = State::Failed;
    try {
        co_await binding.page->Initialize();
        outcome = State::Loaded;
    } catch (const Cancelled&) {
        co_return;  // another has taken its place
    } catch (const PageLoadFailed& failure) {
        LogWarning("{} could not load: {}", binding.page->Name(), failure.what());
    } catch (...) {
        LogException("loading an inventory page");
    }
    binding.state = outcome;
    ApplySelection(index);
    RefreshIndicators();
}

void InventoryPresenter::Retry() {
    if (!panel_) return;
    Save().Forget();  // what was chosen while the server didn't answer
    if (sectionsArrived_ && bindings_.empty()) Initialize().Forget();
    for (std::size_t i = 0; i < bindings_.size(); ++i) {
        if (bindings_[i].state != State::Failed) continue;
        // A page that failed after LoadEntries already has entries, and a second Initialize would
        // append to them; so a new page is made.
        bindings_[i].page = CreatePage(bindings_[i].tab.Kind);
        LoadPage(*panel_, i).Forget();
    }
    RefreshIndicators();
}

// Notes the kind and starts the wait again, so loans that end close together share one reload.
// With Decorative at 0 s and Coupon at 0.4 s, the wait ends at 1.4 s for both, as outdated_ still
// holds the first. Stickers handle the event in their own presenter.
template <class T> void InventoryPresenter::ReloadAfterLoan(const LoanItemExpiredEvent<T>&) {
    if (!panel_) return;  // it has ended, and this only saves
    outdated_.insert(T::kKind);
    reload_.End();
    ReloadOutdatedPages(reload_, *panel_).Forget();
}

Task<> InventoryPresenter::ReloadOutdatedPages(Lifetime&, InventoryPanelVornView& panel) {
    co_await RealSeconds(1);  // the server's clock may be a little behind
    if (!co_await Save()) ui::Toast(Texts::Get("inventory.save_failed"));
    // SavePage works on a reference to a page, so none may be replaced while a save runs. The loop
    // holds a copy of the task, because lastSave_ may be replaced during the wait, and then looks
    // again.
    while (!lastSave_->Done()) {  // another began meanwhile, and needs the pages
        const Task<bool> later = *lastSave_;
        co_await later.Finished();
    }
    repository_->InvalidateItemCache();
    for (std::size_t i = 0; i < bindings_.size(); ++i) {
        if (!outdated_.erase(bindings_[i].tab.Kind)) continue;
        bindings_[i].page->Deactivate();
        bindings_[i].page = CreatePage(bindings_[i].tab.Kind);
        LoadPage(panel, i).Forget();
    }
    RefreshIndicators();
}

void InventoryPresenter::Present() {
    panel_->Show();
    isOpen_ = true;
    for (auto& binding : bindings_)
        binding.page->Deactivate();  // ends an exchange that was begun before the panel closed
    SelectBinding(DefaultBinding());
    Retry();
}

// Gives 0 when no tab is marked, and also when there are no tabs; who indexes bindings_ with it
// must check for that.
std::size_t InventoryPresenter::DefaultBinding() const {
    const auto selected = std::ranges::find_if(bindings_, [](auto& binding) { return binding.tab.Selected; });
    return selected == bindings_.end() ? 0 : std::size_t(selected - bindings_.begin());
}

void InventoryPresenter::SelectBinding(std::size_t index) {
    current_ = index;
    for (std::size_t i = 0; i < bindings_.size(); ++i)
        ApplySelection(i);
    RefreshIndicators();
}

// Called after a choice of tab and after a load, so the page appears whichever comes last.
void InventoryPresenter::ApplySelection(std::size_t index) {
    TabPageBinding& binding = bindings_[index];
    if (index == current_)
        binding.tabView->Select();
    else
        binding.tabView->Deselect();
    if (isOpen_ && index == current_ && binding.state == State::Loaded)
        binding.page->Activate();
    else
        binding.page->Deactivate();
}

// Sections that arrived without a tab count as failed. Otherwise the current tab alone decides, so
// a failed page behind another tab shows nothing here.
void InventoryPresenter::RefreshIndicators() {
    State state = sectionsArrived_ ? State::Failed : State::Loading;
    if (sectionsArrived_ && !bindings_.empty()) state = bindings_[current_].state;
    panel_->ShowPageLoading(isOpen_ && state == State::Loading);
    panel_->ShowFailure(state == State::Failed);
}

Task<> InventoryPresenter::Close(InventoryPanelVornView& panel) {
    if (!std::exchange(isOpen_, false)) co_return;
    RefreshIndicators();
    panel.Hide();
    if (!co_await Save()) ui::Toast(Texts::Get("inventory.save_failed"));
}

// Each change restarts the pause: swaps at 0, 0.5 and 0.9 seconds give one save at 1.9.
void InventoryPresenter::SaveSoon() {
    pauseBeforeSave_.End();
    SaveAfterPause(pauseBeforeSave_).Forget();
}

Task<> InventoryPresenter::SaveAfterPause(Lifetime&) {
    co_await RealSeconds(1);
    Save().Forget();  // what fails is sent again when the server answers, and when the panel closes
}

// Without a living account nothing is sent. Without bindings there is nothing to save, but
// LoadTabs may have stopped the table's restoring, so it is set going again. Otherwise the save
// ends with the account, and is kept for the next LoadTabs to wait for.
void InventoryPresenter::SaveAndEnd(Own<InventoryPresenter> presenter) {
    if (!presenter->account_.Alive()) return;
    if (presenter->bindings_.empty()) return TableItemArranger::Get().RestoreWhenPossible();
    const Task<> save = SaveLast(std::move(presenter));
    save.StopWith(foundation::AccountLifetime());
    LastInventorySave::Get().task = save;
}

// Owns the presenter until the last attempt is over. Three attempts have two pauses between them,
// so at most 4 seconds are added to the saves themselves. The table is restored only afterwards,
// since a later attempt may still complete its change.
Task<> InventoryPresenter::SaveLast(Own<InventoryPresenter> presenter) {
    constexpr int kMostAttempts = 3;
    constexpr double kPause = 2;
    std::erase_if(presenter->bindings_, [](auto& binding) { return binding.state != State::Loaded; });
    for (int attempt = 1; !co_await presenter->Save(); ++attempt) {
        if (attempt == kMostAttempts) {
            ui::Toast(Texts::Get("inventory.save_failed"));
            break;
        }
        co_await RealSeconds(kPause);
    }
    TableItemArranger::Get().RestoreWhenPossible();
}

/// One that still waits serves all who ask meanwhile.
Task<bool> InventoryPresenter::Save() {
    // The waiting save hasn't read the pages yet, so it takes in changes made until its turn. If A
    // runs and B waits, a third caller gets B's task.
    if (!saveWaits_) lastSave_ = SaveAfter(lastSave_);
    return *lastSave_;
}

Task<bool> InventoryPresenter::SaveAfter(std::optional<Task<bool>> previous) {
    if (previous && !previous->Done()) {
        saveWaits_ = true;
        co_await previous->Finished();
        // Cleared before the pages are read: who asks from here on gets a new save, as this one
        // may miss their change.
        saveWaits_ = false;
    }
    std::vector<Task<bool>> saves;
    for (auto& binding : bindings_)
        if (binding.state == State::Loaded) saves.push_back(SavePage(*binding.page));
    const std::vector<bool> saved = co_await WhenAll(std::move(saves));
    co_return std::ranges::count(saved, false) == 0;
}

Task<bool> InventoryPresenter::SavePage(PagePresenter& page) {
    LogInfo("Save Started: {}", page.Name());
    // A failure becomes false here, so that one page's error doesn't hide how the others fared.
    try {
        co_await page.Save();
    } catch (const std::exception& error) {
        LogWarning("Save Failed: {}\n{}", page.Name(), error.what());
        co_return false;
    }
    LogInfo("Save Finished: {}", page.Name());
    co_return true;
}

}  // namespace inventory
