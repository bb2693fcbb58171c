#include "ui/navigation/navigation_controller.h"

#include "foundation/settings/feature_switches.h"
#include "ui/navigation/feature_activation_service.h"
#include "ui/navigation/page_loading_indicator.h"

using namespace engine;

namespace ui {

const TypeOf<NavigationController> NavigationController::type{
    "Features.Navigation.NavigationController",
    {Field("pageHolderRefrence", &NavigationController::pageHolderRefrence)}};

void NavigationController::OnStart() {
    auto* clans = foundation::ServiceLocator::TryFind<foundation::ClanActivationService>();
    for (auto* item : GetNode().FindAll<NavigationItemPresenter>()) {
        navItems.push_back(item);
        const bool withoutClans = item->refrencePage == GamePages::CLAN && clans && !clans->IsActive();
        if (withoutClans || !IsPageActive(item->refrencePage)) item->GetNode().SetActive(false);
    }
    foundation::ServiceLocator::Find<foundation::EventManager>().Register(this);
    NavigateToPage(GamePages::HOME);
}

NavigationItemPresenter* NavigationController::Item(GamePages page) const {
    for (auto& item : navItems)
        if (item && item->refrencePage == page) return item.Get();
    return nullptr;
}

void NavigationController::NavigateToPage(GamePages page, Section targetSectionType) {
    if (!IsPageActive(page)) return;
    if (auto* last = Item(GamePages(currentlySelectedNavItemId))) last->MakeThisItemDeactive();
    if (auto* item = Item(page)) {
        item->MakeThisItemActive();
        GetNode().FindOrAdd<SelectionIndicator>().MoveSelectionIndicator(*item, navItems);
    }
    currentlySelectedNavItemId = int(page);
    pageHolderRefrence->NavigateToPage(page, std::move(targetSectionType));
    Choose(page).Forget();
    foundation::Raise(PageChangedEvent(page), this);
}

Task<> NavigationController::Choose(GamePages page) {
    Choice& choice = choices_[page];
    SinglePageController* controller = pageHolderRefrence->Page(page);
    if (!controller || choice.inFlight) co_return;
    choice.inFlight = true;
    auto chosen = controller->OnChosen().Finished();
    Ref<PageLoadingIndicator> spinner;
    if (!chosen.Done() && !choice.doneOnce) {
        spinner = &PageLoadingIndicator::Attach(controller->GetNode());
        spinner->SetVisible(true);
    }
    co_await chosen;
    choice = {.inFlight = false, .doneOnce = true};
    if (spinner) spinner->GetNode().Destroy();
}

void NavigationController::OnEvent(const foundation::GameEvent& event, Object*) {
    if (auto* shop = event.As<GoToShopEvent>())
        NavigateToPage(GamePages::SHOP, shop->targetSection);
    else if (event.As<GoToLeaderboardEvent>())
        NavigateToPage(GamePages::LEADERBOARD);
    else if (event.As<GoToGroupPageEvent>())
        NavigateToPage(GamePages::GROUP);
    else if (event.As<GoToHomeEvent>() || event.As<ReturnToHomeEvent>())
        NavigateToPage(GamePages::HOME);
    else if (auto* change = event.As<ChangePageEvent>(); change && IsPageActive(change->targetIndex))
        pageHolderRefrence->ProcessCurrentPageThenNavigateToPageOfIndex(change->targetIndex,
                                                                        !IsMatchmakingPage(change->targetIndex), {});
}

}  // namespace ui
