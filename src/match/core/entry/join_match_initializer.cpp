/*
 * Checks the stored ids, puts them into `MatchSession` and sends the request to join, as a player
 * or as a spectator. A player's request is sent and forgotten; a missing connection is dealt with
 * in `Send`. A spectator's request also starts a wait, shared through
 * `SpectatorJoinSnapshotState`, which ends with a start message, an error exit or the timeout.
 * Blank ids are reported to the caller by an exception.
 */
#include "match/core/entry/join_match_initializer.h"

#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/leaving.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/transport/contract/flow.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/registry/presenter_registry.h"

using namespace foundation;
using Steps = match::FlowLogger::StepsName;

namespace match {
namespace {

/// Returns the empty id when the text is invalid.
Guid ParseMatchId(const std::string& text) {
    const auto id = Guid::Parse(text);
    const char* outcome = id ? "[JoinMatchInitializer][Success] rizi match id is assigned. rizi Match Id: "
                             : "[JoinMatchInitializer][Failed] cant parse rizi match id to guid. rizi Match Id: ";
    FlowLogger::AddLogToState(Steps::RiziMatchId, outcome + text);
    return id.value_or(Guid());
}

/// The same for the client's id, which is a credential and isn't logged.
Guid ParseClientId(const std::string& text) {
    // Both outcomes are logged with a mask in place of the text. Keep it so when changing the
    // messages.
    const auto id = Guid::Parse(text);
    FlowLogger::AddLogToState(Steps::ClientId,
                              id ? "[JoinMatchInitializer][Success] client id is assigned. client Id: ***"
                                 : "[JoinMatchInitializer][Failed] cant parse client id to guid. client Id: ***");
    return id.value_or(Guid());
}

}  // namespace

void JoinMatchInitializer::Initialize() {
    const std::string &match = Data<RiziMatchId>(), &client = Data<ClientGuid>();
    const bool spectator = SpectatorReadOnlyGuard::IsSpectatorSession();
    // A spectator may come without a client id, so only a player's blank one counts as missing.
    const bool noMatch = engine::IsBlank(match), noClient = !spectator && engine::IsBlank(client);
    if (noMatch)
        FlowLogger::AddLogToState(
            Steps::RiziMatchId,
            "[JoinMatchInitializer][Failed] rizi match id is null or whitespace. rizi Match Id: " + match);
    if (noClient)
        FlowLogger::AddLogToState(
            Steps::ClientId, "[JoinMatchInitializer][Failed] client id is null or whitespace. client Id: " + client);
    // Thrown for either id, after both checks have logged, so that the log tells which one was
    // blank. The scene's start catches it and closes the scene.
    if (noMatch || noClient) throw std::runtime_error("[JoinMatchInitializer] Rizi Match Id cannot be empty.");

    const Guid matchId = ParseMatchId(match);
    const Guid clientId = ParseClientId(client);
    // The two ids are written as a pair: if only the token is empty, the match's id is replaced
    // too. A session that has both is left as it is.
    if (MatchSession::Get().matchId.IsEmpty() || MatchSession::Get().clientToken.IsEmpty()) {
        MatchSession::Get().matchId = matchId;
        MatchSession::Get().clientToken = clientId;
    }
    // Each player's join carries a newly made `VoiceChatId`, so joining again doesn't repeat the
    // earlier one.
    if (spectator)
        SendSpectatorJoinRequest(matchId, clientId);
    else
        Send(JoinToRoomRequest{.matchId = matchId, .jointClient = clientId, .VoiceChatId = Guid::New().Text()});
}

void JoinMatchInitializer::Send(const Message& join) {
    // Only the missing connection is handled here. Other exceptions pass through `Initialize` to
    // the scene's start.
    try {
        server_->Send(join);
    } catch (const GameServerNotConnected&) {
        if (InMatchReconnect::IsInProgress()) return;  // it reloads the scene or goes home
        if (StayAtResult()) return;
        LogWarning(
            "[JoinMatchInitializer] game server socket is not connected and can not send message to server, so we change scene to meta");
        MetaNavigator::NavigateToMetaWithoutLink();
    }
}

void JoinMatchInitializer::SendSpectatorJoinRequest(Guid matchId, Guid clientId) {
    const int timeout = Data<IsServerAuthoritativeSpectatorJoinTimeoutSeconds>();
    // Must come before `SendJoin`. If that fails at once, its error exit resets the wait, and
    // `WaitForSpectatorStartGame` then ends without a second error. Marked afterwards, the wait
    // would run on to its timeout.
    SpectatorJoinSnapshotState::MarkJoinRequestSent(timeout);
    FlowLogger::AddLogToState(Steps::JoinRiziMatch,
                              fmt::format("[Success] sending spectator join request. matchId: {}, timeoutSeconds: {}",
                                          matchId.Text(), timeout));
    // Listens before the request goes out, so that a quick answer isn't missed. Either kind of
    // start message counts as the snapshot.
    PresenterRegistry::Arrived().Add(this, [](const Message& message) {
        if (message.Body<StartGameSuccessResponseModel>() ||
            message.Body<GameMasterModeStartGameSuccessResponseModel>())
            SpectatorJoinSnapshotState::MarkSnapshotReceived();
    });
    SpectatorConnectionSender::SendJoin(matchId, clientId);
    WaitForSpectatorStartGame().Forget();
}

engine::Task<> JoinMatchInitializer::WaitForSpectatorStartGame() {
    while (SpectatorJoinSnapshotState::Get().IsWaitingForSnapshot && !SpectatorJoinSnapshotState::HasTimedOut())
        co_await engine::NextFrame();
    // No longer waiting means that the snapshot came or that something else, such as the error
    // exit, reset the wait. Only a wait still open here has timed out.
    if (!SpectatorJoinSnapshotState::Get().IsWaitingForSnapshot) co_return;
    FlowLogger::AddLogToState(Steps::JoinRiziMatch,
                              "[Failed] spectator start game response timed out; navigating to meta");
    SpectatorErrorExit::ShowAndExit(SpectatorErrorExit::kTimeout);
}

}  // namespace match
