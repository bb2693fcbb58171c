#include "hosted/rules/role_model.h"

#include "foundation/util/utility.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/timers_config.h"

namespace hosted {

PhaseTime TimeOfPhase(DateTime since, float length) {
    return {std::max(0.f, foundation::Utility::GetSecondDiff(since)), length};
}

int RoleModel::MyId() const { return model_.playerController.myId; }

engine::Task<> RoleModel::CallLater(float seconds, Done done) {
    co_await engine::RealSeconds(seconds);
    done();
}

void RoleModel::SendToHost(std::string message, MessageOpcodes kind, OpCode expected) {
    model_.gamePlayStrategy->SendMessageToHost({.message = std::move(message), .messageOpcode = kind}, expected);
}

void RoleModel::ActivateVoice(const SpeakingTurn& turn) {
    const EndOfTurn end{turn.isDefence, turn.currentSpeakerId, turn.isChallenge};
    const bool isMyOwnTurn = turn.currentSpeakerId == MyId() && !turn.isHandshake;
    model_.ports.common->ActivateVoice(turn, {this, [=, this](bool tellHost) {
                                                  model_.Flow().SetTalkAbilityActive(false);
                                                  if (tellHost && isMyOwnTurn)
                                                      CreateMessageCommand(end, MessageOpcodes::ActivateVoiceChat,
                                                                           OpCode::ActivateVoice);
                                              }});
}

void RoleModel::WaitForInitialVote(const CandidateVote& vote) {
    model_.ports.common->WaitForInitialVote(
        vote, {this, [this, vote](int answer) {
                   if (!vote.canIVote || answer != 1) return;
                   if (vote.isInitialVote)
                       CreateMessageCommand(IntTriple{1, MyId(), vote.toBeVoted}, MessageOpcodes::InitialVote,
                                            OpCode::AnnounceInitialVote);
                   else
                       CreateMessageCommand(IntPair{MyId(), vote.toBeVoted}, MessageOpcodes::FinalVote,
                                            OpCode::UpdateFinalVotes);
               }});
}

void RoleModel::WaitForFinalVote(const SeatIds& inDefensePlayers, bool canIVote, DateTime since) {
    const PhaseTime time = TimeOfPhase(since, TimersConfig::Get().FinalVote());
    if (inDefensePlayers.size() == 1)
        return WaitForInitialVote({.toBeVoted = inDefensePlayers[0],
                                   .canIVote = canIVote,
                                   .time = time,
                                   .isInitialVote = false,
                                   .inDefencePlayers = inDefensePlayers});
    if (!canIVote) return model_.ports.ability->StartTimer(time, NightActionState::FinalVote, kNobody, {});
    model_.ports.selection->WaitForSelectPlayer(
        {NightActionState::FinalVote, PlayerSelectorType::Default, inDefensePlayers, time},
        {this, [this](int seat) {
             CreateMessageCommand(IntPair{MyId(), seat}, MessageOpcodes::FinalVote, OpCode::UpdateFinalVotes);
         }});
}

/// The wait takes its whole time on every seat, so that it tells nothing about the mayor.
void RoleModel::WaitForMayorAction(DateTime since, bool canMayorAction, Done finish) {
    const PhaseTime time = TimeOfPhase(since, TimersConfig::Get().Mayor());
    CallLater(time.length - time.spent, finish).Forget();
    if (!canMayorAction || model_.playerController.GetMyRole() != RoleList::Mayor)
        return model_.ports.ability->StartTimer(time, NightActionState::MayorDecision, kNobody, {});
    model_.ports.ability->WaitForMayorAction(model_.playerController.inDefensePlayerIds, time,
                                             {this, [this](int answer) {
                                                  CreateMessageCommand(MayorRole::GenerateMayorAction(answer),
                                                                       MessageOpcodes::MayorAction,
                                                                       OpCode::AnnounceMayorAction);
                                              }});
}

void RoleModel::WaitForHandshake(DateTime since, const SeatIds& availablePlayers, int voterId) {
    const PhaseTime time = TimeOfPhase(since, TimersConfig::Get().Handshake());
    if (voterId != MyId()) return model_.ports.ability->StartTimer(time, NightActionState::Handshake, voterId, {});
    model_.ports.selection->WaitForSelectPlayer(
        {NightActionState::Handshake, PlayerSelectorType::Default, availablePlayers, time},
        {this, [this](int seat) {
             CreateMessageCommand(IntPair{MyId(), seat}, MessageOpcodes::Handshake, OpCode::AnnounceHandshakeSelect);
         }});
}

void RoleModel::SendNightAction(MessageOpcodes kind, int selectedId, RoleList selectedRole) {
    if (selectedId < 0) return;
    CreateMessageCommand(RoleActionsData{MyId(), model_.playerController.GetMyRole(), selectedId, selectedRole}, kind,
                         OpCode::UpdateNightActionSelection);
}

Answer<int> RoleModel::NightAnswer(MessageOpcodes kind) {
    return {this, [this, kind](int seat) { SendNightAction(kind, seat); }};
}

void RoleModel::WaitForNightAction(DateTime since, bool canAction, const std::vector<SeatIds>& givenTargets) {
    const PhaseTime time = TimeOfPhase(since, TimersConfig::Get().Night());
    auto choices = model_.gameLogicController.NightChoices(MyId());
    for (std::size_t i = 0; i < std::min(choices.size(), givenTargets.size()); ++i)
        if (choices[i].state != NightActionState::Diehard) choices[i].targets = givenTargets[i];
    const SeatPorts& ports = model_.ports;
    if (!canAction || choices.empty()) return ports.ability->StartTimer(time, NightActionState::Default, kNobody, {});

    auto selection = [time](auto& choice) { return Selection{choice.state, choice.selector, choice.targets, time}; };
    const auto& first = choices.front();
    if (choices.size() > 1) {
        ports.selection->WaitForHealAndShot(selection(first), selection(choices[1]), NightAnswer(first.kind),
                                            NightAnswer(choices[1].kind));
    } else if (first.state == NightActionState::Diehard) {
        ports.ability->WaitForDieHardInquiry(
            time, {this, [this](bool asks) { SendNightAction(MessageOpcodes::DieHardInquiry, asks); }});
    } else if (first.state == NightActionState::VavuzAbilities) {
        auto cityRoles = model_.roleCardController.Deck();
        std::erase_if(cityRoles, IsVavuz);
        ports.selection->WaitForSelectAbility(
            selection(first), cityRoles,
            {this, [this](int seat, RoleList role) { SendNightAction(MessageOpcodes::VavuzTarget, seat, role); }});
    } else {
        ports.selection->WaitForSelectPlayer(selection(first), NightAnswer(first.kind));
    }
}

void RoleModel::WaitForLastMoveCommand(DateTime since, int exitPlayerId, const std::vector<LastMove>& cards) {
    const bool canSelect = exitPlayerId == MyId() && !cards.empty();
    model_.ports.common->WaitForLastMoveCommand(
        cards, exitPlayerId, canSelect, TimeOfPhase(since, TimersConfig::Get().LastMove()),
        {this, [this, canSelect](LastMove card) {
             if (canSelect)
                 CreateMessageCommand(Pair<int, LastMove>{MyId(), card}, MessageOpcodes::LastMove,
                                      OpCode::AnnounceLastMove);
         }});
}

void RoleModel::WaitForCardTarget(LastMove card, DateTime since, int exitPlayerId) {
    struct Use {
        NightActionState state;
        MessageOpcodes kind;
        OpCode answer;
    };
    static const std::map<LastMove, Use> uses{
        {LastMove::Vertigo, {NightActionState::Vertigo, MessageOpcodes::VertigoSelect, OpCode::SetVertigoOnPlayer}},
        {LastMove::GreenPath, {NightActionState::GreenPath, MessageOpcodes::GreenPath, OpCode::AnnounceGreenPath}},
        {LastMove::RedCarpet, {NightActionState::RedCarpet, MessageOpcodes::RedPath, OpCode::AnnounceRedCarpet}},
        {LastMove::BeautifulMind,
         {NightActionState::BeautifulMind, MessageOpcodes::BeautifulMind, OpCode::AnnounceBeautifulMind}}};
    const Use use = uses.at(card);
    const PhaseTime time = TimeOfPhase(since, TimersConfig::Get().LastMoveTarget());
    if (exitPlayerId != MyId()) return model_.ports.ability->StartTimer(time, use.state, exitPlayerId, {});

    const Selection selection{use.state, PlayerSelectorType::LastMove,
                              Without(model_.playerController.GetInGamePlayerIds(), MyId()), time};
    if (card == LastMove::BeautifulMind)
        model_.ports.selection->WaitForGuessRole(selection, model_.roleCardController.Deck(),
                                                 {this, [this, use](int seat, RoleList role) {
                                                      CreateMessageCommand(Pair<int, RoleList>{seat, role}, use.kind,
                                                                           use.answer);
                                                  }});
    else
        model_.ports.selection->WaitForSelectPlayer(
            selection, {this, [this, use](int seat) { CreateMessageCommand(seat, use.kind, use.answer); }});
}

}  // namespace hosted
