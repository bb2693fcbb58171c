#include "hosted/rules/game_model.h"

#include "foundation/services/event_manager.h"
#include "foundation/settings/sounds.h"
#include "hosted/commands/core/online_game_play_strategy.h"

namespace hosted {

std::vector<RoleList> RoleController::Deck() const {
    std::vector<RoleList> roles = shuffledRoleCards;
    std::ranges::sort(roles);
    return roles;
}

std::vector<RoleList> GameConfig::GetSuitableRoles(int playerCount, Scenario scenario) {
    using enum RoleList;
    std::vector<RoleList> roles;
    std::ranges::transform(match::rules::Deck(playerCount), std::back_inserter(roles), ToRoleList);
    for (RoleList& role : roles)
        if (scenario == Scenario::Simple && !Contains({Godfather, Doctor, Detective}, role))
            role = IsVavuz(role) ? NormalVavuz : NormalCitizen;
    return roles;
}

GameModel::GameModel(int count)
    : myRole(engine::Make<RoleModel>(*this)),
      commandManager(engine::Make<CommandManager>()),
      commandInvoker(engine::Make<CommandInvoker>(*commandManager)) {
    playerCount = count;
}

GameModel::~GameModel() = default;

void GameModel::OnRetire() {
    commandInvoker->Retire();
    commandManager->Retire();
    myRole->Retire();
    if (gamePlayStrategy) gamePlayStrategy->Retire();
}

void GameModel::StartGame() {
    joinedInProgress = false;  // who is there at the start needs no snapshot
    Flow().SetupGame();
}

void GameModel::InitializeGame(const std::vector<PlayerData>& playersData, const std::string& godUuid) {
    playerController.SetupPlayers(playersData);
    if (!godUuid.empty()) playerController.SetGodUUID(godUuid);
    playerCount = playerController.Shape().players;
}

GameData GameModel::GetGameData() const {
    return {*this,
            playerController,
            roleCardController,
            playerController.lastMoveModel,
            State(),
            Flow(),
            gamePlayStrategy->lastReceivedCommand};
}

void GameModel::RestoreData(const GameData& gameData) {
    // A seat that has played may be ahead of the snapshot, and must not refuse those commands when they come again.
    if (!playerController.players.empty()) commandManager->ForgetHistory();
    static_cast<GameModelData&>(*this) = gameData.gameModelData;
    playerController.RestoreData(gameData.playerControllerData);
    static_cast<CommandFlowData&>(Flow()) = gameData.flowData;
    playerController.lastMoveModel = gameData.lastMoveModelData;
    roleCardController = {gameData.partyCardData};
    SetState(gameData.gameState);
    // One that is queued behind the snapshot is newer.
    if (!commandManager->AwaitsPhaseCommand()) gamePlayStrategy->lastReceivedCommand = gameData.lastCommand;
}

void GameModel::InitializeFinalVotes(const SeatIds& inDefencePlayerIds) {
    finalVotes.clear();
    for (int defendant : inDefencePlayerIds)
        finalVotes[defendant] = {};
}

void GameModel::AddVote(IntTriple vote) {
    auto& row = initialVotes[vote.Item3];
    row.resize(std::size_t(playerCount));
    row.at(std::size_t(vote.Item2)) = vote.Item1;
}

/// A vote that comes again, as it may after a change of host, counts once.
void GameModel::AddVote(IntPair vote) {
    for (auto& [defendant, voters] : finalVotes)
        std::erase(voters, vote.Item1);
    if (vote.Item2 != kNobody) finalVotes[vote.Item2].push_back(vote.Item1);
}

void GameModel::GoToNextDay() {
    ++dayCounter;
    playerController.silencedId = kNobody;
    playerController.SetAllChallengeState(true);
    playerController.lastMoveModel.selectedLastMove = LastMove::Default;
    playerController.inDefensePlayerIds.clear();
    playerController.godRole = {};
    playerController.godVotePermissionTakenIds.clear();
    Flow().hasFirstSpoken = false;
    SetState(GameStates::DaySpeaking);
}

CommandFlow& GameModel::Flow() const { return gamePlayStrategy->GetCommandFlow(); }
GameStates GameModel::State() const { return gamePlayStrategy->commandChecker.currentGameState; }
void GameModel::SetState(GameStates state) { gamePlayStrategy->commandChecker.currentGameState = state; }

void GameModel::Raise(const foundation::GameEvent& event) {
    if (isLocalPlayer && foundation::ServiceLocator::TryFind<foundation::EventManager>())
        foundation::Raise(event, this);
}

void GameModel::PlaySound(foundation::SoundType sound, float startTime) const {
    if (isLocalPlayer) foundation::PlaySound(sound, 1, startTime);
}

engine::Own<GameModel> GameManager::GenerateMockGameModel(MatchSetup setup, int myId) {
    const auto players = std::ranges::count_if(setup.players, [](auto& player) { return player.userId < kGodSeat; });
    auto model = engine::Make<GameModel>(int(players));
    model->setup = std::move(setup);
    model->playerController.myId = myId;
    return model;
}

}  // namespace hosted
