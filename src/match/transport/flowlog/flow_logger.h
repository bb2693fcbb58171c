#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "foundation/util/date_time.h"

namespace match {

/// Records the steps from a join request to the match's start, and posts them to the configured endpoint. The start-up
/// installs it once the configuration is known; when it is off or missing, all calls do nothing.
///
///     FlowLogger::AddLogToState(FlowLogger::StepsName::JoinRequest, "[Success] ...");
class FlowLogger final : public engine::Object, public foundation::Service {
public:
    enum class State {
        Initializer,
        BeforeRequestJoinMatch,
        RequestJoinMatch,
        MatchMaking,
        MatchMade,
        GamePlay,
        Finished,
        Done
    };
    struct StepsName {
        static constexpr const char *leaveMatchmaking = "[LeaveMatchmaking]", *NetworkReceive = "[NetworkReceive]",
                                    *GamePlay = "[GamePlay]", *JoinRiziMatch = "[JoinRiziMatch]",
                                    *VoiceChatFeature = "[VoiceChatFeature]", *ChangeScene = "[ChangeScene]",
                                    *MatchMadeBroadcastEvent = "[MatchMadeBroadcastEvent]",
                                    *MatchMadeEvent = "[MatchMadeEvent]", *UserLeftLobbyEvent = "[UserLeftLobbyEvent]",
                                    *UserJoinedLobbyEvent = "[UserJoinedLobbyEvent]",
                                    *MatchMakerSocketJoinedMatchEvent = "[MatchMakerSocketJoinedMatchEvent]",
                                    *MatchMakerRequestConnectToSocket = "[MatchMakerRequestConnectToSocket]",
                                    *MatchMakerSocketConnectedEvent = "[MatchMakerSocketConnectedEvent]",
                                    *JoinRequest = "[JoinRequest]",
                                    *MatchMakerSocketConnection = "[MatchMakerSocketConnection]",
                                    *MatchMakerSocketErrorEvent = "[MatchMakerError]",
                                    *MatchMakerSocketDisconnectEvent = "[MatchMakerDisconnect]",
                                    *GameServerError = "[GameServerError]",
                                    *GameServerDisconnect = "[GameServerDisconnect]",
                                    *MatchMakingTimeout = "[MatchMakingTimeout]",
                                    *ApplicationPause = "[ApplicationPause]", *Initializer = "[FeatureInitializer]",
                                    *RiziMatchId = "[RiziMatchId]", *ClientId = "[ClientId]",
                                    *GameServerSocketConnection = "[GameServerSocketConnection]";
    };

    FlowLogger();

    static void SetMatchTicket(const std::string& ticket);  // an empty one changes nothing
    static void ChangeState(State state);
    static void AddLogToState(const std::string& step, const std::string& data);
    /// Whether an entry would be kept, for those that cost something to write.
    static bool IsRecording();
    static void ClearLogs();
    /// Posts what there is, if a way into a match was begun, and takes no entries until the next one begins.
    static void SendAndClearLogs();

    /// Sets the callbacks that report whether the two servers are connected.
    static void SetGameServerSocketConnection(engine::Callback<bool()> connected);
    static void SetMatchMakerSocketConnection(engine::Callback<bool()> connected);

private:
    struct Record {
        foundation::DateTime created, left;
        std::vector<std::pair<std::string, std::string>> steps;
    };
    static FlowLogger* Active();
    void Enter(State state);
    void Clear() {
        for (auto& [state, record] : records_)
            record.steps.clear();
    }
    engine::Json Document() const;
    engine::Task<> Post(std::string endpoint, std::string document);

    std::map<State, Record> records_;  // none when it was off at its making
    State state_ = State::Initializer;
    std::string ticket_ = "Unknown";
};

}  // namespace match
