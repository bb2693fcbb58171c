#pragma once
#include "hosted/commands/core/command.h"
#include "hosted/wire/chat_message.h"

// The commands of the match. What each does is its Execute, in the file of its family.
namespace hosted {

// What the wait commands ask of the local seat. A seat that comes back is asked again, and sees what the others have
// answered meanwhile.
void Ask(GameModel& model, const ActivateVoiceCommandData& data);
void Ask(GameModel& model, const WaitForInitialVoteCommandData& data);
void Ask(GameModel& model, const WaitForFinalVoteCommandData& data);
void Ask(GameModel& model, const WaitForMayorActionCommandData& data, engine::Callback<void()> finish = {});
void Ask(GameModel& model, const WaitForLastMoveSelectCommandData& data);
void Ask(GameModel& model, const WaitForVertigoSelectCommandData& data);
void Ask(GameModel& model, const WaitForGreenPathSelectCommandData& data);
void Ask(GameModel& model, const WaitForRedCarpetSelectCommandData& data);
void Ask(GameModel& model, const WaitForBeautifulMindSelectCommandData& data);
void Ask(GameModel& model, const WaitForNightActionsCommandData& data);
void Ask(GameModel& model, const ActivateSimVoiceCommandData& data);
void Ask(GameModel& model, const WaitForHandshakeCommandData& data);

#define HOSTED_COMMAND(Name)          \
    using Name = Command<Name##Data>; \
    template <> void Name::Execute()

HOSTED_COMMAND(SetupGameCommand);
HOSTED_COMMAND(StartGameCommand);
HOSTED_COMMAND(SendGameDataCommand);
HOSTED_COMMAND(ActivateVoiceCommand);
HOSTED_COMMAND(AnnounceChallengeCommand);
HOSTED_COMMAND(SetChallengeSpeakerCommand);
HOSTED_COMMAND(SendReactCommand);
HOSTED_COMMAND(AnnounceSendEmoteCommand);
HOSTED_COMMAND(AnnounceStartVoteCommand);
HOSTED_COMMAND(WaitForInitialVoteCommand);
HOSTED_COMMAND(UpdateInitialVotesCommand);
HOSTED_COMMAND(AnnounceInitialVoteResultsCommand);
HOSTED_COMMAND(WaitForFinalVoteCommand);
HOSTED_COMMAND(UpdateFinalVotesCommand);
HOSTED_COMMAND(WaitForMayorActionCommand);
HOSTED_COMMAND(AnnounceMayorActionCommand);
HOSTED_COMMAND(AnnounceFinalVoteResultsCommand);
HOSTED_COMMAND(RandomPlayerExitCommand);
HOSTED_COMMAND(WaitForLastMoveSelectCommand);
HOSTED_COMMAND(AnnounceLastMoveCommand);
HOSTED_COMMAND(WaitForVertigoSelectCommand);
HOSTED_COMMAND(WaitForGreenPathSelectCommand);
HOSTED_COMMAND(WaitForRedCarpetSelectCommand);
HOSTED_COMMAND(WaitForBeautifulMindSelectCommand);
HOSTED_COMMAND(SetVertigoOnPlayerCommand);
HOSTED_COMMAND(AnnounceGreenPathCommand);
HOSTED_COMMAND(AnnounceRedCarpetCommand);
HOSTED_COMMAND(AnnounceBeautifulMindCommand);
HOSTED_COMMAND(SetFinalShotCommand);
HOSTED_COMMAND(HandleNightCommand);
HOSTED_COMMAND(WaitForNightActionsCommand);
HOSTED_COMMAND(UpdateNightActionSelectionCommand);
HOSTED_COMMAND(EndOfTheNightCommand);
HOSTED_COMMAND(DayAnnouncementCommand);
HOSTED_COMMAND(ActivateSimVoiceCommand);
HOSTED_COMMAND(WaitForHandshakeCommand);
HOSTED_COMMAND(AnnounceHandshakeSelectCommand);
HOSTED_COMMAND(AnnounceHandshakeResultCommand);
HOSTED_COMMAND(ChangeGameStateCommand);
HOSTED_COMMAND(FinishGameCommand);
HOSTED_COMMAND(FinishGodModeGameCommand);
HOSTED_COMMAND(UpdateGodActionCommand);
HOSTED_COMMAND(UpdateGodScoreCommand);
HOSTED_COMMAND(UpdateReportGodCommand);
HOSTED_COMMAND(UpdateCancelMatchReportCommand);
HOSTED_COMMAND(MessageCommand);
HOSTED_COMMAND(EmptyCommand);
HOSTED_COMMAND(CheckEndGameCommand);
HOSTED_COMMAND(JoinSpectatorCommand);

#undef HOSTED_COMMAND

/// Throws: it is never sent, so it has none.
template <> int EmptyCommand::Number() const;

using ShowMessageGroupCommand_Photon = Command<GroupChatCommandData>;
using GetChatHistoryCommand_Photon = Command<GetChatHistoryCommandData>;
template <> void ShowMessageGroupCommand_Photon::Execute();
template <> void GetChatHistoryCommand_Photon::Execute();

}  // namespace hosted
