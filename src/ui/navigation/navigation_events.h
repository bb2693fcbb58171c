#pragma once
#include "foundation/services/event_manager.h"
#include "ui/navigation/game_pages.h"

/// How any feature leads the player to another page of the home scene: `foundation::Raise(ui::GoToHomeEvent());`
namespace ui {

/// A section within a page. The class itself says which; the features that have sections derive theirs.
struct SectionType {
    virtual ~SectionType() = default;
};
using Section = std::shared_ptr<const SectionType>;  // null: where the page begins
/// Where the shop sells coins and gems.
struct VirtualCurrencySectionType : SectionType {
    explicit VirtualCurrencySectionType(std::string currency = "") : currency(std::move(currency)) {}
    const std::string currency;  // "coin" or "gem", to begin at its packages
};

struct GoToShopEvent : foundation::GameEvent {
    explicit GoToShopEvent(Section targetSection = {}) : targetSection(std::move(targetSection)) {}
    static GoToShopEvent ForCurrency(std::string currency) {
        return GoToShopEvent(std::make_shared<VirtualCurrencySectionType>(std::move(currency)));
    }
    Section targetSection;
};
struct GoToLeaderboardEvent : foundation::GameEvent {};
struct GoToGroupPageEvent : foundation::GameEvent {};
struct GoToHomeEvent : foundation::GameEvent {};
struct ReturnToHomeEvent : foundation::GameEvent {};  // from the search for a match, or from a match
/// Moves the strip and leaves the bar's choice as it is: for the pages on which a match is found.
struct ChangePageEvent : foundation::GameEvent {
    explicit ChangePageEvent(GamePages targetIndex) : targetIndex(targetIndex) {}
    GamePages targetIndex;
};

// What follows.
struct PageChangedEvent : foundation::GameEvent {  // the bar was told to go there
    explicit PageChangedEvent(GamePages page) : page(page) {}
    GamePages page;
};
struct PageWasChangedEvent : foundation::GameEvent {};  // the page is ready, and the strip begins to move

}  // namespace ui
