#pragma once
#include "engine/kernel/task.h"
#include "ui/lists/base_view.h"
#include "ui/navigation/navigation_events.h"

namespace ui {

/// A page of the home scene's strip. The strip leads it through its turns, and a page overrides what it needs:
///
///     class ShopPage final : public ui::SinglePageController {
///         engine::Task<> PrepareState() override { auto packages = Load(); co_await packages; Fill(); }
///         void GoToSection() override { ScrollTo(*targetSectionType); }
///     };
class SinglePageController : public BaseView {
public:
    static const engine::TypeOf<SinglePageController> type;

    // In this order. The strip waits for the tasks, however they end.
    virtual engine::Task<> PrepareState() { co_return; }  // gets ready to be shown; the way here begins when it is over
    virtual void OnPageSettled() {}                       // it has all but arrived
    virtual void GoToSection() {}                         // opens `targetSectionType`
    virtual engine::Task<> OnBeforeStateChange() { co_return; }  // cleans up before the player leaves

    /// The bar leads here: loads what the page shows. The first time the page has a spinner meanwhile, and it isn't
    /// called again before it is over.
    virtual engine::Task<> OnChosen() { co_return; }
    /// The device's back key, with no popup open.
    virtual void OnBackButtonPressed() { foundation::Raise(GoToHomeEvent(), this); }

    // Data that is loaded in the background; see MetaPageRefreshScheduler.
    virtual bool UsesBackgroundData() const { return false; }  // the same for the page's whole life
    virtual bool CanRefreshData() const { return true; }
    virtual bool IsDataInitialized() const { return true; }
    virtual bool RefreshesOverTime() const { return true; }  // or only when somebody asks
    virtual bool IsDataBusy() const { return false; }        // the page loads by itself just now
    virtual engine::Task<bool> InitializeData() { co_return true; }
    virtual engine::Task<bool> RefreshData() { co_return true; }

    bool isFocused = false;     // from PrepareState on, until another page gets ready
    Section targetSectionType;  // set before PrepareState
};

}  // namespace ui
