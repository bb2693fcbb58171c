/*
 * Registers three services that let a player watch matches: the price of tagging a match, whether
 * a match type can be watched, and the route from the home page into a match. The first two look
 * the match type up by name and fall back to an empty cost or false when it is unknown. The route
 * serves both direct calls and deep links, and takes either the hosted or the other way in,
 * depending on what the permission check left behind.
 */
#include "lobby/spectating/install_spectating.h"

#include "engine/kernel/strings.h"
#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "lobby/join/hosted_rejoin.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "match/live/vip/reduv_od_vip_ports.h"
#include "matchside/tv/reduv_od_ports.h"
#include "ui/links/deep_link_manager.h"
#include "ui/toasts/toasts.h"

using namespace foundation;
using engine::Task;

namespace lobby {
namespace {

const MatchTypeListItemDto* FindMatchType(const std::string& name) {
    return ServiceLocator::Find<MatchTypeDataProviderService>().GetByName(name);
}

// The wallet's own name wins, in lower case. An id that is absent there or has an empty name uses
// the table below, so 3 still gives "gem", and an id in neither gives an empty text.
std::string CurrencyNameOf(int id) {
    for (auto& currency : ServiceLocator::Find<inventory::WalletCurrencyRetrieverService>().RetrieveAllCurrencies())
        if (currency->id == id && !currency->name.empty()) return engine::Lower(currency->name);
    static const std::map<int, std::string> fallback{
        {1, "coin"}, {3, "gem"}, {55, "star"}, {169, "seasonpasscurrency"}};
    return fallback.contains(id) ? fallback.at(id) : "";
}

struct ReduvOdVipCostProviderImpl final : engine::Object, match::ReduvOdVipCostProvider {
    match::ReduvOdVipCost GetTagAsSpecialCost(const std::string& matchType) override {
        auto* type = FindMatchType(matchType);
        if (!type) return {};
        return {int(type->TagAsSpecialCost.Amount), CurrencyNameOf(type->TagAsSpecialCost.Currency)};
    }
};

struct ReduvOdVipFeatureFlagImpl final : engine::Object, match::ReduvOdVipFeatureFlag {
    bool IsEnabled(const std::string& matchType) override {
        auto* type = FindMatchType(matchType);
        return type && type->TvAvailable;
    }
};

/// Also follows "spectate_match" links.
class HomeSpectatorRouteImpl final : public engine::Object, public matchside::HomeSpectatorRoute {
public:
    HomeSpectatorRouteImpl() {
        ui::DeepLinkManager::Get().Serve(ui::DeepLinkType::JoinSpectator,
                                         {this, [this](const ui::DeepLink&) { FollowStoredLink().Forget(); }});
    }

    Task<bool> JoinAsSpectator(std::string matchId) override {
        SetData<LastSpectatingID>(matchId);
        // Keeps what precedes the first dot: "ab12.5" gives "ab12". Without a dot, find returns
        // npos and the whole id is kept.
        const std::string matchGuid = matchId.substr(0, matchId.find('.'));
        auto check =
            ServiceLocator::Find<MatchJoinFlowHandlerService>().CheckIfCanUserCanJoinAMatchAsASpectator(matchGuid);
        if (!co_await check) co_return false;
        // Only a hosted match's permission names a relay.
        if (MatchJoinFlowHandlerService::CheckingTrueTheHostAndPortBeforeJoinOfSpectatorToTheMatch()) {
            SetData<LastMatchID>(matchId);
            co_return co_await EnterRunningHostedMatch(ServiceLocator::Find<MatchJoinFlowHandlerService>());
        }
        // An empty rejection means that the player got in, hence the negation below.
        const matchside::Rejection rejection =
            co_await ServiceLocator::Find<matchside::ReduvOdSpectatorJoiner>().Join(matchGuid);
        co_return !rejection;
    }

private:
    Task<> FollowStoredLink() {
        // Copied and cleared before the wait, so that the same link isn't followed twice.
        const std::string matchId = Data<OpenedUsingSpectatorDeepLink>();
        SetData<OpenedUsingSpectatorDeepLink>("");
        if (!co_await JoinAsSpectator(matchId)) ui::Toast(ui::ToastKey::SpectatorModeUnavailable);
    }
};

}  // namespace

void InstallSpectating() {
    AddServices<ReduvOdVipCostProviderImpl, ReduvOdVipFeatureFlagImpl, HomeSpectatorRouteImpl>();
}

}  // namespace lobby
