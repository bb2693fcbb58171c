/*
 * Plays one seat of the table like a person would, with delays, moods and mistakes. HandleMessage
 * lets the mind hear each message first, then passes it to the methods for talking, voting and
 * acting, which ask Decide for a choice and put the answer into plans_. Advance carries out what
 * is due. As time passes between plan and action, some actions look at the mind again before they
 * send anything. One who is dead can still rate the game master and play a last card.
 */
#include "practice/match/practice_player.h"

#include "engine/kernel/enums.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/votes.h"

namespace practice {

using namespace match;

namespace {

// Seconds of a turn
constexpr double kCue = 1.5;  // until the client has shown who speaks
constexpr double kShortestTurn = 5.5;

}  // namespace

// The mind draws its seed from random_, so random_ has to be declared before mind_ in the class.
// Emotes have a generator of their own, so that they don't shift the draws behind the decisions.
PracticePlayer::PracticePlayer(int seat, const MatchRules& rules, Temper temper, std::uint64_t seed, Act act)
    : rules_(rules),
      temper_(temper),
      random_(seed),
      act_(std::move(act)),
      mind_(seat, temper, random_()),
      emoteRandom_(~seed) {}

// Counts from the last time heard of, in now_. A delay of 3 seconds at speed 2 and pace 1 takes
// 1500 milliseconds.
void PracticePlayer::Schedule(double from, double to, std::function<void()> action) {
    plans_.emplace(now_ + foundation::TimeSpan(std::int64_t(Between(from, to) * 1000 / rules_.speed / pace_)),
                   std::move(action));
}

void PracticePlayer::Advance(DateTime now) {
    // Time doesn't run backwards here, even if a caller comes with an older one.
    now_ = std::max(now_, now);
    while (Due() <= now_) {
        // Taken out of the map before it runs, because an action may schedule others, as EndTurn
        // does. If one of those is due already, this same loop runs it.
        auto action = std::move(plans_.begin()->second);
        plans_.erase(plans_.begin());
        action();
    }
}

void PracticePlayer::SendPing(int who, PingType type) {
    if (who != kNobody) SendRequest(PlayerPingRequest{.ReceiverId = who, .PingType = type});
}

/// For the own turn, which may be cut short.
void PracticePlayer::SchedulePing(double from, double to, int who, PingType type) {
    Schedule(from, to, [=, this] {
        // Looked up when the ping is due, not when it is planned: by then the turn may have gone
        // to somebody else.
        if (mind_.speaker == mind_.seat) SendPing(who, type);
    });
}

void PracticePlayer::SendSticker() {
    if (!rules_.stickers.empty())
        SendRequest(PlayerStickerRequest{.StickerId = rules_.stickers[random_() % rules_.stickers.size()]});
}

/// A hunch looks different with each player.
void PracticePlayer::SendReason(Grounds reason) {
    const auto sticker = rules_.reasons.find(engine::EnumName(reason));
    if (sticker == rules_.reasons.end() || sticker->second.empty()) return;
    const auto& looks = sticker->second;
    // The seat picks the look, so a player shows the same reason in the same way throughout: seat
    // 5 with three looks takes the one at index 2.
    SendRequest(PlayerStickerRequest{.StickerId = looks[std::size_t(mind_.seat) % looks.size()]});
}

/// Now and then an accuser gets a tomato, and a defender a heart.
void PracticePlayer::AnswerWithEmote(const PlayerPingResponse& ping) {
    static const std::vector<std::string> kRude{"tomato", "egg", "slipper", "boxing", "soda", "bomb", "cake"};
    static const std::vector<std::string> kKind{"heart", "balloon", "kiss"};
    constexpr double kDelay = 1.2;
    // A playful of 0.5 leaves the chance from the rules as it is; a higher one raises it, a lower
    // one cuts it.
    if (std::uniform_real_distribution<>()(emoteRandom_) >= rules_.emote_chance * (0.5 + temper_.playful)) return;
    auto& names = ping.PingType == PingType::Accuse ? kRude : kKind;
    const PlayerEmoteRequest request{.EmoteName = names[emoteRandom_() % names.size()], .ReceiverId = ping.PlayerId};
    // Doesn't go through Schedule, so the delay is fixed and the pace has no part in it.
    plans_.emplace(now_ + foundation::TimeSpan(std::int64_t(kDelay * 1000 / rules_.speed)),
                   [this, request] { SendRequest(request); });
}

void PracticePlayer::HandleMessage(const Message& message, DateTime now) {
    now_ = std::max(now_, now);
    // Must come first: what follows asks the mind who speaks, who is dead and whom to suspect, and
    // would answer from the state before this message.
    Hear(mind_, message);
    // Ahead of the check for the dead, so that one who was thrown out can still give a rating.
    RateMaster(message);
    if (mind_.dead.contains(mind_.seat)) {
        UseCard(message);
        return;
    }
    TakeTurn(message);
    Converse(message);
    CastVote(message);
    DecideAsMayor(message);
    PlayChaos(message);
    FollowAuction(message);
    ActAtNight(message);
}

void PracticePlayer::TakeTurn(const Message& message) {
    const int me = mind_.seat;
    Dispatch(
        message,
        [&](const BlindDayPlayerSpeakingResponse& m) {
            if (m.PlayerTurnDto.CurrentTurn == me) Introduce();
        },
        [&](const DayPlayerSpeakingResponse& m) {
            if (m.PlayerTurnDto.CurrentTurn == me)
                Talk(false);
            else
                Listen(m.PlayerTurnDto.CurrentTurn);
        },
        [&](const DefenseSpeakingTurnResponse& m) {
            if (m.TurnDto.CurrentTurn == me) Talk(true);
        });
}

void PracticePlayer::Introduce() {
    // The sticker comes within 2 seconds and the turn ends after 3.4 at the earliest, so the two
    // can't change places.
    if (WithChance(temper_.playful)) Schedule(kCue, kCue + 0.5, [this] { SendSticker(); });
    Schedule(3.4, 4.1, [this] { SendRequest(SkippingSpeakRequestModel()); });
}

/// Challenges, accusations and defences, in anybody's turn.
void PracticePlayer::Converse(const Message& message) {
    const int me = mind_.seat;
    Dispatch(
        message, [&](const PlayerChallengeAvailabilityResponse& m) { mayChallenge_ = m.IsChallengeAvailable; },
        [&](const ChallengeDemandResponse& m) {
            // The first to ask during the own turn is remembered, and later ones are passed over.
            // Talk clears it for the next turn.
            if (mind_.speaker == me && challenger_ == kNobody) challenger_ = m.playerId;
        },
        [&](const PlayerPingResponse& m) {
            if (m.ReceiverId != me) return;
            AnswerWithEmote(m);
            // Who is pointed at by the speaker wants to answer.
            const bool hurt = m.PlayerId == mind_.speaker && m.PingType == PingType::Accuse;
            // A bold of 0.5 gives a chance of 0.55. No draw is made unless a challenge is
            // possible.
            if (hurt && mayChallenge_ && WithChance(0.3 + 0.5 * temper_.bold))
                Schedule(0.5, 1.2, [this] { SendRequest(ChallengeDemandRequest()); });
        });
}

void PracticePlayer::CastVote(const Message& message) {
    Dispatch(
        message,
        [&](const DefenseVotePlayerTurnResponse& m) {
            if (m.IsVoteAvailable) RaiseHand(m.TurnDto, false);
        },
        [&](const NormalEliminationVotePlayerTurnResponse& m) {
            if (m.IsVoteAvailable) RaiseHand(m.TurnDto, true);
        },
        [&](const MidDayEliminationVotingResponse& m) {
            if (!m.IsVoteAvailable) return;
            Schedule(1.5, 4, [this, m] {
                // The suspect is chosen when the vote is sent, so what was heard during the wait
                // still counts.
                SendRequest(MidDayEliminationVoteDemandRequest{.Candidate = Decide().Suspect(m.Defendants)});
            });
        });
}

void PracticePlayer::DecideAsMayor(const Message& message) {
    Dispatch(message, [&](const MidDayMayorDecisionMakingPendingResponse& m) {
        const int worst = Decide().Suspect(m.AvailableTargets);
        const double chance = mind_.Chance(worst);
        // Schedule divides by the pace, so multiplying by it here cancels that out: a least time
        // of 4 at pace 2 is passed on as 8 and comes out as 4 again.
        const double from = rules_.mayor_least * pace_, to = from + 2;  // the narrator, who asks, doesn't hurry
        // Three outcomes by the chance of the worst target: a high one removes the player
        // directly, a low one cancels the vote, and anything between refuses to decide.
        if (chance > Choices::kMayorRemoves) return Choose<MayorDirectEliminationRequest>(from, to, worst);
        Schedule(from, to, [this, chance] {
            if (chance < Choices::kMayorCancels)
                SendRequest(MayorCancelVotingRequest());
            else
                SendRequest(MayorRefusingToMakeDecisionRequest());
        });
    });
}

/// The last three: each offers one of the others a hand.
void PracticePlayer::PlayChaos(const Message& message) {
    Dispatch(
        message,
        [&](const ChaosStartedAnnouncementResponse&) {
            if (!IsSilenced() && WithChance(0.7))
                Schedule(2, 6, [this] { SendPing(Decide().Suspect(mind_.Others()), PingType::Accuse); });
        },
        [&](const ChaosHandshakingResponse& m) {
            if (m.PlayerId != mind_.seat) return;
            // Settled at once, while the accusation at the start of chaos is chosen when it is
            // sent.
            const int choice = Decide().Handshake(m.CandidatePlayers);
            Schedule(2, 5, [this, choice] { SendRequest(ChaosHandshakingSelectionRequest{.selectedPlayer = choice}); });
        });
}

/// My own turn: the player names a suspect and why, stands up for a friend, hears one question, and is done.
void PracticePlayer::Talk(bool defence) {
    // Forgets who asked in an earlier turn, or EndTurn could accept a question that is long over.
    challenger_ = kNobody;
    const int suspect = ChooseSuspect();
    const int trusted = ChooseFriend();
    // Who knows insists, and now and then one who only wants to be believed.
    const bool insists = mind_.Vavuz() ? WithChance(0.04 * temper_.bold) : mind_.Chance(suspect) > 0.95;
    // On defence the player points at somebody in any case; otherwise a bold of 0.5 gives a chance
    // of 0.8.
    const bool accuses = insists || defence || WithChance(0.6 + 0.4 * temper_.bold);

    // The time at which the next thing may start. Arguing moves it from 1.5 to 4.1, and two
    // repeated pings move it on to 6.7. With the first ping that makes three at the same player,
    // the number at which a listening mind takes it for knowledge.
    double at = kCue;
    if (accuses) at = Argue(at, suspect, PingType::Accuse);
    for (int again = 0; insists && again < 2; ++again, at += 1.3)
        SchedulePing(at, at + 0.1, suspect, PingType::Accuse);
    // One who accuses nobody speaks for a friend instead, so the turn isn't empty. The same player
    // is not accused and defended in one turn, and one who insists leaves it at that.
    if (trusted != suspect && !insists && (!accuses || WithChance(0.3 + 0.5 * temper_.warm)))
        at = Argue(accuses ? kCue + rules_.cooldown + 0.3 : at, trusted, PingType::Vindicate);  // a sticker's cooldown
    // A turn with one argument would be over at 4.1 and is held until 5.5, which leaves others
    // time to ask for a challenge.
    at = std::max(at, kShortestTurn);
    Schedule(at, at + 0.4, [this] { EndTurn(); });
}

/// Enough may have been said of the worst one.
int PracticePlayer::ChooseSuspect() {
    const int suspect = Decide().Suspect(mind_.Others());
    // The second choice needs a Talk above 3, a chance below 0.8 and a draw of seven in ten. A
    // nearly certain suspect is named again, however much was said.
    if (mind_.Talk(suspect) <= 3 || mind_.Chance(suspect) >= 0.8 || !WithChance(0.7)) return suspect;
    auto others = mind_.Others();
    std::erase(others, suspect);
    return Decide().Suspect(others);
}

int PracticePlayer::ChooseFriend() {
    auto mates = mind_.Others();
    std::erase_if(mates, [&](int who) { return !mind_.Mate(who); });
    // With mates at the table, half of the time one of them is picked at random. Otherwise, and
    // for one without mates, it is whoever seems most trusted among all the others.
    return !mates.empty() && WithChance(0.5) ? Decide().PickRandom(mates) : Decide().Trusted(mind_.Others());
}

/// Shows the reason as a sticker, then points at the player. Gives the time when both have been seen.
double PracticePlayer::Argue(double at, int who, PingType type) {
    constexpr double kSecondsToSee = 2.6;
    // The reason is fixed when the argument is planned, so the sticker fits the choice made at the
    // start of the turn.
    const auto reason = type == PingType::Accuse ? mind_.GroundsAgainst(who) : mind_.GroundsFor(who);
    Schedule(at, at + 0.2, [=, this] { SendReason(reason); });
    // The sticker is out by 0.2 at the latest and the ping comes from 0.6 on, so the reason is
    // seen first.
    SchedulePing(at + 0.6, at + 0.9, who, type);
    return at + kSecondsToSee;
}

/// Accepts the question of one who asked, or ends the turn.
void PracticePlayer::EndTurn() {
    // About one question in four is accepted. On acceptance the turn still has to be ended, which
    // the second request does a moment later.
    if (challenger_ == kNobody || !WithChance(0.25)) return SendRequest(SkippingSpeakRequestModel());
    SendRequest(ChallengeAcceptRequest{.challengeDemandant = challenger_});
    Schedule(0.7, 1, [this] { SendRequest(SkippingSpeakRequestModel()); });
}

void PracticePlayer::Listen(int speaker) {
    auto react = [&](double from, double to, auto request) {
        Schedule(from, to, [=, this] {
            // A late reaction would hit the next speaker, as a like or dislike names nobody.
            if (mind_.speaker == speaker) SendRequest(request);
        });
    };
    const double doubt = mind_.Grudge(speaker);
    // At most one of dislike, like and sticker comes of this, but a draw that fails goes on to the
    // next branch. A mate is liked half of the time, whatever the doubt; another player needs a
    // doubt below 0.3.
    if (doubt > 0.5 && WithChance(0.35 * temper_.bold))
        react(0.8, 2.8, PlayerDisLikeRequest());
    else if (mind_.Mate(speaker) ? WithChance(0.5) : doubt < 0.3 && WithChance(0.4 * temper_.warm))
        react(0.8, 2.8, PlayerLikeRequest());
    else if (WithChance(0.08 * temper_.playful))
        Schedule(0.8, 2.8, [this] { SendSticker(); });
    // Stands apart from the chain above, so a challenge may come on top of a reaction.
    if (mayChallenge_ && WithChance(0.06 * temper_.bold)) react(0.8, 2.4, ChallengeDemandRequest());
}

void PracticePlayer::RaiseHand(const PlayerTurnDto& turn, bool trial) {
    const int who = turn.CurrentTurn;
    Schedule(0.6, rules_.hands_alone - 0.4, [=, this] {
        // Decided when the wait is over, so hands that went up in the meantime are known. The wait
        // ends 0.4 before hands_alone, so that the hand is still in time.
        if (!Decide().RaisesHand(who, trial)) return;
        if (trial)
            SendRequest(NormalEliminationVoteDemandRequest());
        else
            SendRequest(DefenseVoteDemandRequest{.Candidate = who});
    });
}

// Takes the choice as a pointer to a method of Choices, so that it can be asked twice: first among
// everybody, then, up to day 1, without the players in spared_. If nobody else is left, the first
// choice stands.
template <class Choose> int PracticePlayer::ChooseVictim(std::vector<int> among, Choose choose) {
    const int victim = (Decide().*choose)(among);
    if (mind_.day > 1 || !spared_.contains(victim)) return victim;
    std::erase_if(among, [this](int seat) { return spared_.contains(seat); });
    return among.empty() ? victim : (Decide().*choose)(among);
}

void PracticePlayer::ActAtNight(const Message& message) {
    Dispatch(
        message,
        [&](const UseGodFatherAbilityResponse& m) {
            int target = ChooseVictim(m.AvailablePlayers, &Choices::GodfatherTarget);
            // The target stays the same either way; what changes is whether it is shot or its role
            // is guessed. The guess itself is made when the request goes out.
            if (!Decide().UsesSixthSense()) return Choose<GodFatherShotAbilityRequest>(2, 5, target);
            Schedule(3, 6, [=, this] {
                SendRequest(SixthSenseAbilityRequest{{.TargetId = target}, Decide().GuessRole(target)});
            });
        },
        [&](const UseNormalVavuzPendingShotResponse& m) {
            Choose<NormalVavuzShotAbilityRequest>(2, 5, ChooseVictim(m.AvailableTargets, &Choices::Outspoken));
        },
        [&](const UseDoctorLecterPendingShotResponse& m) {
            Choose<DoctorLecterShotAbilityRequest>(2, 5, ChooseVictim(m.AvailableTargets, &Choices::Outspoken));
        },
        [&](const UseDoctorLecterVavuzPendingHealResponse& m) {
            Choose<DoctorLecterHealAbilityRequest>(2, 5, Decide().LecterPatient(m.AvailableTargets));
        },
        [&](const UseHealAbilityResponse& m) {
            Choose<DoctorHealAbilityRequest>(2, 5, Decide().DoctorPatient(m.AvailablePlayers));
        },
        [&](const UsePsychiatristMuteAbilityResponse& m) {
            Choose<PsychiatristMuteRequest>(2, 5, Decide().Suspect(m.AvailablePlayers));
        },
        [&](const UseInspectionAbilityResponse& m) {
            Choose<DetectiveInspectionAbilityRequest>(2, 5, Decide().InspectionTarget(m.AvailablePlayers));
        },
        [&](const UseProfessionalAbilityResponse& m) {
            Choose<ProfessionalShotAbilityRequest>(2, 5,
                                                   ChooseVictim(m.AvailablePlayers, &Choices::ProfessionalTarget));
        },
        [&](const UseDieHardInquiryResponse&) {
            // An answer is sent in both cases, as one who doesn't want the inquiry skips instead.
            if (Decide().Inquires())
                Schedule(2, 6, [this] { SendRequest(DieHardInquiryExecutionRequest()); });
            else
                Schedule(2, 6, [this] { SendRequest(SkippingSpeakRequestModel()); });
        });
}

/// Most are content with the game master, until they are on the receiving end or see a player thrown out.
void PracticePlayer::RateMaster(const Message& message) {
    using enum GameMasterScoreType;
    // A rating takes a few seconds like any other action, so several may be under way after one
    // another.
    auto rate = [this](GameMasterScoreType score) {
        Schedule(2, 6, [=, this] { SendRequest(GameMasterScoreRequest{.Score = score}); });
    };
    Dispatch(
        message,
        [&](const GameMasterScoreAvailabilityResponse& m) {
            if (m.IsAvailable) rate(WithChance(0.4 + 0.5 * temper_.warm) ? Satisfied : Indifferent);
        },
        [&](const GameMasterPrivateSkippedTurnResponse&) { rate(Indifferent); },
        [&](const GameMasterPrivateRevokedVotePermissionResponse&) { rate(Disqualified); },
        [&](const GameMasterPrivateEliminationResponse&) { rate(Disqualified); },
        [&](const GameMasterInstantEliminationResponse& m) {
            // The one thrown out is told by a message of its own, handled above, so the own seat
            // is left out here. Others protest if the player seemed harmless, with a grudge below
            // 0.3.
            if (m.Target != mind_.seat && mind_.Grudge(m.Target) < 0.3) rate(Disqualified);
        });
}

/// The last move of one who is out.
void PracticePlayer::UseCard(const Message& message) {
    // Reached when the own seat is among the dead. Helpful cards go to the most trusted, the
    // others to the worst suspect.
    Dispatch(
        message,
        [&](const GreenPathSelectAPlayerResponse& m) {
            Choose<GreenPathUseRequest>(2, 4, Decide().Trusted(m.AvailablePlayers));
        },
        [&](const RedCarpetSelectAPlayerResponse& m) {
            Choose<RedCarpetUseRequest>(2, 4, Decide().Suspect(m.AvailablePlayers));
        },
        [&](const VertigoSelectAPlayerResponse& m) {
            Choose<VertigoUseRequest>(2, 4, Decide().Suspect(m.AvailablePlayers));
        },
        [&](const UsePendingFinalShotResponse& m) {
            Choose<FinalShotAttemptRequest>(2, 4, Decide().Suspect(m.AvailableTargets));
        },
        [&](const BeautifulMindUseAbilityResponse& m) {
            // The target is chosen now and the role guessed when the request is sent, 4 to 8
            // seconds on.
            int target = Decide().Suspect(m.AvailablePlayers);
            Schedule(4, 8, [=, this] {
                SendRequest(BeautifulMindUseAbilityRequest{{.TargetId = target}, Decide().GuessRole(target)});
            });
        });
}

}  // namespace practice
