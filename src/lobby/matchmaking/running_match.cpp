#include "lobby/matchmaking/running_match.h"

#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "engine/kernel/clock.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/retry_pause.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/join/hosted_rejoin.h"
#include "lobby/join/join_refusal.h"
#include "match/transport/contract/session.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"

using namespace foundation;
using engine::Task;
using engine::Texts;
using match::MatchData;

namespace lobby {

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

constexpr int kPopupPriority = 2000;
constexpr double kLongestConnectSeconds = 5;

using State = match::Shared::MatchState;

Task<bool> EnterMatch(MatchData match) {
    match::MatchSession::Get().clientToken = match::Guid::Parse(Data<ClientGuid>()).value_or(match::Guid());
    match::MatchSession::Get().matchId = match.matchGuid;
    SetData<RiziMatchId>(match.matchGuid.Text());
    if (!match.matchType.empty()) SetData<DesiredMatchTypeName>(match.matchType);  // another may be chosen by now
    SetData<IsRejoining>(true);
    SetData<IsServerAuthoritativeSpectator>(false);
    ServiceLocator::Find<SceneController>().RequestToChangeScene(engine::EnumName(Scenes::ServerAuthoritativeGameplay));
    co_return true;
}

/// This device knows them by their ids, and forgets one once the server has said that there is no way back.
bool KnowsHostedMatch() { return !Data<LastMatchID>().empty() || !Data<LastFriendlyMatchID>().empty(); }

constexpr auto kUnknownSince = "RunningMatchUnknownSince";

std::int64_t UnknownSince() { return engine::Preferences::Int(kUnknownSince, engine::UnixSeconds()); }

/// No match lasts that long. So a server that never answers for an old one, such as a game server that is gone, doesn't
/// keep the player from all others.
bool HasOutlastedAnyMatch() {
    constexpr int kLongestMatchSeconds = 45 * 60;
    return std::abs(engine::UnixSeconds() - UnknownSince()) > kLongestMatchSeconds;
}

void ForgetMatches() {
    SetData<LastMatchID>("");
    SetData<LastFriendlyMatchID>("");
    SetData<ClientGuid>("");
    engine::Preferences::Remove(kUnknownSince);
}

}  // namespace

Task<RunningMatch::QueryResult> RunningMatch::Find() {
    if (!query_ || query_->Done()) query_ = QueryServers();
    return *query_;
}

Task<RunningMatch::QueryResult> RunningMatch::QueryServers() {
    QueryResult result = co_await QueryMainServer();
    if (!result.match) {
        const QueryResult onGameServer = co_await QueryGameServer();
        result.match = onGameServer.match;
        result.reached &= onGameServer.reached;
    }
    if (result.match || result.reached)
        engine::Preferences::Remove(kUnknownSince);
    else
        engine::Preferences::Set(kUnknownSince, UnknownSince());
    co_return result;
}

Task<RunningMatch::QueryResult> RunningMatch::QueryMainServer() {
    net::RawReply failure;
    if (auto* search = ServiceLocator::TryFind<MatchJoinFlowHandlerService>()) {
        const auto allowed = co_await search->CheckIfCanUserCanRejoinAMatch();
        if (allowed)
            co_return QueryResult{.match = FoundMatch{Data<LastMatchID>(),
                                                      {search, [search] { return EnterRunningHostedMatch(*search); }}}};
        failure = allowed;
    }
    using Friendly = FriendlyMatchJoinFlowHandlerService;
    if (auto* friendly = ServiceLocator::TryFind<Friendly>()) {
        const auto allowed = co_await friendly->CheckIfCanUserRejoinAFriendlyMatch();
        if (allowed)
            co_return QueryResult{.match = FoundMatch{.id = Data<LastFriendlyMatchID>(),
                                                      .enter = {friendly, &Friendly::RejoinPreviousFriendlyMatch},
                                                      .hasPrize = false}};
        if (Data<LastMatchID>().empty()) failure = allowed;
    }
    if (!KnowsHostedMatch()) co_return QueryResult();  // a refused return is an answer, not a failure
    co_return QueryResult{.reached = false, .failure = failure};
}

/// The match may have begun on another device. Then this one has no id in it yet, and gets it with the answer; but that
/// isn't worth all the attempts to connect.
Task<RunningMatch::QueryResult> RunningMatch::QueryGameServer() {
    auto client = match::Guid::Parse(Data<ClientGuid>());
    if (!client || client->IsEmpty()) {
        if (!ServiceLocator::Find<match::GameServerConnectionService>().GetClient().IsConnected())
            co_return QueryResult();
        client = match::Guid::New();
    }
    try {
        co_await ServiceLocator::Find<match::GameServerSocketReconnectionService>().Reconnect();
        auto asked =
            ServiceLocator::Find<match::GameServerConnectionService>().GetClient().QueryRunningMatchesAsync(*client);
        auto result = co_await asked;
        for (auto& match : result.runningMatches) {
            if (match.matchState == State::Canceled) continue;
            if (!result.clientId.IsEmpty()) SetData<ClientGuid>(result.clientId.Text());
            co_return QueryResult{.match = FoundMatch{match.matchGuid.Text(),
                                                      {this, [match] { return EnterMatch(match); }},
                                                      match.matchState == State::Finished}};
        }
        co_return QueryResult();
    } catch (const std::exception& error) {
        LogWarning("[RunningMatch] the game server can't be asked: {}", error.what());
        co_return QueryResult{.reached = false};
    }
}

