/*
 * Keeps one player's running suspicion of the others and turns it into figures. Messages come in
 * through HandleMessage, which notes who speaks, who is dead and which roles are known, and hands
 * pings, likes, dislikes and votes to Said. Said files them in says and moves the doubts, weighted
 * by Trust, which itself follows from the doubts so far, so the order of messages matters. When
 * something about a player comes out, Learn goes back over says and settles who had been right.
 */
#include "practice/match/mind.h"

#include <cmath>
#include <random>

#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/votes.h"

namespace practice {

using namespace match;

// The player's id is the whole seed, so the same player has the same temper in each match. The
// four draws run from left to right, so a change in their order changes everybody's character.
Temper Temper::Of(std::int64_t player) {
    std::mt19937_64 random(std::uint64_t(player) * 2654435761);
    std::uniform_real_distribution<> any(0.1, 0.9);
    return {any(random), any(random), any(random), any(random)};
}

// First impressions differ with the seed, so that players with the same information don't all
// suspect the same one. A doubt of 0.5 makes a chance of 0.45, one of -0.5 makes 0.23.
Mind::Mind(int seat, Temper temper, std::uint64_t seed) : seat(seat), temper_(temper) {
    std::mt19937_64 random(seed);
    std::normal_distribution<> impression(0, 0.5);
    for (auto& doubt : doubt_)
        doubt = impression(random);
}

std::vector<int> Mind::Others() const {
    std::vector<int> others;
    for (int i = 0; i < kSeats; ++i)
        if (i != seat && !dead.contains(i)) others.push_back(i);
    return others;
}

double Mind::Chance(int who) const {
    // A known role settles it, but not for the vavuz: they go on with their doubts, as if they
    // knew no more than the table.
    if (!Vavuz() && known[std::size_t(who)] != RoleType::None) return IsVavuz(known[std::size_t(who)]) ? 1 : 0;
    return 1 / (1 + std::exp(0.7 - doubt_[std::size_t(who)]));  // three in nine to begin with
}

/// The vavuz go along with the table, and are a little softer on their own: who fights for friends is found out.
double Mind::Grudge(int who) const { return Mate(who) ? 0.92 * Chance(who) : Chance(who); }

// From full trust at a chance of one in nine down to none at two in three; the usual third gives
// 0.6. The own voice counts for nothing, so that no player is swayed by itself.
double Mind::Trust(int who) const { return who == seat ? 0 : std::clamp(1.2 - 1.8 * Chance(who), 0.0, 1.0); }

void Mind::Said(int who, int of, double against) {
    vocal_.insert(who);
    // Kept for the whole match and above zero for an accusation, below it for support. Learn and
    // Covers read it later.
    says[std::size_t(who)][std::size_t(of)] += against;
    if (of == seat)
        Doubt(who, 0.4 * against);
    else
        // Each further voice counts less.
        Doubt(of, against * (0.25 + 0.45 * (1 - temper_.steady)) * Trust(who) / (1 + 0.6 * double(heard_[of]++)));
}

/// Two who always stand up for each other may have a reason.
void Mind::Covers(int who, int whom, double doubt) {
    // It takes two: nothing happens until the other one has spoken up as well. A single like, at
    // -0.15, is enough for that.
    if (says[std::size_t(whom)][std::size_t(who)] > -0.1) return;
    Doubt(who, doubt);
    Doubt(whom, doubt);
}

// Takes vavuz from -1, surely city, to 1, surely vavuz. With -0.8, one who had pointed at the
// player once gains a doubt of 0.56, and one who had defended the player loses some. The clamp
// keeps a single noisy player from outweighing the rest.
void Mind::Learn(int who, double vavuz) {
    for (int i = 0; i < kSeats; ++i) {
        Doubt(i, -0.7 * vavuz * std::clamp(says[std::size_t(i)][std::size_t(who)], -2.0, 2.0));
        if (vavuz < 0)
            Doubt(i, std::clamp(says[std::size_t(who)][std::size_t(i)], -2.0, 2.0));  // an honest voice, it turns out
    }
}

void Mind::HandleMessage(const Message& message) {
    auto turn = [this](const PlayerTurnDto& turn) { speaker = turn.CurrentTurn; };
    auto vote = [this](const PlayerTurnDto& turn) {
        candidate = turn.CurrentTurn;
        // The hands are counted for each candidate anew.
        hands = 0;
    };
    Dispatch(
        message, [&](const DayPlayerSpeakingResponse& m) { turn(m.PlayerTurnDto); },
        [&](const SpecialChallengeSpeakingResponse& m) { turn(m.PlayerTurnDto); },
        [&](const DefenseSpeakingTurnResponse& m) { turn(m.TurnDto); },
        [&](const DefenseVotePlayerTurnResponse& m) { vote(m.TurnDto); },
        [&](const NormalEliminationVotePlayerTurnResponse& m) { vote(m.TurnDto); },
        [&](const DefenseVotingAnnouncementResponse&) {
            // A player who stayed silent may be hiding something.
            for (int who : Others())
                if (!vocal_.contains(who)) Doubt(who, 0.15);
        },
        [&](const VoteDemandResponse& m) {
            ++hands;
            if (candidate != kNobody) Said(m.LastVoterId, candidate, 0.3);
        },
        [&](const PlayerPingResponse& m) {
            const bool accuses = m.PingType == PingType::Accuse;
            // Any ping that doesn't accuse counts as support, and a little less than an accusation
            // does.
            Said(m.PlayerId, m.ReceiverId, accuses ? 1 : -0.8);
            if (!accuses) Covers(m.PlayerId, m.ReceiverId, 0.5);
            // Who insists seems to know something.
            if (accuses && ++insists_[{m.PlayerId, m.ReceiverId}] == 3) Doubt(m.ReceiverId, 3.2 * Trust(m.PlayerId));
        },
        [&](const PlayerLikeResponse& m) {
            // A like names no receiver here, so it is taken to be for the speaker, and dropped
            // when there is none.
            if (speaker != kNobody) {
                Said(m.PlayerId, speaker, -0.15);
                Covers(m.PlayerId, speaker, 0.18);
            }
        },
        [&](const PlayerDislikeResponse& m) {
            if (speaker != kNobody) Said(m.PlayerId, speaker, 0.15);
        },
        [&](const RoleDistributionResponse& m) { known[std::size_t(seat)] = m.Role; },
        [&](const IntroNightVisiblePlayersResponse& m) {
            for (auto& player : m.visiblePlayers)
                known[std::size_t(player.PlayerId)] = player.Role;
        },
        [&](const DayAnnouncementResponse& m) {
            day = m.Day;
            // What was heard today is forgotten, so that first voices have their full weight
            // again. The doubts and says stay.
            defendants.clear();
            heard_.clear();
            insists_.clear();
            vocal_.clear();
        },
        [&](const InsomniaAdvanceDayResponse& m) {
            day = m.Day;
            defendants.clear();
            heard_.clear();
            insists_.clear();
            vocal_.clear();
        },
        [&](const VoteDefendantIndicatorResponse& m) {
            defendants = m.PreviousDefendants;
            defendants.push_back(m.LastDefendantId);
        },
        [&](const InspectionResultResponse& m) {
            // From a neutral doubt, a positive result lifts the chance above 0.99, while a
            // negative one leaves about 0.1.
            if (inspected_ != kNobody) Doubt(inspected_, m.IsPositive ? 8 : -1.5);
        },
        [&](const BeautifulMindResultResponse& m) {
            if (!m.IsCorrect) return;
            known[std::size_t(m.PlayerId)] = m.Role;
            Learn(m.PlayerId, IsVavuz(m.Role) ? 1 : -1);
        },
        [&](const EliminatedPlayerAnnouncementResponse& m) {
            dead.insert(m.DeadPlayers.begin(), m.DeadPlayers.end());
            dead.insert(m.EliminatedPlayerId);
            votedOut_.insert(m.EliminatedPlayerId);
        },
        [&](const NightEliminationResponse& m) {
            // Those already dead are just noted; Learn runs for the new ones, or the same death
            // would count again.
            dead.insert(m.AlreadyDeadPlayers.begin(), m.AlreadyDeadPlayers.end());
            for (int who : m.NewEliminatedPlayers) {
                dead.insert(who);
                // A death at night is mostly the work of the vavuz.
                Learn(who, -0.8);
            }
        },
        [&](const GameMasterInstantEliminationResponse& m) {
            dead.insert(m.DeadPlayerIds.begin(), m.DeadPlayerIds.end());
            dead.insert(m.Target);
        },
        [&](const GameMasterNightEliminationResponse& m) { dead.insert(m.Targets.begin(), m.Targets.end()); },
        [&](const GameMasterChallengeSpeakingResponse&) { speaker = kNobody; },
        [&](const NightActionResultResponse& m) {
            // Without anybody voted out there is nobody to judge, and the share below would divide
            // by zero.
            if (!m.HasDieHardRequestedInquiry || votedOut_.empty()) return;
            auto vavuz = double(std::ranges::count_if(m.LastInquiryData.RevealedRoles, IsVavuz));
            // The inquiry gives roles without names, so those voted out share the result: none of
            // two gives -1, one of two gives 0 and teaches nothing, two of two give 1. Emptying
            // the set leaves the next inquiry to later votes.
            double share = std::min(1.0, vavuz / double(votedOut_.size()));
            for (int who : std::exchange(votedOut_, {}))
                Learn(who, 2 * share - 1);
        },
        [&](const ChaosStartedAnnouncementResponse&) { offered.clear(); },
        [&](const ChaosHandshakeSelectResponse& m) { offered[m.VoterId] = m.CandidateId; });
}

}  // namespace practice
