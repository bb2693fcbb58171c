#include "practice/match/hearing.h"

#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/votes.h"

namespace practice {

using namespace match;

void Hear(Mind& mind, const Message& message) {
    auto bury = [&](const auto& seats) { mind.dead.insert(seats.begin(), seats.end()); };
    Dispatch(
        message, [&](const DayPlayerSpeakingResponse& m) { mind.speaker = m.PlayerTurnDto.CurrentTurn; },
        [&](const SpecialChallengeSpeakingResponse& m) { mind.speaker = m.PlayerTurnDto.CurrentTurn; },
        [&](const DefenseSpeakingTurnResponse& m) { mind.speaker = m.TurnDto.CurrentTurn; },
        [&](const DefenseVotePlayerTurnResponse& m) { mind.VoteBegan(m.TurnDto.CurrentTurn); },
        [&](const NormalEliminationVotePlayerTurnResponse& m) { mind.VoteBegan(m.TurnDto.CurrentTurn); },
        [&](const DefenseVotingAnnouncementResponse&) { mind.TalkEnded(); },
        [&](const VoteDemandResponse& m) { mind.Voted(m.LastVoterId); },
        [&](const PlayerPingResponse& m) {
            if (m.PingType == PingType::Accuse)
                mind.Accused(m.PlayerId, m.ReceiverId);
            else
                mind.Defended(m.PlayerId, m.ReceiverId);
        },
        [&](const PlayerLikeResponse& m) { mind.Liked(m.PlayerId); },
        [&](const PlayerDislikeResponse& m) { mind.Disliked(m.PlayerId); },
        [&](const RoleDistributionResponse& m) { mind.known[std::size_t(mind.seat)] = m.Role; },
        [&](const IntroNightVisiblePlayersResponse& m) {
            for (auto& player : m.visiblePlayers)
                mind.known[std::size_t(player.PlayerId)] = player.Role;
        },
        [&](const DayAnnouncementResponse& m) { mind.DayBegan(m.Day); },
        [&](const InsomniaAdvanceDayResponse& m) { mind.DayBegan(m.Day); },
        [&](const VoteDefendantIndicatorResponse& m) {
            mind.defendants = m.PreviousDefendants;
            mind.defendants.push_back(m.LastDefendantId);
        },
        [&](const InspectionResultResponse& m) { mind.InspectionAnswered(m.IsPositive); },
        [&](const BeautifulMindResultResponse& m) {
            if (m.IsCorrect) mind.Exposed(m.PlayerId, m.Role);
        },
        [&](const EliminatedPlayerAnnouncementResponse& m) {
            bury(m.DeadPlayers);
            mind.VotedOut(m.EliminatedPlayerId);
        },
        [&](const NightEliminationResponse& m) {
            bury(m.AlreadyDeadPlayers);
            for (int who : m.NewEliminatedPlayers)
                mind.DiedAtNight(who);
        },
        [&](const GameMasterInstantEliminationResponse& m) {
            bury(m.DeadPlayerIds);
            mind.dead.insert(m.Target);
        },
        [&](const GameMasterNightEliminationResponse& m) { bury(m.Targets); },
        [&](const GameMasterChallengeSpeakingResponse&) { mind.speaker = kNobody; },
        [&](const NightActionResultResponse& m) {
            mind.silenced = m.PsychiatristMutedPlayer;
            if (m.HasDieHardRequestedInquiry)
                mind.InquiryAnswered(int(std::ranges::count_if(m.LastInquiryData.RevealedRoles, IsVavuz)));
        },
        [&](const ChaosStartedAnnouncementResponse&) { mind.offered.clear(); },
        [&](const ChaosHandshakeSelectResponse& m) { mind.offered[m.VoterId] = m.CandidateId; });
}

}  // namespace practice
