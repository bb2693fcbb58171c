#include "lobby/matchmaking/running_match.h"

#include "engine/device/texts.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace foundation;
using engine::Task;
using engine::Texts;
using match::MatchData;

namespace lobby {

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

constexpr int kPopupPriority = 2000;
constexpr double kLongestConnectSeconds = 5;

bool IsRunning(const MatchData& match) {
    using State = match::Shared::MatchState;
    return match.matchState != State::Canceled && match.matchState != State::Finished;
}

void EnterMatch(const MatchData& match) {
    match::MatchSession::Get().clientToken = match::Guid::Parse(Data<ClientGuid>()).value_or(match::Guid());
    match::MatchSession::Get().matchId = match.matchGuid;
    SetData<RiziMatchId>(match.matchGuid.Text());
    if (!match.matchType.empty()) SetData<DesiredMatchTypeName>(match.matchType);  // another may be chosen by now
    SetData<IsRejoining>(true);
    SetData<IsServerAuthoritativeSpectator>(false);
    ServiceLocator::Find<SceneController>().RequestToChangeScene(engine::EnumName(Scenes::ServerAuthoritativeGameplay));
}

}  // namespace

Task<RunningMatch::QueryResult> RunningMatch::Find() {
    if (!query_ || query_->Done()) query_ = QueryGameServer();
    return *query_;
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
            if (!IsRunning(match)) continue;
            if (!result.clientId.IsEmpty()) SetData<ClientGuid>(result.clientId.Text());
            co_return QueryResult{.match = match};
        }
        co_return QueryResult();
    } catch (const std::exception& error) {
        LogWarning("[RunningMatch] the game server can't be asked: {}", error.what());
        co_return QueryResult{.reached = false};
    }
}

ui::DialogDto RunningMatch::RejoinDialog() {
    return {.Title = Texts::Get("matchmaking.rejoin.title"),
            .Content = Texts::Get("matchmaking.rejoin.text"),
            .Kind = ui::DialogKind::Question,
            .Leaves = ui::DialogAnswer::Cancel,
            .ConfirmButtonTitle = Texts::Get("matchmaking.rejoin.yes"),
            .CancelButtonTitle = Texts::Get("matchmaking.rejoin.no"),
            .ConfirmButtonAction = {this, [this] { Rejoin().Forget(); }},
            .CancelButtonAction = {this, [this] { declined_ = running_; }}};
}

/// The match may have ended while the player was thinking, and nobody would answer at its table.
Task<> RunningMatch::Rejoin() {
    ui::Loading loading(Texts::Get("busy.match"));
    const QueryResult result = co_await Find();
    if (result.match)
        EnterMatch(*result.match);
    else if (result.reached)
        ui::Popup_Message::Show(
            {.Title = Texts::Get("matchmaking.over.title"), .Content = Texts::Get("matchmaking.over.text")});
    else
        ui::Popup_Message::Show({.Title = PopupTexts::title_internetIsntConnected,
                                 .Content = PopupTexts::message_internetIsntConnected,
                                 .Kind = ui::DialogKind::Connection});
}

/// A device that comes out of a pocket has no connection, and a search would give up the match of another device.
Task<> RunningMatch::Connect() {
    const auto connected = ServiceLocator::Find<match::GameServerConnectionService>().ConnectAsync().Finished();
    co_await engine::WhenAny(connected, engine::RealSeconds(kLongestConnectSeconds));
}

Task<bool> RunningMatch::Ask() {
    queuedOffer_.End();  // once is enough
    QueryResult result;
    {
        ui::Loading loading(Texts::Get("busy.match"));
        co_await Connect();
        result = co_await Find();
    }
    if (!result.match || result.match->matchGuid == declined_) co_return false;
    running_ = result.match->matchGuid;
    auto& question = ui::Popup_Message::Show(RejoinDialog());
    ui::RedirectGate::Get().CloseWhileAlive(question);
    co_await question.Answer();
    co_return true;
}

Task<bool> RunningMatch::OfferBeforeSearch() { co_return !co_await Ask() || running_ == declined_; }

Task<> RunningMatch::OfferAtHome() {
    queuedOffer_.End();
    const engine::Callback<void(ui::Popup_Message&)> ask{
        &queuedOffer_,
        [this](ui::Popup_Message& popup) { ui::RedirectGate::Get().CloseWhileAlive(popup.Setup(RejoinDialog())); }};
    const QueryResult result = co_await Find();
    analytics::FtueFunnel::OnMainMenuLoaded(result.match.has_value());
    if (!result.match) co_return;
    running_ = result.match->matchGuid;
    Popups().EnqueuePopup<ui::Popup_Message>(kPopupPriority, ask);
}

Task<> RunningMatch::OfferAfter(Task<> left) {
    co_await left;
    Popups().CloseAllClosablePopup();
    declined_ = {};  // this server insists
    if (!co_await Ask())
        ui::Popup_Message::Show(
            {.Title = PopupTexts::title_AlreadyInGame, .Content = PopupTexts::message_AlreadyInGame});
}

}  // namespace lobby
