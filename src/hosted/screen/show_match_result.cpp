#include "hosted/screen/show_match_result.h"

#include "account/auth/user_account_manager.h"
#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/retry_pause.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/popups/popup_match_result.h"
#include "hosted/relay/nakama_manager.h"
#include "hosted/rules/game_model.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "seasons/pass/loading/season_pass_requests.h"
#include "seasons/pass/model/season_pass_model.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

namespace hosted {

using engine::Task;
using foundation::Data;
using foundation::ServiceLocator;

namespace {

Task<bool> ReloadHoldings(MainGamePresenterManager& manager) {
    const engine::Completion<bool> wallet;
    ServiceLocator::Find<inventory::WalletDataGetterRequestService>().SendInventoryDataGetterRequest(
        {&manager, [wallet] { wallet.Set(true); }}, {&manager, [wallet] { wallet.Set(false); }});
    auto profileLoad = ServiceLocator::Find<account::UserAccountManager>().GetThisUserProfile();
    auto walletLoad = wallet.Result();
    const bool hasProfile = co_await profileLoad;
    const bool hasWallet = co_await walletLoad;
    co_return hasProfile&& hasWallet;
}

/// The server pays once it has the host's report, which may still be on its way.
Task<bool> WaitUntilPaid(MainGamePresenterManager& manager, Holdings before) {
    constexpr double kPatienceSeconds = 8, kLongestPause = 2;
    foundation::RetryPause pause(kLongestPause);
    for (const auto patience = engine::RealSeconds(kPatienceSeconds); !patience.Done(); co_await pause.Next())
        if (co_await ReloadHoldings(manager) && Holdings::Now() != before) co_return true;
    co_return false;
}

/// The season's model keeps its old score until the match is left.
Task<int> LoadEarnedSeasonTokens() {
    if (!seasons::IsAnySeasonPassActive()) co_return 0;
    const auto season = seasons::CurrentSeason();
    seasons::SeasonPassPlayerStatusDataGetterRequest request(season->id);
    request.SetHandleError(false);
    const auto status = (co_await request.Send()).data;
    co_return status ? status->Score - season->seasonPassScoreAmount : 0;
}

std::vector<match::ResultPlayer> ResultPlayersOf(const PlayerController& players) {
    std::vector<match::ResultPlayer> rows;
    for (auto& player : players.players) {
        const PlayerData& data = player.playerData;
        const RoleList role = players.GetRole(data.userId);
        if (!players.Shape().Player(data.userId) || ToRoleType(role) == match::RoleType::None) continue;
        rows.push_back({.name = data.playerName,
                        .avatarId = data.avatarId,
                        .roleName = PresenterUtility::TranslateRoleToPersian(role),
                        .role = ToRoleType(role),
                        .lives = players.IsAlive(data.userId),
                        .own = data.userId == players.myId});
    }
    return rows;
}

HostChatRoad ChatRoadOf(OnlineGamePlayStrategy& strategy) {
    auto send = [&strategy](MessageOpcodes kind, const ChatMessage& message) {
        strategy.SendGroupMessageToSever(kind, engine::ToJson(message));
    };
    return {{&strategy, send}, {&strategy, &OnlineGamePlayStrategy::SendChatHistoryRequest}};
}

}  // namespace

Holdings Holdings::Now() {
    auto amountOf = [](const char* name) {
        const auto* wallet = ServiceLocator::TryFind<inventory::InventoryWalletContainer>();
        const auto currency = wallet ? wallet->RetrieveCurrencyWithReadAccess(name) : nullptr;
        return currency ? currency->amount : 0;
    };
    return {Data<foundation::CupCount>(), amountOf("coin"), amountOf("star")};
}

Task<> ShowMatchResult(MainGamePresenterManager& manager) {
    if (ServiceLocator::Find<ui::LoadingOverlay>().IsLoadingOverlayBeingShown()) co_return;
    GameModel& model = manager.Model();
    const auto& players = model.playerController;
    if (!players.Shape().Seat(players.myId)) co_return manager.LeaveMatch();

    const auto* relay = ServiceLocator::TryFind<NakamaManager>();
    const bool isDecided = model.IsVavuzWon >= 0;
    MatchResult result{
        .isWin = isDecided && manager.amIWon,
        .isCancelled = !isDecided,
        .showRewards = relay && !relay->IsFriendly() && isDecided,
        .avatarId = Data<foundation::AvatarID>(),
        .me = {players.myId, PresenterUtility::TranslateRoleToPersian(players.GetMyRole()), players.GetMyRole()},
        .gameFinishTime = manager.gameFinishTime,
        .chatRoad = relay ? HostChatRoad() : ChatRoadOf(*model.gamePlayStrategy)};
    if (result.showRewards) {
        const ui::Loading loading("");
        const Holdings before = manager.holdingsAtEnd;
        result.showRewards = co_await WaitUntilPaid(manager, before);
        if (result.showRewards) result.seasonPassRewardCount = co_await LoadEarnedSeasonTokens();
        if (!result.showRewards) ui::Toast(engine::Texts::Get("hosted_popups.result.rewards_unknown"));
        const Holdings after = Holdings::Now();
        result.trophyCount = after.cups - before.cups;
        result.coinCount = after.coins - before.coins;
        result.starCount = after.stars - before.stars;
    }
    auto* popup = foundation::Popups().OpenPopup<Popup_MatchResult>();
    if (!popup) co_return manager.LeaveMatch();
    popup->Setup(result);
    const auto winner = model.IsVavuzWon == 1 ? match::WinnerSide::Vavuz : match::WinnerSide::Citizen;
    popup->ShowTeams(isDecided ? std::optional(winner) : std::nullopt, ResultPlayersOf(players));
}

}  // namespace hosted
