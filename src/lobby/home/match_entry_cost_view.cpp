/*
 * Polls the price of the next match and shows it for as long as the view runs. OnStart launches
 * the loop without waiting for it.
 */
#include "lobby/home/match_entry_cost_view.h"

#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::ServiceLocator;

namespace lobby {

const TypeOf<MatchEntryCostView> MatchEntryCostView::type{
    "Features.MainPage.MatchEntryCostView",
    {Field("content", &MatchEntryCostView::content), Field("costText", &MatchEntryCostView::costText)}};

namespace {

constexpr double kRefreshSeconds = 0.5;  // prices arrive late, and discounts end by the clock

// Gives 0 while either service is not registered yet, which the view treats like a free match and
// hides.
int CostOfNextMatch() {
    auto* types = ServiceLocator::TryFind<MatchTypeDataProviderService>();
    auto* servers = ServiceLocator::TryFind<GameServerConfigContainerService>();
    return types && servers ? types->GetEntryCost(servers->NormalMatchType()) : 0;
}

}  // namespace

void MatchEntryCostView::OnStart() { KeepCurrent().Forget(); }

Task<> MatchEntryCostView::KeepCurrent() {
    // The wait stands in the loop's step, so the first pass runs at once and only later ones come
    // half a second apart.
    for (;; co_await RealSeconds(kRefreshSeconds)) {
        const int cost = CostOfNextMatch();
        // A cost of 0 hides the content and 50 shows it; the text is set in both cases.
        content->SetActive(cost > 0);
        costText->SetKey("home.entry_cost", {ui::NumberText(cost)});
    }
}

}  // namespace lobby
