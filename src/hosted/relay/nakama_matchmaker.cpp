#include "hosted/relay/nakama_matchmaker.h"

#include "foundation/data/data_manager.h"
#include "foundation/settings/static_data_container.h"
#include "foundation/util/log.h"
#include "hosted/relay/nakama_manager.h"

namespace hosted {

using engine::Json;
using engine::Task;
using JoinResult = NakamaMatchmaker::JoinResult;

Task<> NakamaMatchmaker::RequestToFindAMatch(MatchSettings matchSettings, int thisMatchType) {
    matchmakingStatus = Status::Started;
    lobbySize_ = matchSettings.maxLobbySize;
    matchSettings.minVersion += foundation::StaticDataContainer::NakamaMatchmakingSeed();
    matchSettings.queryString += " +properties.minVersion:" + std::to_string(matchSettings.minVersion);
    Json ticket = engine::ToJson(matchSettings);
    ticket.Set("matchType", thisMatchType);
    const RelayReply reply = co_await relay_.Call("ticket", ticket);
    if (reply) co_return;
    foundation::LogWarning("[NakamaMatchmaker]: the ticket was refused: {}", reply.error);
    matchmakingStatus = Status::Idle;
    relay_.matchStartFailedCallback(kRelayRefused);
}

Task<JoinResult> NakamaMatchmaker::CreateMatch(Json matchData) {
    const RelayReply reply = co_await relay_.Call("create_room", matchData);
    if (!reply) co_return JoinResult{reply.error};
    co_return co_await JoinMatchOfID(reply.result.Get("match_id", ""));
}

Task<JoinResult> NakamaMatchmaker::JoinMatchOfID(std::string id, Joining joining) {
    const RelayReply reply = co_await relay_.Call("join", {{"id", id}, {"resumes", joining == Joining::Resume}});
    if (reply) {
        matchId_ = reply.result.Get("id", id);
        co_return JoinResult();
    }
    foundation::LogWarning("[NakamaMatchmaker]: can't join: {}", reply.error);
    const auto says = [&](const char* text) { return reply.error.find(text) != std::string::npos; };
    co_return JoinResult{reply.error, says(relay::kMatchNotFound) || says(relay::kJoinRejected)};
}

Task<JoinResult> NakamaMatchmaker::JoinPersistently(std::string id) {
    JoinResult joined = co_await JoinMatchOfID(id);
    while (!joined && relay_.connectionStatus != NakamaConnectionStatus::Connected) {
        co_await relay_.HandleNakamaActivityPrequesites(/*isFriendlyMatch=*/false);
        joined = co_await JoinMatchOfID(id);
    }
    co_return joined;
}

Task<JoinResult> NakamaMatchmaker::RejoinPreviousMatch() {
    return JoinMatchOfID(matchId_.empty() ? foundation::Data<foundation::LastMatchID>() : matchId_);
}

Task<> NakamaMatchmaker::HandleMatched(std::string id) {
    if (matchmakingStatus != Status::Started) co_return;
    if (co_await JoinFoundMatch(id)) onMatchMade_();
}

Task<bool> NakamaMatchmaker::JoinFoundMatch(std::string id) {
    matchmakingStatus = Status::Done;
    const JoinResult joined = co_await JoinPersistently(id);
    if (!joined) {
        matchmakingStatus = Status::Idle;
        relay_.matchStartFailedCallback(kRelayRefused);
    }
    co_return bool(joined);
}

void NakamaMatchmaker::HandleMatchedWithId(const std::string& id) {
    matchId_ = id;
    matchmakingStatus = Status::Done;
    std::exchange(onMatchMadeWithId_, {})();
}

void NakamaMatchmaker::ForgetMatch(const std::string& id) {
    if (matchId_ == id) matchId_.clear();
}

std::string NakamaMatchmaker::GetMatchID() const {
    return matchId_.empty() ? foundation::Data<foundation::LastFriendlyRoomName>() : matchId_;
}

std::string NakamaMatchmaker::GetCleanedMatchID() const { return relay::WithoutNode(matchId_); }

bool NakamaMatchmaker::IsTheLobbyFull() const {
    return lobbySize_ > 0 && relay_.presence->GetPlayersInLobbyCount() >= lobbySize_;
}

}  // namespace hosted
