#pragma once
#include "hosted/commands/core/command.h"
#include "hosted/rules/game_logic_controller.h"
#include "hosted/rules/player_controller.h"
#include "hosted/rules/role_model.h"

namespace foundation {
struct GameEvent;
enum class SoundType;
}  // namespace foundation

namespace hosted {

class CommandFlow;
class OnlineGamePlayStrategy;

/// Who sits down. Every client needs it, since any may be the host at the start.
struct MatchSetup {
    std::vector<PlayerData> players;  // 4 to 10 from seat 0 on, and the game master on kGodSeat
    std::vector<UserSmallData> users;
    std::vector<PlayerData> spectators;  // those who watch already
    std::string roomId;                  // of the voice room
    std::string godUuid;                 // empty without a game master
    // As the owner of a friends' room has chosen them. Others get them with the set-up.
    Scenario scenario = Scenario::Classic;
    SpeakingTimes speakingTimes;
};

struct RoleController : RoleCardControllerData {
    /// The match's roles, in an order that tells nobody's seat.
    std::vector<RoleList> Deck() const;
};
struct GameConfig {
    /// The deck for that many players.
    static std::vector<RoleList> GetSuitableRoles(int playerCount, Scenario scenario = Scenario::Classic);
};

/// One seat's copy of the match.
class GameModel final : public engine::Object, public GameModelData {
public:
    explicit GameModel(int count);
    ~GameModel() override;

    /// As the host: broadcasts the set-up, and the match goes on by itself.
    void StartGame();
    void InitializeGame(const std::vector<PlayerData>& playersData, const std::string& godUuid);
    GameData GetGameData() const;
    void RestoreData(const GameData& gameData);

    void InitializeFinalVotes(const SeatIds& inDefencePlayerIds);
    void AddVote(IntTriple valueVoterCandidate);
    void AddVote(IntPair voterTarget);
    void GoToNextDay();
    void SetGameFinish() { finishedAsHost.Raise(matchStatsData); }

    /// A command of this seat's own, with its next number and today's day.
    template <class Data> engine::Own<Command<Data>> Build(Data data) {
        return engine::Make<Command<Data>>(commandManager->GetCommandNumber(), dayCounter, *this, std::move(data));
    }

    CommandFlow& Flow() const;
    GameStates State() const;
    void SetState(GameStates state);
    /// The ports' screen, or one that shows nothing.
    IScreenPort& Screen() { return ports.screen ? *ports.screen : noScreen_; }
    // These do nothing for a bot's seat.
    void Raise(const foundation::GameEvent& event);
    void PlaySound(foundation::SoundType sound, float startTime = 0) const;

    MatchSetup setup;
    SeatPorts ports;
    bool isLocalPlayer = true;  // the seat of this device's player, with its voice, sounds and events
    PlayerController playerController;
    RoleController roleCardController;
    GameLogicController gameLogicController{*this};
    const engine::Own<RoleModel> myRole;
    const engine::Own<CommandManager> commandManager;
    const engine::Own<CommandInvoker> commandInvoker;
    engine::Own<OnlineGamePlayStrategy> gamePlayStrategy;
    MatchStatsData matchStatsData;
    std::string clientMessage;  // the last that the host ran
    int IsVavuzWon = -1;        // 1 the vavuz, 0 the city
    bool hasUnHandledChangeHost = false;
    bool isEndQueued = false;       // the table is only restored to show how the match has ended
    bool joinedInProgress = false;  // no start yet: the state may come with a snapshot, and nobody sets it up

    engine::Event<const MatchStatsData&> finishedAsHost;
    engine::Event<> exitRequested;  // the player or spectator wants to leave the match

private:
    void OnRetire() override;
    IScreenPort noScreen_;
};

struct GameManager {
    /// The model of one seat, before the match is set up.
    static engine::Own<GameModel> GenerateMockGameModel(MatchSetup setup, int myId);
};

}  // namespace hosted
