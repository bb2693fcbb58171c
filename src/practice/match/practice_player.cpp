#include "practice/match/practice_player.h"

#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/votes.h"

namespace practice {

using namespace match;

PracticePlayer::PracticePlayer(int seat, const MatchRules& rules, Temper temper, std::uint64_t seed, Act act)
    : rules_(rules), temper_(temper), random_(seed), act_(std::move(act)), mind_(seat, temper, random_()) {}

void PracticePlayer::Soon(double from, double to, std::function<void()> deed) {
    plans_.emplace(now_ + foundation::TimeSpan(std::int64_t(Between(from, to) * 1000 / rules_.speed)), std::move(deed));
}

void PracticePlayer::Advance(DateTime now) {
    now_ = std::max(now_, now);
    while (Due() <= now_) {
        auto deed = std::move(plans_.begin()->second);
        plans_.erase(plans_.begin());
        deed();
    }
}

/// Feelings vary a little from one moment to the next.
int PracticePlayer::Suspect(const std::vector<int>& among) {
    std::map<int, double> grudge;
    for (int who : among)
        grudge[who] = mind_.Grudge(who) + Between(0, 0.12);
    return mind_.Most(among, [&](int who) { return grudge[who]; });
}
int PracticePlayer::Trusted(const std::vector<int>& among) {
    return mind_.Most(among, [&](int who) { return -mind_.Grudge(who); });
}

void PracticePlayer::Point(int who, PingType type) {
    if (who != kNobody) Ask(PlayerPingRequest{.ReceiverId = who, .PingType = type});
}
void PracticePlayer::Sticker() {
    if (!rules_.stickers.empty())
        Ask(PlayerStickerRequest{.StickerId = rules_.stickers[random_() % rules_.stickers.size()]});
}

void PracticePlayer::Hear(const Message& message, DateTime now) {
    now_ = std::max(now_, now);
    mind_.Hear(message);
    if (mind_.dead.contains(mind_.seat)) {
        UseCard(message);
        return;
    }
    const int me = mind_.seat;
    Sort(
        message,
        [&](const BlindDayPlayerSpeakingResponse& m) {
            if (m.PlayerTurnDto.CurrentTurn != me) return;
            if (Feels(temper_.playful)) Soon(0.8, 1.5, [this] { Sticker(); });
            Soon(2.2, 4, [this] { Ask(SkippingSpeakRequestModel()); });
        },
        [&](const PlayerChallengeAvailabilityResponse& m) { mayChallenge_ = m.IsChallengeAvailable; },
        [&](const DayPlayerSpeakingResponse& m) {
            m.PlayerTurnDto.CurrentTurn == me ? Talk(false) : Listen(m.PlayerTurnDto.CurrentTurn);
        },
        [&](const DefenseSpeakingTurnResponse& m) {
            if (m.TurnDto.CurrentTurn == me) Talk(true);
        },
        [&](const ChallengeDemandResponse& m) {
            if (mind_.speaker == me && challenger_ == kNobody) challenger_ = m.playerId;
        },
        [&](const PlayerPingResponse& m) {
            // Who is pointed at by the speaker wants to answer.
            bool hurt = m.ReceiverId == me && m.PlayerId == mind_.speaker && m.PingType == PingType::Accuse;
            if (hurt && mayChallenge_ && Feels(0.3 + 0.5 * temper_.bold))
                Soon(0.6, 1.8, [this] { Ask(ChallengeDemandRequest()); });
        },
        [&](const DefenseVotePlayerTurnResponse& m) {
            if (m.IsVoteAvailable) RaiseHand(m.TurnDto, false);
        },
        [&](const NormalEliminationVotePlayerTurnResponse& m) {
            if (m.IsVoteAvailable) RaiseHand(m.TurnDto, true);
        },
        [&](const MidDayEliminationVotingResponse& m) {
            if (m.IsVoteAvailable)
                Soon(2, 7, [this, m] { Ask(MidDayEliminationVoteDemandRequest{.Candidate = Suspect(m.Defendants)}); });
        },
        [&](const MidDayMayorDecisionMakingPendingResponse& m) {
            int worst = Suspect(m.AvailableTargets);
            double chance = mind_.Chance(worst);
            if (chance > 0.8) return Choose<MayorDirectEliminationRequest>(3, 7, worst);
            Soon(3, 7, [this, chance] {
                chance < 0.2 ? Ask(MayorCancelVotingRequest()) : Ask(MayorRefusingToMakeDecisionRequest());
            });
        },
        [&](const ChaosStartedAnnouncementResponse&) {
            if (Feels(0.7)) Soon(2, 6, [this] { Point(Suspect(mind_.Others()), PingType::Accuse); });
        },
        [&](const ChaosHandshakingResponse& m) {
            if (m.PlayerId != me) return;
            // The vavuz take any hand that is held out; the others the one they fear less, in doubt the one held out.
            int choice = mind_.Most(m.CandidatePlayers, [&](int who) {
                double held_out = mind_.offered.contains(who) && mind_.offered.at(who) == me ? 1 : 0;
                return mind_.Vavuz() ? held_out - mind_.says[std::size_t(who)][std::size_t(me)] * 0.1
                                     : held_out * 0.05 - mind_.Chance(who);
            });
            Soon(2, 5, [this, choice] { Ask(ChaosHandshakingSelectionRequest{.selectedPlayer = choice}); });
        }) ||
        (ActAtNight(message), true);
}

/// My own turn: the player points at whom they suspect, perhaps stands up for a friend, hears one question, and is
/// done.
void PracticePlayer::Talk(bool defence) {
    challenger_ = kNobody;
    const double length = Between(5, 8) + 3 * temper_.bold;
    int suspect = Suspect(mind_.Others());
    if (mind_.Talk(suspect) > 3 && mind_.Chance(suspect) < 0.8 && Feels(0.7)) {  // enough was said of that one
        auto others = mind_.Others();
        std::erase(others, suspect);
        suspect = Suspect(others);
    }
    // Who knows insists, and now and then one who only wants to be believed.
    const bool insists = mind_.Vavuz() ? Feels(0.04 * temper_.bold) : mind_.Chance(suspect) > 0.95;
    if (insists) {
        for (double at : {1.0, 4.4, 7.8})
            Soon(at, at + 0.2, [=, this] { Point(suspect, PingType::Accuse); });
        return Soon(9, 10, [this] { Ask(SkippingSpeakRequestModel()); });
    }
    if (defence || mind_.Grudge(suspect) > 0.55 - 0.25 * temper_.bold)
        Soon(1, 1.8, [=, this] { Point(suspect, PingType::Accuse); });
    else if (Feels(temper_.playful))
        Soon(1, 1.8, [this] { Sticker(); });
    int trusted = Trusted(mind_.Others());
    if (auto mates = mind_.Others(); mind_.Vavuz() && Feels(0.6)) {
        std::erase_if(mates, [&](int who) { return !mind_.Mate(who); });
        if (!mates.empty()) trusted = Any(mates);
    }
    if (trusted != suspect && Feels(0.3 + 0.5 * temper_.warm))
        Soon(4.9, 5.4, [=, this] { Point(trusted, PingType::Vindicate); });
    Soon(length, length, [this] {
        if (challenger_ != kNobody && Feels(0.75)) Ask(ChallengeAcceptRequest{.challengeDemandant = challenger_});
        Soon(0.7, 1, [this] { Ask(SkippingSpeakRequestModel()); });
    });
}

void PracticePlayer::Listen(int speaker) {
    auto react = [&](double from, double to, auto request) {
        Soon(from, to, [=, this] {
            if (mind_.speaker == speaker) Ask(request);
        });
    };
    const double doubt = mind_.Grudge(speaker);
    if (doubt > 0.5 && Feels(0.35 * temper_.bold))
        react(1.5, 6, PlayerDisLikeRequest());
    else if (mind_.Mate(speaker) ? Feels(0.5) : doubt < 0.3 && Feels(0.4 * temper_.warm))
        react(1.5, 6, PlayerLikeRequest());
    else if (Feels(0.08 * temper_.playful))
        Soon(1, 5, [this] { Sticker(); });
    if (int sure = Suspect(mind_.Others()); mind_.Chance(sure) > 0.9 && mind_.Talk(sure) < 8 && Feels(0.15))
        Soon(2, 6, [=, this] { Point(sure, PingType::Accuse); });
    if (mayChallenge_ && Feels(0.06 * temper_.bold)) react(1, 4, ChallengeDemandRequest());
}

/// Everybody has some they would like to hear, and many go along when hands are up already.
void PracticePlayer::RaiseHand(const PlayerTurnDto& turn, bool trial) {
    const int who = turn.CurrentTurn;
    Soon(0.6, rules_.hands - 0.6, [=, this] {
        auto others = mind_.Others();
        auto worse = std::ranges::count_if(others, [&](int other) { return mind_.Grudge(other) > mind_.Grudge(who); });
        double rank = double(worse) / double(others.size());  // 0 is the worst
        double urge = trial ? 2.2 * mind_.Grudge(who) - 0.25 : 0.85 - 2.3 * rank;
        urge += 0.13 * mind_.hands * (1.2 - temper_.steady);
        if (!Feels(urge)) return;
        if (trial)
            Ask(NormalEliminationVoteDemandRequest());
        else
            Ask(DefenseVoteDemandRequest{.Candidate = who});
    });
}

RoleType PracticePlayer::GuessRole(int who) {
    if (auto known = mind_.known[std::size_t(who)]; known != RoleType::None) return known;
    std::vector<RoleType> left;
    for (RoleType role : kRoles)
        if (role != mind_.Role() && IsVavuz(role) == (mind_.Chance(who) > 0.5)) left.push_back(role);
    return left[random_() % left.size()];
}

void PracticePlayer::ActAtNight(const Message& message) {
    auto outspoken = [&](int who) {  // whom the vavuz would fear
        double voice = 0;
        for (double word : mind_.says[std::size_t(who)])
            voice += std::abs(word);
        return voice * 0.08 - mind_.Chance(who);
    };
    Sort(
        message,
        [&](const UseGodFatherAbilityResponse& m) {
            int target = Feels(0.3) ? mind_.Most(m.AvailablePlayers, outspoken) : Any(m.AvailablePlayers);
            if (!Feels(0.12)) return Choose<GodFatherShotAbilityRequest>(3, 9, target);
            Soon(5, 11,
                 [=, this] { Ask(SixthSenseAbilityRequest{{.TargetId = target}, RoleType::DetectiveRoleType}); });
        },
        [&](const UseNormalVavuzPendingShotResponse& m) {
            Choose<NormalVavuzShotAbilityRequest>(3, 9, mind_.Most(m.AvailableTargets, outspoken));
        },
        [&](const UseDoctorLecterPendingShotResponse& m) {
            Choose<DoctorLecterShotAbilityRequest>(2, 6, mind_.Most(m.AvailableTargets, outspoken));
        },
        [&](const UseDoctorLecterVavuzPendingHealResponse& m) {
            Choose<DoctorLecterHealAbilityRequest>(
                2, 7, mind_.Most(m.AvailableTargets, [&](int who) { return mind_.Chance(who); }));
        },
        [&](const UseHealAbilityResponse& m) {
            Choose<DoctorHealAbilityRequest>(
                3, 9, Feels(0.75) ? mind_.Most(m.AvailablePlayers, outspoken) : Any(m.AvailablePlayers));
        },
        [&](const UsePsychiatristMuteAbilityResponse& m) {
            Choose<PsychiatristMuteRequest>(3, 9, Suspect(m.AvailablePlayers));
        },
        [&](const UseInspectionAbilityResponse& m) {
            auto unknown = m.AvailablePlayers;
            std::erase_if(unknown, [&](int who) { return inspected_.contains(who); });
            int target = unknown.empty() ? Any(m.AvailablePlayers) : Suspect(unknown);
            inspected_.insert(target);
            mind_.Inspected(target);
            Choose<DetectiveInspectionAbilityRequest>(3, 8, target);
        },
        [&](const UseProfessionalAbilityResponse& m) {
            int target = Suspect(m.AvailablePlayers);
            bool sure = mind_.Chance(target) > 0.95 - 0.1 * temper_.bold;
            Choose<ProfessionalShotAbilityRequest>(3, 10, sure ? target : kNobody);
        },
        [&](const UseDieHardInquiryResponse&) {
            if (mind_.day > 1 && Feels(0.7)) Soon(2, 6, [this] { Ask(DieHardInquiryExecutionRequest()); });
        });
}

/// The last move of one who is out.
void PracticePlayer::UseCard(const Message& message) {
    Sort(
        message,
        [&](const GreenPathSelectAPlayerResponse& m) {
            Choose<GreenPathUseRequest>(3, 7, Trusted(m.AvailablePlayers));
        },
        [&](const RedCarpetSelectAPlayerResponse& m) {
            Choose<RedCarpetUseRequest>(3, 7, Suspect(m.AvailablePlayers));
        },
        [&](const VertigoSelectAPlayerResponse& m) { Choose<VertigoUseRequest>(3, 7, Suspect(m.AvailablePlayers)); },
        [&](const UsePendingFinalShotResponse& m) {
            Choose<FinalShotAttemptRequest>(3, 7, Suspect(m.AvailableTargets));
        },
        [&](const BeautifulMindUseAbilityResponse& m) {
            int target = Suspect(m.AvailablePlayers);
            Soon(4, 8, [=, this] { Ask(BeautifulMindUseAbilityRequest{{.TargetId = target}, GuessRole(target)}); });
        });
}

}  // namespace practice
