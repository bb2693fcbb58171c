#include "hosted/screen/seats/player_info_presenter_controller.h"

#include "hosted/commands/rooms/room_commands.h"
#include "matchside/items/match_item_consumer.h"

using namespace engine;

namespace hosted {
namespace {

PlayerTransformSide AnchorAt(match::PlayerPositionConfig& place) {
    using enum match::PlayerRelativePositionToBoard;
    using Board = BoardRelatedPosition;
    Node* node = &place.GetNode();
    switch (place.playerRelativePositionToBoard) {
    case North: return {node, Side::Up, Board::UpCenter};
    case South: return {node, Side::Down, Board::DownCenter};
    case NorthEast: return {node, Side::Right, Board::UpperRight};
    case NorthWest: return {node, Side::Left, Board::UpperLeft};
    case East:
    case SouthEast: return {node, Side::Right, Board::LowerRight};
    default: return {node, Side::Left, Board::LowerLeft};
    }
}

}  // namespace

const TypeOf<PlayerInfoPresenterController> PlayerInfoPresenterController::type{
    "Features.Hosted.PlayerInfoPresenterController",
    {Base<BasePresenter>(), Field("playerTransforms", &PlayerInfoPresenterController::playerTransforms)}};

// Seating

std::vector<int> PlayerInfoPresenterController::LocatePlayers(int count) {
    static const std::map<int, std::vector<int>> spread{{2, {0, 5}},
                                                        {3, {0, 2, 5}},
                                                        {4, {0, 3, 5, 8}},
                                                        {5, {0, 2, 4, 6, 8}},
                                                        {6, {0, 2, 3, 5, 7, 8}},
                                                        {7, {0, 1, 2, 3, 6, 7, 8}},
                                                        {8, {0, 1, 2, 3, 5, 6, 7, 8}},
                                                        {9, {0, 1, 2, 3, 4, 6, 7, 8, 9}}};
    if (spread.contains(count)) return spread.at(count);
    std::vector<int> anchors;
    while (int(anchors.size()) < count)
        anchors.push_back(int(anchors.size()));
    return anchors;
}

void PlayerInfoPresenterController::IntroducePlayers(const std::vector<PlayerModel>& players, int myId, Done done) {
    myId_ = myId;
    alreadyDead_.clear();
    currentAvailablePlayers_.clear();
    for (auto& seat : std::exchange(playerPresenters_, {}))
        seat->GetNode().Destroy();

    const bool hasGod = !players.empty() && players.back().GetId() == kGodSeat;
    const int count = int(players.size()) - hasGod;
    const int first = myId >= 0 && myId < count ? myId : 0;
    const auto anchors = LocatePlayers(count);
    for (int index = 0; index < count; ++index)
        AddSeat(players[std::size_t(index)].playerData, anchors[std::size_t((index - first + count) % count)]);
    if (hasGod) {
        AddSeat(players.back().playerData, kGodSeat);
        for (auto& place : playerTransforms->playerPositionConfigs)
            place->GetNode().rect.position += std::exchange(place->makesRoom, {});
    }
    PlacePLayers(std::move(done)).Forget();
}

void PlayerInfoPresenterController::AddSeat(const PlayerData& player, int anchorIndex) {
    const auto anchor = AnchorAt(*playerTransforms->playerPositionConfigs.at(std::size_t(anchorIndex)));
    auto& seat = Templates::Build<PlayerInfoPresenter>(*anchor.transform);
    seat.GetNode().rect.scale = {0, 0};
    seat.callbacks = {.selected = {this, &PlayerInfoPresenterController::UpdateSelectedPlayer},
                      .stopTimer = {this, &PlayerInfoPresenterController::StopTimer},
                      .onReport = callbacks_.onReport,
                      .acceptChallenge = {this, &PlayerInfoPresenterController::AcceptChallenge},
                      .sendEmote = {this, &PlayerInfoPresenterController::SendEmote},
                      .isEmoteOnItsWay = {this, &PlayerInfoPresenterController::IsEmoteOnItsWay},
                      .tapped = callbacks_.seatTapped};
    seat.Setup(player, anchor, {.isThisMe = player.userId == myId_, .isGameplay = true});
    playerPresenters_.push_back(&seat);
    callbacks_.seatCreated(seat);
}

Task<> PlayerInfoPresenterController::PlacePLayers(Done done) {
    constexpr double kSecondsBetweenSeats = 0.25;
    for (auto& seat : Seats(playerPresenters_)) {
        co_await Seconds(kSecondsBetweenSeats);
        if (seat) seat->Show();
    }
    done();
}

void PlayerInfoPresenterController::RestoreData(int myId, const GameData& gameData, SeatActions actions) {
    const auto& table = gameData.playerControllerData;
    const auto& cards = gameData.lastMoveModelData;
    RegisterSendEmotionCallbacks(std::move(actions));
    IntroducePlayers(table.players, myId);
    SetPublicRole(gameData.partyCardData.shuffledRoleCards, false);
    SetInDefencePlayers(table.inDefensePlayerIds);
    SetLeavePlayerActive(table.offlinesId, true);
    SetDeadPlayers(table.spectatorsId, true);
    SetLastMoveFeaturesActivate(cards.greenPathPlayerId, kNobody, true, OpCode::AnnounceGreenPath);
    SetLastMoveFeaturesActivate(cards.redCarpetPlayerId, kNobody, true, OpCode::AnnounceRedCarpet);
    SetLastMoveFeaturesActivate(table.tempVavuzId, kNobody, true, OpCode::SetFinalShot);
    SetSilencePlayerActive(table.silencedId, true);
    for (int exposed : table.exposedRolePlayers)
        ShowRolePublic(exposed);
}

void PlayerInfoPresenterController::RestoreData_Photon(int myId, const RejoinCommandData& state, SeatActions actions) {
    GameData gameData;
    gameData.partyCardData.shuffledRoleCards = state.playerRoles;
    gameData.lastMoveModelData.greenPathPlayerId = state.greenPathPlayerId;
    gameData.lastMoveModelData.redCarpetPlayerId = state.redCarpetPlayerId;
    auto& table = gameData.playerControllerData;
    table.players = state.players;
    table.spectatorsId = state.spectatorsId;
    table.tempVavuzId = state.tempVavuzId;
    table.silencedId = state.silencedId;
    table.inDefensePlayerIds = state.inDefensePlayerIds;
    table.offlinesId = state.offlinesId;
    table.exposedRolePlayers = state.exposedRolePlayers;
    actions.sendEmote = {};
    RestoreData(myId, gameData, std::move(actions));
}

// Emotes

void PlayerInfoPresenterController::SendEmote(int getterId, const std::string& matchItemName) {
    thrownAt_[matchItemName] = Loop::Get().game.now;
    actions_.sendEmote(myId_, getterId, matchItemName);
}

bool PlayerInfoPresenterController::IsEmoteOnItsWay(const std::string& matchItemName) const {
    constexpr double kLongestWaySeconds = 4;
    const auto thrown = thrownAt_.find(matchItemName);
    return thrown != thrownAt_.end() && Loop::Get().game.now < thrown->second + kLongestWaySeconds;
}

void PlayerInfoPresenterController::PayForEmote(const std::string& matchItemName) {
    thrownAt_.erase(matchItemName);
    if (auto* items = foundation::ServiceLocator::TryFind<matchside::MatchItemConsumeService>())
        items->Consume(matchItemName);
}

// Look-ups

PlayerInfoPresenter* PlayerInfoPresenterController::GetPlayerPresenter(int id) const {
    const int wanted = id < 0 ? myId_ : id;
    for (auto& seat : playerPresenters_)
        if (seat->Id() == wanted) return seat.Get();
    return nullptr;
}

const PlayerData& PlayerInfoPresenterController::GetPlayerData(int id) const {
    if (auto* seat = GetPlayerPresenter(id)) return seat->GetPlayerData();
    throw std::out_of_range(fmt::format("player {} has no seat", id));
}

PlayerInfoPresenterController::Seats PlayerInfoPresenterController::SeatsOf(const SeatIds& ids) const {
    Seats seats;
    for (int id : ids)
        if (auto* seat = id < 0 ? nullptr : GetPlayerPresenter(id)) seats.push_back(seat);
    return seats;
}

PlayerInfoPresenterController::Seats PlayerInfoPresenterController::GetInGamePlayers() const {
    Seats seats = playerPresenters_;
    std::erase_if(seats, [this](auto& seat) { return Contains(alreadyDead_, seat->Id()); });
    return seats;
}

// Speaking

void PlayerInfoPresenterController::OnSpeakerChangeState(int speakerId, int nextSpeakerId, bool state, bool isMute) {
    currentSpeakerId_ = speakerId;
    for (auto& next : SeatsOf({nextSpeakerId}))
        next->SetNextSpeakerActive(state);
    for (auto& speaker : SeatsOf({speakerId})) {
        speaker->SetSpeakerActive(state, {.canShowReport = speakerId != myId_, .isMute = isMute});
        speaker->SetPlayerDim(!state);
    }
}

void PlayerInfoPresenterController::ResetAllVoiceStateOptions() {
    for (auto& seat : playerPresenters_) {
        seat->SetRequestChallengeDeactive();
        seat->SetChallengeAccepted(false);
        seat->SetPlayerDim(true);
        seat->SetNextSpeakerActive(false);
        seat->SetSpeakerActive(false);
    }
    ResetExistTimers();
}

void PlayerInfoPresenterController::ResetExistTimers() {
    for (auto& seat : playerPresenters_)
        seat->SetTimerActive(false);
}

void PlayerInfoPresenterController::SetNextSpeakerActive(int nextId) {
    for (auto& seat : GetInGamePlayers())
        seat->SetNextSpeakerActive(seat->Id() == nextId);
}

void PlayerInfoPresenterController::SetAcceptChallenge(int acceptedPlayerId, bool state) {
    for (auto& seat : GetInGamePlayers()) {
        if (state) seat->SetRequestChallengeDeactive();
        if (seat->Id() == acceptedPlayerId || (!state && acceptedPlayerId < 0)) seat->SetChallengeAccepted(state);
    }
}

void PlayerInfoPresenterController::ShowReact(const std::string& react, int giverId) {
    for (auto& giver : SeatsOf({giverId}))
        giver->ShowReact(react);
}

void PlayerInfoPresenterController::SetAllEmoteOptionsEnabled(bool enabled) {
    for (auto& seat : playerPresenters_)
        seat->SetEmoteOptionEnabled(enabled);
}

void PlayerInfoPresenterController::SetAllLastRecievedEmoteIcons(const std::map<int, std::string>& emotes) {
    for (auto& [id, emote] : emotes)
        for (auto& seat : SeatsOf({id}))
            seat->ChangeEmoteOptionIcon(emote);
}

// Light

void PlayerInfoPresenterController::SetPlayerDim(const SeatIds& ids, bool state) {
    for (auto& seat : SeatsOf(ids))
        seat->SetPlayerDim(state);
}

void PlayerInfoPresenterController::SetAllPlayerDim(bool state) {
    for (auto& seat : playerPresenters_)
        seat->SetPlayerDim(state);
    DeactivePlayersGlow();
}

void PlayerInfoPresenterController::SetPlayersGlowActive(const SeatIds& ids, PlayerGlowType glow, bool state) {
    for (auto& seat : SeatsOf(ids))
        seat->SetGlowActive(glow, state);
}

void PlayerInfoPresenterController::DeactivePlayersGlow() {
    for (auto& seat : playerPresenters_)
        seat->SetGlowActive(PlayerGlowType::Default, false);
}

// Votes

void PlayerInfoPresenterController::SetVoteOptionsActive(int toBeVoted, int nextToBeVoted, bool state) {
    for (auto& next : SeatsOf({nextToBeVoted}))
        next->SetNextSpeakerActive(state);
    for (auto& candidate : SeatsOf({toBeVoted})) {
        candidate->GoToInitialVoteState(PlayerGlowType::Yellow, state);
        if (state) candidate->SetPlayerDim(false);
    }
}

void PlayerInfoPresenterController::SetupVotePresenter(int voter) {
    for (auto& seat : voter < 0 ? playerPresenters_ : SeatsOf({voter}))
        seat->SetVotePresenterActive(voter >= 0);
}

void PlayerInfoPresenterController::SetVoteNumberActive(int playerId, int voteNumber) {
    for (auto& seat : SeatsOf({playerId}))
        seat->SetVoteNumberActive(true, voteNumber);
}

void PlayerInfoPresenterController::HideVoteNumbers() {
    for (auto& seat : playerPresenters_)
        seat->SetVoteNumberActive(false, 0);
}

void PlayerInfoPresenterController::SetInDefencePlayers(const SeatIds& ids) {
    for (auto& seat : playerPresenters_)
        seat->SetInDefenceActive(Contains(ids, seat->Id()));
}

void PlayerInfoPresenterController::SetShowPlayers(bool state, const SeatIds& exceptList) {
    const bool showsAll = state && exceptList.empty();
    for (auto& seat : showsAll ? playerPresenters_ : GetInGamePlayers()) {
        if (showsAll)
            seat->SetScale(-1, 1, Ease::InOutQuad);
        else if (seat->Id() != myId_ && !Contains(exceptList, seat->Id()))
            seat->SetScale(0, 1, Ease::InOutQuad);
    }
}

// Deaths, cards and the rest

void PlayerInfoPresenterController::SetDeadPlayers(const SeatIds& exitPlayers, bool state) {
    for (auto& seat : SeatsOf(exitPlayers)) {
        alreadyDead_.push_back(seat->Id());
        seat->SetDead(state);
    }
}

void PlayerInfoPresenterController::SetLeavePlayerActive(const SeatIds& ids, bool state) {
    for (auto& seat : SeatsOf(ids))
        seat->SetLeaveActive(state);
}

void PlayerInfoPresenterController::SetLastMoveFeaturesActivate(int id, int exitPlayerId, bool state, OpCode feature) {
    SetDeadPlayers({exitPlayerId}, true);
    for (auto& seat : SeatsOf({id}))
        seat->SetLastmoveActive(feature, state);
}

void PlayerInfoPresenterController::ResetLastmoveData() {
    for (auto& seat : playerPresenters_)
        seat->SetLastmoveActive(OpCode::Default, false);
}

void PlayerInfoPresenterController::DeactiveFinalshotCard() {
    for (auto& seat : playerPresenters_)
        if (seat->DeactiveFinalShotCard()) return;
}

void PlayerInfoPresenterController::SetHandshakeSelect(IntPair selectorSelected, bool state) {
    for (auto& selector : SeatsOf({selectorSelected.Item1}))
        selector->SetHandshakeSelect(state, selectorSelected.Item2);
}

void PlayerInfoPresenterController::HideHandshakeSelects() {
    for (auto& seat : playerPresenters_)
        seat->SetHandshakeSelect(false, kNobody);
}

void PlayerInfoPresenterController::SetSilencePlayerActive(int silencedId, bool state) {
    for (auto& seat : silencedId == kEverybody ? GetInGamePlayers() : SeatsOf({silencedId}))
        seat->SetSilenceActive(state);
}

// Selection

void PlayerInfoPresenterController::ActivePlayers(const SeatIds& availablePlayers, bool applyInstantly) {
    currentAvailablePlayers_ = SeatsOf(availablePlayers);
    for (auto& seat : currentAvailablePlayers_)
        seat->ActiveSelector(applyInstantly);
}

bool PlayerInfoPresenterController::IsSelecting() const {
    return std::ranges::any_of(playerPresenters_, [](auto& seat) { return seat->IsSelectable(); });
}

void PlayerInfoPresenterController::SetSelectorType(PlayerSelectorType selector) {
    for (auto& seat : currentAvailablePlayers_)
        seat->SetSelectorType(selector);
}

void PlayerInfoPresenterController::UpdateSelectedPlayer(int playerId) {
    for (auto& seat : currentAvailablePlayers_)
        if (seat->Id() != playerId) seat->DeactivateSelected();
}

void PlayerInfoPresenterController::SetPlayerSelectionActive(bool state) {
    for (auto& seat : playerPresenters_)
        seat->SetPlayerSelectionActive(state);
}

void PlayerInfoPresenterController::DeactivateSelected() {
    for (auto& seat : playerPresenters_)
        seat->DeactivateSelected();
}

void PlayerInfoPresenterController::StopTimer(PhaseAnswer data, bool sendInstantly) {
    if (const int* seat = std::get_if<int>(&data)) UpdateSelectedPlayer(*seat);
    callbacks_.stopTimer(data, sendInstantly);
}

DialogueCallbackModel PlayerInfoPresenterController::SendAnswer(PhaseAnswer answer, bool sendInstantly) {
    return {{this, [=, this] {
                 SetPlayerSelectionActive(false);
                 if (answer != PhaseAnswer()) DeactivateSelected();
                 callbacks_.sendWithoutStopTimer(answer, sendInstantly);
             }}};
}

/// The mayor may go to and fro between both dialogues; going back withdraws the choice of a seat.
void PlayerInfoPresenterController::OpenMayorDialogue(NightActionState state) {
    if (state == NightActionState::MayorDecision) callbacks_.sendWithoutStopTimer(kNobody, false);
    for (auto& seat : currentAvailablePlayers_)
        seat->ActiveSelector(false);
    callbacks_.openNightDialoguePopup(state);
}

std::vector<DialogueCallbackModel> PlayerInfoPresenterController::GetNightStateDoneActions(NightActionState state) {
    using enum NightActionState;
    const DialogueCallbackModel confirm{SendAnswer({}).action, callbacks_.getData};
    auto open = [this](NightActionState next) {
        return DialogueCallbackModel{{this, [this, next] { OpenMayorDialogue(next); }}};
    };
    switch (state) {
    case Psychiatrist:
    case Professional:
    case FinalVote: return {confirm, SendAnswer(kNobody)};
    case Diehard: return {SendAnswer(true), SendAnswer(false)};
    case MayorDecision: return {SendAnswer(kSecondAnswer, false), open(MayorConfirm), SendAnswer(kNobody, false)};
    case MayorConfirm: return {confirm, open(MayorDecision)};
    case DrLecterShot: return {{{this, [this] { StopTimer({}, true); }}, callbacks_.getData}};
    case VavuzAbilities: return {SendAnswer(kNobody), SendAnswer(kSecondAnswer)};
    default: return {confirm};
    }
}

PlayerSelectorType NightStatePresenterController::ConvertNightStateToSelector(NightActionState state) {
    using enum NightActionState;
    switch (state) {
    case DrLecter:
    case Doctor: return PlayerSelectorType::Heal;
    case Vavuz:
    case Professional:
    case MayorConfirm:
    case FinalShot:
    case DrLecterShot: return PlayerSelectorType::ShotTarget;
    case Detective: return PlayerSelectorType::Inquiry;
    case Psychiatrist: return PlayerSelectorType::Silence;
    default: return PlayerSelectorType::Default;
    }
}

std::vector<DialogueCallbackModel> NightStatePresenterController::SetNightStates(PlayerInfoPresenterController& seats,
                                                                                 NightActionState state) {
    seats.SetSelectorType(ConvertNightStateToSelector(state));
    return seats.GetNightStateDoneActions(state);
}

// Roles

void PlayerInfoPresenterController::SetPublicRole(const std::vector<RoleList>& roles, bool showHats) {
    const auto roleOf = [&](int id) {
        return id >= 0 && id < int(roles.size()) ? roles[std::size_t(id)] : RoleList::Default;
    };
    for (auto& seat : playerPresenters_) {
        const RoleList role = seat->Id() == kGodSeat ? RoleList::God : roleOf(seat->Id());
        if (role != RoleList::Default) seat->SetupPublicRole(role, CanShowAsVavuz(role, roleOf(myId_)), showHats);
    }
}

void PlayerInfoPresenterController::SetVavuzHatsActive(bool state) {
    const auto* mine = GetPlayerPresenter(myId_);
    if (!mine || !IsVavuz(mine->GetMyRole())) return;
    for (auto& seat : playerPresenters_)
        seat->SetHatActive(state);
}

void PlayerInfoPresenterController::ShowRolePublic(int playerId) {
    for (auto& seat : SeatsOf({playerId}))
        seat->ShowPublicRoleUI(true);
}

void PlayerInfoPresenterController::FinishGameState(const std::vector<RoleList>& roles, Done showContinueButton) {
    ShowPublicRole(roles, myId_ <= kGodSeat ? showContinueButton : Done()).Forget();
    for (auto& seat : playerPresenters_)
        seat->SetDead(false);
}

Task<> PlayerInfoPresenterController::ShowPublicRole(std::vector<RoleList> roles, Done done) {
    SetPublicRole(roles, false);
    for (auto& seat : Seats(playerPresenters_)) {
        co_await Seconds(1);
        if (seat && seat->Id() != kGodSeat) seat->ShowPublicRoleUI(true);
    }
    done();
}

}  // namespace hosted
