#include "hosted/commands/core/command_checker.h"

#include "hosted/commands/vavuz/commands.h"
#include "hosted/rules/game_model.h"

namespace hosted {

namespace {

template <class T> bool IsOneOf(T value, std::initializer_list<T> list) { return std::ranges::count(list, value) > 0; }

bool MayRepeat(OpCode opCode) {
    using enum OpCode;
    return IsOneOf(opCode, {ActivateVoice,     ActivateSimVoice,  AnnounceInitialVote,
                            UpdateFinalVotes,  AnnounceChallenge, AnnounceHandshakeSelect,
                            SendReact,         WaitForHandshake,  AnnounceHandshakeResult,
                            FinishGame,        GodModeFinishGame, SetFinalShot,
                            AnnounceGodAction, JoinedSpectator,   UpdateGodReport,
                            UpdateGodScore,    UpdateCancelMatch, AnnounceSendEmote,
                            SendGameData,      ShowMessageGroup,  GetChatHistory});
}

bool MayRepeat(MessageOpcodes kind) {
    using enum MessageOpcodes;
    return IsOneOf(kind, {InitialVote, Handshake, RequestChallenge, FinalVote, SendGodAbilityAction, SendGodReport,
                          SendGodScore, VavuzTarget, UpdateCancelMatchData, SendEmote, GroupChat, RequestChatHistory});
}

}  // namespace

std::string CommandChecker::WhyRefused(const engine::Json& message) const {
    const auto opCode = engine::FromJson<OpCode>(message["opCode"]);
    if (opCode == OpCode::EmptyCommand) return "";
    if (opCode != OpCode::MessageCommand) {
        if (!IsCommandValidInCurrentState(opCode))
            return "Command Not Valid In Current State, CS = " + engine::EnumName(currentGameState);
        return IsGameCommandNew(opCode, message) ? "" : "Command Not Valid Redundant";
    }
    const auto kind = engine::FromJson<MessageOpcodes>(message["messageOpcode"]);
    if (!IsMessageValidInCurrentState(kind))
        return "Message Not Valid In Current State, CS = " + engine::EnumName(currentGameState);
    return IsMessageCommandNew(kind, message.Get("message", ""))
               ? ""
               : "REDUNDANT MESSAGE COMMAND: " + engine::EnumName(kind);
}

bool CommandChecker::IsCommandValidInCurrentState(OpCode opCode) const {
    using enum OpCode;
    using State = GameStates;
    auto in = [this](std::initializer_list<State> states) { return IsOneOf(currentGameState, states); };
    switch (opCode) {
    case SetupGame:
    case StartGame: return in({State::StartGame});
    case ActivateVoice: return in({State::DaySpeaking, State::DefenseSpeaking, State::FinalVote});
    case AnnounceStartVote:
    case AnnounceSendEmote: return in({State::DaySpeaking});
    case WaitForInitialVote:
    case AnnounceInitialVoteResults: return in({State::InitialVote});
    case AnnounceInitialVote: return in({State::InitialVote, State::FinalVote});
    case UpdateFinalVotes:
    case WaitForMayorAction:
    case WaitForFinalVote: return in({State::FinalVote});
    case AnnounceFinalVoteResults:
    case RandomPlayerExit:
    case WaitForLastMoveSelect: return in({State::FinalVote, State::MayorAction});
    case AnnounceLastMove:
    case WaitForVertigoSelect:
    case WaitForGreenPathSelect:
    case WaitForRedCarpetSelect:
    case WaitForBeautifulMindSelect:
    case AnnounceBeautifulMind:
    case AnnounceGreenPath:
    case SetFinalShot:
    case SetVertigoOnPlayer:
    case AnnounceRedCarpet: return in({State::LastMoveSelection});
    case ShowMessageGroup:
    case GetChatHistory: return in({State::Finish});
    case AnnounceMayorAction: return in({State::MayorAction});
    case DayAnnouncement: return in({State::DayAnnouncement});
    case EndOfTheNight:
    case UpdateNightActionSelection:
    case WaitForNightActions: return in({State::NightActions});
    case HandleNight: return !in({State::StartGame, State::DayAnnouncement, State::NightActions});
    case MessageCommand: return !in({State::DayAnnouncement, State::DaySpeaking});
    default:
        return IsOneOf(opCode, {AnnounceChallenge, SetChallengeSpeaker, WaitForHandshake, AnnounceHandshakeSelect,
                                AnnounceHandshakeResult, SendGameData, FinishGame, GodModeFinishGame, ActivateSimVoice,
                                SendReact, ChangeGameState, AnnounceGodAction, JoinedSpectator, UpdateGodReport,
                                UpdateGodScore, UpdateCancelMatch});
    }
}

bool CommandChecker::IsMessageValidInCurrentState(MessageOpcodes kind) const {
    using Kind = MessageOpcodes;
    auto is = [kind](std::initializer_list<Kind> kinds) { return IsOneOf(kind, kinds); };
    if (is({Kind::Handshake, Kind::ActivateVoiceChat, Kind::SendGodAbilityAction, Kind::SendGodReport,
            Kind::SendGodScore, Kind::UpdateCancelMatchData, Kind::SendEmote}))
        return true;
    switch (currentGameState) {
    case GameStates::NightActions:
        return is({Kind::DoctorHeal, Kind::SniperShot, Kind::DetectiveInquiry, Kind::DieHardInquiry,
                   Kind::PsychiatristSilence, Kind::VavuzTarget, Kind::DrLecterHeal, Kind::FinalShot});
    case GameStates::MayorAction: return is({Kind::MayorDecision, Kind::MayorAction});
    case GameStates::InitialVote: return is({Kind::InitialVote});
    case GameStates::FinalVote: return is({Kind::InitialVote, Kind::FinalVote});
    case GameStates::LastMoveSelection:
        return is({Kind::LastMove, Kind::VertigoSelect, Kind::GreenPath, Kind::RedPath, Kind::BeautifulMind});
    case GameStates::Finish: return is({Kind::GroupChat, Kind::RequestChatHistory});
    case GameStates::DaySpeaking: return is({Kind::RequestChallenge, Kind::AcceptChallenge});
    default: return false;
    }
}

bool CommandChecker::IsGameCommandNew(OpCode opCode, const engine::Json& message) const {
    if (MayRepeat(opCode)) return true;
    auto repeats = [&](const BasicCommand* command) {
        if (command->GetOpCode() != int(opCode)) return false;
        if (auto* vote = dynamic_cast<const WaitForInitialVoteCommand*>(command))
            return vote->data.toBeVoted == message.Get("bv", kNobody);
        if (auto* choice = dynamic_cast<const UpdateNightActionSelectionCommand*>(command))
            return !choice->data.roleActionsData && message["roleActionsData"].IsNull();
        if (auto* challenge = dynamic_cast<const SetChallengeSpeakerCommand*>(command))
            return challenge->data.getterGiverIds == engine::FromJson<IntPair>(message["getterGiverIds"]);
        if (auto* change = dynamic_cast<const ChangeGameStateCommand*>(command))
            return change->data.dayNumber == message.Get("dayNumber", 0) &&
                   int(change->data.nextGameState) == message.Get("n", 0);
        return true;
    };
    return std::ranges::none_of(model_.commandManager->GetTodaysCommandHistory(model_.dayCounter), repeats);
}

bool CommandChecker::IsMessageCommandNew(MessageOpcodes kind, const std::string& payload) const {
    if (MayRepeat(kind) || (kind == MessageOpcodes::ActivateVoiceChat && IsGodTalking(payload))) return true;
    return std::ranges::none_of(model_.commandManager->GetTodaysCommandHistory(model_.dayCounter), [&](auto* command) {
        auto* earlier = dynamic_cast<const MessageCommand*>(command);
        return earlier && earlier->data.messageOpcode == kind && earlier->data.message == payload;
    });
}

bool CommandChecker::IsGodTalking(const std::string& payload) const {
    const int god = model_.playerController.GetGodId();
    return god != kNobody && engine::Json::Parse(payload).Get("Item2", kNobody) == god;
}

}  // namespace hosted
