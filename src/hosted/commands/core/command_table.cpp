/*
 * Holds the table of receivable commands and looks rows up by opcode. Each row joins a
 * hand-written nature (phases, repetition, flow step) with the opcode, decoder and repeat test
 * that Row derives from the command's type. CommandChecker reads the phases and the repeat test,
 * and CommandManager asks whether a waiting command changes the phase. A new command needs a row
 * here, or the checker refuses it in every phase.
 */
#include "hosted/commands/core/command_table.h"

#include "hosted/commands/vavuz/commands.h"

namespace hosted {

namespace {

// Makes the row for command type C. The type is known only inside the two lambdas, whose
// signatures mention just BasicCommand and Json; that lets rows of different commands share one
// array. They capture nothing, so a row depends on no state beyond its arguments.
template <class C> CommandKind Row(CommandNature nature) {
    using Data = decltype(C::data);
    auto decode = [](GameModel& model, const engine::Json& text, const TableShape* table) -> engine::Own<BasicCommand> {
        auto data = engine::FromJson<Data>(text);
        // With a table shape at hand, data that doesn't fit it gives a null command, which the
        // caller has to expect. Without one, this check is skipped and the data is taken as
        // decoded.
        if (table && !data.Fits(*table)) return nullptr;
        return engine::Make<C>(model, std::move(data));
    };
    // Compares a received text with an earlier command. What counts as a repetition is up to the
    // data type's own Repeats.
    auto repeats = [](const engine::Json& text, const BasicCommand& earlier) {
        auto* same = dynamic_cast<const C*>(&earlier);
        // The cast gives null for a command of another type, and the text is then not even
        // decoded. For one of the same type it is decoded anew with each comparison, so a long day
        // costs more for commands that may not repeat.
        return same && engine::FromJson<Data>(text).Repeats(same->data);
    };
    // In the rows below, the nature names either `next` or `afterWait` or neither, never both, and
    // each `afterWait` comes with a `length`. The phases in `in` are those in which the command is
    // accepted, not those it leads to: AnnounceMayorActionCommand lists MayorAction alone, so one
    // that arrives during FinalVote is refused, while WaitForMayorActionCommand is accepted in
    // FinalVote.
    return {std::move(nature), Data::kOpCode, decode, repeats};
}

using Flow = CommandFlow;
using Timers = TimersConfig;
using enum GameStates;

/// Every command that can be received. One without `in` fits all phases.
const CommandKind kCommandKinds[] = {
    // The start
    Row<SetupGameCommand>({.in = {StartGame}, .next = &Flow::StartGame}),
    Row<StartGameCommand>({.in = {StartGame}, .next = &Flow::CallCheckEndGameFalse}),
    Row<SendGameDataCommand>({.mayRepeat = true, .withinPhase = true}),

    // Speaking
    Row<ActivateVoiceCommand>({.in = {DaySpeaking, DefenseSpeaking, FinalVote},
                               .mayRepeat = true,
                               .afterWait = &Flow::OnCompleteVoice,
                               .length = &Timers::Speech}),
    Row<AnnounceChallengeCommand>({.mayRepeat = true, .withinPhase = true}),
    Row<SetChallengeSpeakerCommand>({.withinPhase = true}),
    Row<SendReactCommand>({.mayRepeat = true, .withinPhase = true, .fromAnySeat = true}),
    Row<AnnounceSendEmoteCommand>({.in = {DaySpeaking}, .mayRepeat = true, .withinPhase = true}),

    // Votes
    Row<AnnounceStartVoteCommand>({.in = {DaySpeaking}, .next = &Flow::WaitForInitialVote}),
    Row<WaitForInitialVoteCommand>(
        {.in = {InitialVote}, .afterWait = &Flow::WaitForInitialVote, .length = &Timers::InitialVote}),
    Row<UpdateInitialVotesCommand>({.in = {InitialVote, FinalVote}, .mayRepeat = true, .withinPhase = true}),
    Row<AnnounceInitialVoteResultsCommand>({.in = {InitialVote}, .next = &Flow::GoToDefense}),
    Row<WaitForFinalVoteCommand>(
        {.in = {FinalVote}, .afterWait = &Flow::FindAfterFinishVotingState, .length = &Timers::FinalVote}),
    Row<UpdateFinalVotesCommand>({.in = {FinalVote}, .mayRepeat = true, .withinPhase = true}),
    Row<WaitForMayorActionCommand>(
        {.in = {FinalVote}, .afterWait = &Flow::CheckMayorDecision, .length = &Timers::Mayor}),
    Row<AnnounceMayorActionCommand>({.in = {MayorAction}, .next = &Flow::CheckMayorDecision}),
    Row<AnnounceFinalVoteResultsCommand>({.in = {FinalVote, MayorAction}, .next = &Flow::CheckEqualVoting}),
    Row<RandomPlayerExitCommand>({.in = {FinalVote, MayorAction}, .next = &Flow::WaitForLastMoveSelect}),

    // Last moves
    Row<WaitForLastMoveSelectCommand>(
        {.in = {FinalVote, MayorAction}, .afterWait = &Flow::CheckSelectedLastMove, .length = &Timers::LastMove}),
    Row<AnnounceLastMoveCommand>({.in = {LastMoveSelection}, .next = &Flow::CheckSelectedLastMove}),
    Row<WaitForVertigoSelectCommand>(
        {.in = {LastMoveSelection}, .afterWait = &Flow::CallCheckEndGame, .length = &Timers::LastMoveTarget}),
    Row<WaitForGreenPathSelectCommand>(
        {.in = {LastMoveSelection}, .afterWait = &Flow::CallCheckEndGame, .length = &Timers::LastMoveTarget}),
    Row<WaitForRedCarpetSelectCommand>(
        {.in = {LastMoveSelection}, .afterWait = &Flow::CallCheckEndGame, .length = &Timers::LastMoveTarget}),
    Row<WaitForBeautifulMindSelectCommand>(
        {.in = {LastMoveSelection}, .afterWait = &Flow::CallCheckEndGame, .length = &Timers::LastMoveTarget}),
    Row<SetVertigoOnPlayerCommand>({.in = {LastMoveSelection}, .next = &Flow::CallCheckEndGame}),
    Row<AnnounceGreenPathCommand>({.in = {LastMoveSelection}, .next = &Flow::CallCheckEndGame}),
    Row<AnnounceRedCarpetCommand>({.in = {LastMoveSelection}, .next = &Flow::CallCheckEndGame}),
    Row<AnnounceBeautifulMindCommand>({.in = {LastMoveSelection}, .next = &Flow::CallCheckEndGame}),
    Row<SetFinalShotCommand>({.in = {LastMoveSelection}, .mayRepeat = true, .next = &Flow::CallCheckEndGame}),

    // Night and day
    Row<HandleNightCommand>({.in = {DaySpeaking, InitialVote, DefenseSpeaking, FinalVote, MayorAction,
                                    LastMoveSelection, Handshake, Finish},
                             .next = &Flow::WaitForNightActions}),
    Row<WaitForNightActionsCommand>(
        {.in = {NightActions}, .afterWait = &Flow::CheckEndOfTheNight, .length = &Timers::Night}),
    Row<UpdateNightActionSelectionCommand>({.in = {NightActions}, .withinPhase = true}),
    Row<EndOfTheNightCommand>({.in = {NightActions}, .next = &Flow::HandleDayAnnouncement}),
    Row<DayAnnouncementCommand>({.in = {DayAnnouncement}, .next = &Flow::CallCheckEndGameFalse}),

    // The last three, and the end
    Row<ActivateSimVoiceCommand>(
        {.mayRepeat = true, .afterWait = &Flow::StartHandleHandshakeVote, .length = &Timers::JointSpeech}),
    Row<WaitForHandshakeCommand>(
        {.mayRepeat = true, .afterWait = &Flow::SelectHandshakeRandom, .length = &Timers::Handshake}),
    Row<AnnounceHandshakeSelectCommand>({.mayRepeat = true, .next = &Flow::CheckHandshakeState}),
    Row<AnnounceHandshakeResultCommand>({.mayRepeat = true, .next = &Flow::CallCheckEndGameFalse}),
    Row<FinishGameCommand>({.mayRepeat = true, .next = &Flow::ReportResult}),
    Row<FinishGodModeGameCommand>({.mayRepeat = true, .next = &Flow::ReportResult}),
    Row<ShowMessageGroupCommand_Photon>({.in = {Finish}, .mayRepeat = true, .withinPhase = true}),
    Row<GetChatHistoryCommand_Photon>({.in = {Finish}, .mayRepeat = true, .withinPhase = true}),

    // At any time
    Row<ChangeGameStateCommand>({.withinPhase = true}),
    Row<UpdateGodActionCommand>({.mayRepeat = true, .withinPhase = true}),
    Row<UpdateReportGodCommand>({.mayRepeat = true, .withinPhase = true}),
    Row<UpdateGodScoreCommand>({.mayRepeat = true, .withinPhase = true}),
    Row<UpdateCancelMatchReportCommand>({.mayRepeat = true, .withinPhase = true, .next = &Flow::CheckCancelMatch}),
    Row<MessageCommand>({.withinPhase = true, .fromAnySeat = true}),  // its message's row says more
};

}  // namespace

// Returns a pointer into the constant table, so nobody has to free it, or null for an opcode
// without a row. The search takes the first match, so a second row with the same opcode would
// never be found.
const CommandKind* FindCommandKind(OpCode opCode) {
    const auto found = std::ranges::find(kCommandKinds, opCode, &CommandKind::opCode);
    return found == std::end(kCommandKinds) ? nullptr : found;
}

// An unknown opcode counts as no phase command. HandleNightCommand's row leaves withinPhase unset,
// so the answer is true; SendReactCommand's sets it, so a waiting react doesn't make
// AwaitsPhaseCommand report a coming change.
bool IsPhaseCommand(OpCode opCode) {
    const CommandKind* kind = FindCommandKind(opCode);
    return kind && !kind->withinPhase;
}

}  // namespace hosted
