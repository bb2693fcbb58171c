#pragma once
#include "foundation/util/role_list.h"

// The numbers of a hosted match. They travel between clients: never change one.
namespace hosted {

using foundation::RoleList;

enum class OpCode {
    SetupGame = 0, StartGame = 1, ActivateVoice = 2, AnnounceStartVote = 3, WaitForInitialVote = 4, AnnounceInitialVote = 5,
    AnnounceInitialVoteResults = 6, UpdateFinalVotes = 7, WaitForMayorAction = 8, AnnounceFinalVoteResults = 9, WaitForFinalVote = 10,
    RandomPlayerExit = 12, WaitForLastMoveSelect = 13, AnnounceLastMove = 14, WaitForVertigoSelect = 15, WaitForGreenPathSelect = 16,
    WaitForRedCarpetSelect = 17, WaitForBeautifulMindSelect = 18, AnnounceBeautifulMind = 19, AnnounceGreenPath = 20,
    AnnounceMayorAction = 21, DayAnnouncement = 22, EndOfTheNight = 23, SetFinalShot = 24, SetVertigoOnPlayer = 25,
    UpdateNightActionSelection = 26, HandleNight = 27, AnnounceRedCarpet = 28, WaitForNightActions = 29, MessageCommand = 30,
    AnnounceChallenge = 31, SetChallengeSpeaker = 32, WaitForHandshake = 33, AnnounceHandshakeSelect = 34, AnnounceHandshakeResult = 35,
    SendGameData = 36, Default = 37, FinishGame = 38, ShowMessageGroup = 44, GetChatHistory = 46, AnnounceSendEmote = 80, GodModeFinishGame = 81,
    ActivateSimVoice = 82, SendReact = 83, EmptyCommand = 84, ChangeGameState = 85, AnnounceGodAction = 86, JoinedSpectator = 87,
    UpdateGodReport = 88, UpdateGodScore = 89, UpdateCancelMatch = 90, InLobbyPlayers = 173, Acknowledge = 174, PlayersIsReady = 176,
    StartMatch = 178, LeaveLobby = 184, LobbyDeletion = 186, CancelMatch = 8585,
};

/// What a seat asks of the host.
enum class MessageOpcodes {
    DoctorHeal = 0, SniperShot = 2, DetectiveInquiry = 4, DieHardInquiry = 6, PsychiatristSilence = 8, VavuzTarget = 10, DrLecterHeal = 12,
    MayorDecision = 14, MayorAction = 16, InitialVote = 18, FinalVote = 20, LastMove = 22, VertigoSelect = 24, GreenPath = 26, RedPath = 28,
    BeautifulMind = 30, FinalShot = 32, RequestChallenge = 34, AcceptChallenge = 36, Handshake = 38, ActivateVoiceChat = 40, GroupChat = 42,
    RequestChatHistory = 44, SexthSense = 46, SendGodAbilityAction = 48, SendGodReport = 50, SendGodScore = 52, UpdateCancelMatchData = 54, SendEmote = 56,
};

enum class GameStates { StartGame, DayAnnouncement, DaySpeaking, InitialVote, DefenseSpeaking, FinalVote, MayorAction, LastMoveSelection, NightActions, Handshake, Finish };
enum class LastMove { Vertigo, GreenPath, RedCarpet, BeautifulMind, FinalShot, Insomnia, Default };
enum class GodAction { PublicWarning, PrivateWarning, MutePlayer, SkipSpeakTurn, InstantKick, EndOfNightKick, VotePermission, SpeakPermission };

}  // namespace hosted