/// A tap beside it answers nothing: a match isn't let go by a slip of the thumb.
ui::DialogDto RunningMatch::RejoinDialog(const FoundMatch& match) {
    running_ = match.id;
    const std::string texts = match.isOver ? "matchmaking.result." : "matchmaking.rejoin.";
    const std::string text = match.isOver || match.hasPrize ? "text" : "text_among_friends";
    return {.Title = Texts::Get(texts + "title"),
            .Content = Texts::Get(texts + text),
            .Kind = ui::DialogKind::Question,
            .Leaves = match.isOver ? ui::DialogAnswer::Neither : ui::DialogAnswer::Cancel,
            .ConfirmButtonTitle = Texts::Get(texts + "yes"),
            .CancelButtonTitle = Texts::Get(texts + "no"),
            .ConfirmButtonAction = {this, [this] { Rejoin().Forget(); }},
            .CancelButtonAction = {this,
                                   [this] {
                                       declined_ = running_;
                                       Raise(MatchNotRejoined(), this);
                                   }},
            .MustDisableBackgroundButton = true};
}

/// The match may have ended while the player was thinking, and nobody would answer at its table.
Task<> RunningMatch::Rejoin() {
    std::optional<ui::Loading> loading(std::in_place, Texts::Get("busy.match"));
    const QueryResult result = co_await Find();
    loading.reset();
    if (result.match)
        co_await Enter(*result.match);
    else if (result.reached) {
        Raise(MatchNotRejoined(), this);
        ui::Popup_Message::Show(
            {.Title = Texts::Get("matchmaking.over.title"), .Content = Texts::Get("matchmaking.over.text")});
    } else {
        ShowSearchRefusal(result.failure);
        OfferAgain();
    }
}

Task<bool> RunningMatch::Enter(FoundMatch match) {
    const bool entered = co_await match.enter();
    if (!entered) {
        ui::Toast(Texts::Get("relay.not_rejoined"));
        OfferAgain();
    }
    co_return entered;
}

/// After a moment, for as long as the match goes on and the player is at home.
void RunningMatch::OfferAgain() {
    atHome_.End();
    OfferOnceKnown().StopWith(atHome_);
}

/// A device that comes out of a pocket has no connection, and a search would give up the match of another device.
Task<> RunningMatch::Connect() {
    const auto connected = ServiceLocator::Find<match::GameServerConnectionService>().ConnectAsync().Finished();
    co_await engine::WhenAny(connected, engine::RealSeconds(kLongestConnectSeconds));
}

Task<RunningMatch::QueryResult> RunningMatch::ConnectAndFind() {
    atHome_.End();  // once is enough
    ui::Loading loading(Texts::Get("busy.match"));
    co_await Connect();
    co_return co_await Find();
}

Task<bool> RunningMatch::Ask(QueryResult result) {
    if (!result.match || result.match->id == declined_) co_return false;
    auto& question = ui::Popup_Message::Show(RejoinDialog(*result.match));
    ui::RedirectGate::Get().CloseWhileAlive(question);
    co_await question.Answer();
    co_return true;
}

Task<bool> RunningMatch::OfferBeforeSearch() {
    const QueryResult result = co_await ConnectAndFind();
    if (!result.reached && !result.match) {
        if (HasOutlastedAnyMatch()) {
            ForgetMatches();
            co_return true;
        }
        OfferAgain();
        ShowSearchRefusal(result.failure);
        co_return false;
    }
    co_return !co_await Ask(result) || running_ == declined_;
}

Task<bool> RunningMatch::ReturnToHostedMatch() {
    if (!KnowsHostedMatch()) co_return false;
    std::optional<ui::Loading> loading(std::in_place, Texts::Get("busy.match"));
    const QueryResult result = co_await QueryMainServer();
    loading.reset();
    if (!result.match || result.match->id == declined_) co_return false;
    co_return co_await Enter(*result.match);
}

Task<> RunningMatch::OfferAtHome() {
    atHome_.End();
    const QueryResult result = co_await Find();
    analytics::FtueFunnel::OnMainMenuLoaded(result.match.has_value());
    if (result.match || result.reached)
        EnqueueOffer(result);
    else
        OfferAgain();
}

Task<> RunningMatch::OfferOnceKnown() {
    constexpr double kLongestPause = 10;
    for (foundation::RetryPause pause(kLongestPause);;) {
        co_await pause.Next();
        const QueryResult result = IsAtHome() ? co_await Find() : QueryResult();
        if (!IsAtHome()) co_return;
        if (result.match || result.reached) co_return EnqueueOffer(result);
    }
}

void RunningMatch::EnqueueOffer(const QueryResult& result) {
    if (!result.match) return;
    const engine::Callback<void(ui::Popup_Message&)> ask{
        &atHome_, [this, match = *result.match](ui::Popup_Message& popup) {
            ui::RedirectGate::Get().CloseWhileAlive(popup.Setup(RejoinDialog(match)));
        }};
    Popups().EnqueuePopup<ui::Popup_Message>(kPopupPriority, ask);
}

Task<> RunningMatch::OfferAfter(Task<> left) {
    co_await left;
    Popups().CloseAllClosablePopup();
    declined_ = {};  // this server insists
    if (!co_await Ask(co_await ConnectAndFind()))
        ui::Popup_Message::Show(
            {.Title = PopupTexts::title_AlreadyInGame, .Content = PopupTexts::message_AlreadyInGame});
}

}  // namespace lobby
