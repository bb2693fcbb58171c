#pragma once
#include "engine/kernel/task.h"
#include "ui/navigation/navigation_events.h"
#include "ui/navigation/navigation_item_presenter.h"
#include "ui/navigation/pages_holder_and_navigator.h"

namespace ui {

/// The bar at the bottom of the home scene. It leads to the pages that have a button below it, and follows the events
/// that ask for a page. Pages that are switched off for the player's language are neither shown nor reached.
class NavigationController final : public engine::Component, public NavigationBar, public foundation::EventListener {
public:
    static const engine::TypeOf<NavigationController> type;
    void NavigateToPage(GamePages page, Section targetSectionType = {});
    void OnNavItemPressed(GamePages page) override {
        if (int(page) != currentlySelectedNavItemId) NavigateToPage(page);
    }
    /// Null when the page has no button.
    NavigationItemPresenter* Item(GamePages page) const;

    void OnStart() override;
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    engine::Task<> Choose(GamePages page);
    struct Choice {
        bool inFlight = false, doneOnce = false;
    };

    engine::Ref<PagesHolderAndNavigator> pageHolderRefrence;
    std::vector<engine::Ref<NavigationItemPresenter>> navItems;
    int currentlySelectedNavItemId = -1;
    std::map<GamePages, Choice> choices_;
};

}  // namespace ui
