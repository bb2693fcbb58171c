#include "match/core/entry/join_match_initializer.h"

#include "foundation/data/data_manager.h"
#include "match/core/entry/leaving.h"
#include "match/core/entry/spectator_session.h"
#include "match/transport/contract/spectators.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/registry/presenter_registry.h"

using namespace foundation;
using Steps = match::FlowLogger::StepsName;

namespace match {
namespace {

bool IsBlank(const std::string& text) { return text.find_first_not_of(" \t\r\n") == text.npos; }

/// All zero when the text is no id. A client's id is a credential, and not written down.
Guid Parsed(const std::string& text, const char* step, const std::string& what, bool secret) {
    auto id = Guid::Parse(text);
    const std::string outcome = id ? "[Success] " + what + " is assigned." : "[Failed] cant parse " + what + " to guid.";
    FlowLogger::AddLogToState(step, "[JoinMatchInitializer]" + outcome + (secret ? "" : " " + what + ": " + text));
    return id.value_or(Guid());
}

}  // namespace

void JoinMatchInitializer::Initialize() {
    const std::string &match = Data<RiziMatchId>(), &client = Data<ClientGuid>();
    const bool spectator = SpectatorReadOnlyGuard::IsSpectatorSession();
    if (IsBlank(match) || (!spectator && IsBlank(client))) {
        const bool which = IsBlank(match);
        FlowLogger::AddLogToState(which ? Steps::RiziMatchId : Steps::ClientId,
            std::string("[JoinMatchInitializer][Failed] ") + (which ? "rizi match" : "client") + " id is null or whitespace.");
        throw std::runtime_error("[JoinMatchInitializer] Rizi Match Id cannot be empty.");
    }
    const Guid matchId = Parsed(match, Steps::RiziMatchId, "rizi match id", false);
    const Guid clientId = Parsed(client, Steps::ClientId, "client id", true);
    if (LiteNetLibClient::matchId.IsEmpty() || LiteNetLibClient::clientToken.IsEmpty()) {
        LiteNetLibClient::matchId = matchId;
        LiteNetLibClient::clientToken = clientId;
    }
    if (spectator) JoinAsSpectator(matchId, clientId);
    else Send(JoinToRoomRequest{.matchId = matchId, .jointClient = clientId, .VoiceChatId = Guid::New().Text()});
}

void JoinMatchInitializer::Send(const Message& join) {
    try {
        server_->Send(join);
    } catch (const GameServerNotConnected&) {
        LogWarning("[JoinMatchInitializer] game server socket is not connected, so we change scene to meta");
        MetaNavigator::NavigateToMeta();
    }
}

void JoinMatchInitializer::JoinAsSpectator(Guid matchId, Guid clientId) {
    const int timeout = Data<IsServerAuthoritativeSpectatorJoinTimeoutSeconds>();
    SpectatorJoinSnapshotState::MarkJoinRequestSent(timeout);
    FlowLogger::AddLogToState(Steps::JoinRiziMatch,
        "[Success] sending spectator join request. matchId: " + matchId.Text() + ", timeoutSeconds: " + std::to_string(timeout));
    PresenterRegistry::Arrived().Add(this, [](const Message& message) {
        if (message.Body<SpectatorStartGameResponse>() || message.Body<CannotJoinAsSpectatorResponse>())
            SpectatorJoinSnapshotState::MarkSnapshotReceived();
    });
    Send(JoinSpectatorToRoomRequest{.matchId = matchId, .spectatorClient = clientId});
    WaitForSpectatorStartGame().Forget();
}

engine::Task<> JoinMatchInitializer::WaitForSpectatorStartGame() {
    while (SpectatorJoinSnapshotState::IsWaitingForSnapshot && !SpectatorJoinSnapshotState::HasTimedOut()) co_await engine::NextFrame();
    if (!SpectatorJoinSnapshotState::IsWaitingForSnapshot) co_return;
    FlowLogger::AddLogToState(Steps::JoinRiziMatch, "[Failed] spectator start game response timed out; navigating to meta");
    SpectatorErrorExit::ShowAndExit();
}

}  // namespace match
