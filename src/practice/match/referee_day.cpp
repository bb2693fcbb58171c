/*
 * Runs the daytime phase of a match as coroutines on the referee. PlayDay drives it: Speak gives
 * the turns to talk, CountHands serves both the accusing round and the trial of a lone defendant,
 * and Judge hands over to AskMayor, Vote and Eliminate. A step that needs answers sends its
 * messages, subscribes to the requests it accepts, then suspends until its time runs out or a
 * handler shortens the pause. The steps share the referee's members, above all winner_, which is
 * checked again after speeches because a player can be put out in the middle of one.
 */
#include "practice/match/referee.h"

namespace practice {

using namespace match;

namespace {

constexpr int kHighestBidder = -2;  // speaks after the day's last turn, and may change until then

// Message types differ in the name of the field that holds the turn, so it is picked at compile
// time; the branch that doesn't fit is discarded.
template <class T> T WithTurn(T message, PlayerTurnDto turn) {
    if constexpr (requires { message.TurnDto; })
        message.TurnDto = turn;
    else
        message.PlayerTurnDto = turn;
    return message;
}

}  // namespace

// A day: everybody speaks in turn; raised hands bring some to trial; they defend themselves; the mayor may step in; a
// vote decides.
Story<> Referee::PlayDay() {
    daylight_ = true;
    challenges_ = rules_.challenges;
    challenged_.clear();
    // Reading the flag also clears it, so the insomnia message opens one day only, unless the flag
    // is set again.
    if (std::exchange(sleepless_, false))
        Broadcast(InsomniaAdvanceDayResponse{.Day = day_, .ChallengeRemainedCount = challenges_});
    else
        Broadcast(DayAnnouncementResponse{.Day = day_, .ChallengeRemainedCount = challenges_});
    co_await Wait(rules_.dawn);

    const bool chaos = rules_.chaos_rounds > 0;
    // With chaos rounds on, a day that starts with three skips speeches and trial and goes
    // straight to the handshake. With four the normal day runs first, and if it costs one player,
    // the check below finds three and the handshake follows on the same day.
    if (Living().size() > 3 || !chaos) {
        auto round = Round();
        std::erase(round, muted_);
        OpenAuction();
        // The auction must be open by now, as the last turn names its owner as the next speaker.
        // The list was made beforehand, so a player removed meanwhile is still in it; Speak
        // returns at once for them.
        for (std::size_t i = 0; i < round.size(); ++i)
            co_await Speak<DayPlayerSpeakingResponse>(round[i], i + 1 < round.size() ? round[i + 1] : kHighestBidder,
                                                      rules_.speaking, true);
        co_await CloseAuction();
        if (winner_) co_return;
        auto defendants = co_await Accuse();
        if (!defendants.empty()) co_await Judge(defendants);
    }
    if (!winner_ && chaos && Living().size() == 3) co_await ShakeHands();
    muted_ = kNobody;
    daylight_ = false;
}

template <class Turn> Story<> Referee::Speak(int seat, int next, double seconds, bool challenges) {
    if (!Lives(seat) || winner_) co_return;  // by the game master's doing
    // Worked out anew on each call: by the end of a speech the auction may have another owner, or
    // the next player may be gone, which gives kNobody.
    const auto nextLiving = [&] {
        const int player = next != kHighestBidder ? next : auction_ ? auction_->owner : kNobody;
        return Lives(player) ? player : kNobody;
    };
    std::vector<int> asking;
    int challenger = kNobody;
    // Decides both what the clients are shown at the start and what is accepted later. Once the
    // speaker has accepted someone, nobody else may ask.
    auto mayAsk = [&](int i) {
        return challenges && challenges_ > 0 && challenger == kNobody && Lives(i) && i != seat && i != muted_ &&
               !Has(challenged_, i);
    };
    if constexpr (std::is_same_v<Turn, DayPlayerSpeakingResponse>)
        for (int i : Living(seat))
            SendTo(i, PlayerChallengeAvailabilityResponse{.IsChallengeAvailable = mayAsk(i)});
    Broadcast(WithTurn(
        Turn(),
        {.CurrentTurn = seat, .NextTurn = nextLiving(), .TurnStartTime = now_, .TurnEndTime = TimeAfter(seconds)}));
    // Set before the game master gets permission to act, because a skip request sends its notice
    // to speaker_.
    speaker_ = seat;
    GrantActions(seat);
    {
        // The handlers refer to locals of this speech, so the subscriptions are confined to a
        // block around the wait. Below, the same seat may speak again with handlers of its own.
        Subscription subscriptions[] = {
            Listen<SkippingSpeakRequestModel>([&](int who, auto&) {
                if (who != seat) return false;
                EndPause();
                return true;
            }),
            Listen<ChallengeDemandRequest>([&](int who, auto&) {
                if (!mayAsk(who) || Has(asking, who)) return false;
                asking.push_back(who);
                Broadcast(ChallengeDemandResponse{.playerId = who});
                return true;
            }),
            Listen<ChallengeAcceptRequest>([&](int who, auto& accepted) {
                if (who != seat || challenger != kNobody || !Has(asking, accepted.challengeDemandant)) return false;
                challenger = accepted.challengeDemandant;
                Broadcast(ChallengeAcceptResponse{.playerId = challenger});
                return true;
            }),
        };
        co_await Wait(seconds);
    }
    speaker_ = kNobody;
    // A speaker interrupted for another player's removal gets the rest of the time before any
    // challenger speaks. With 12 seconds left, the same seat speaks again for 12, and if a
    // challenger was already accepted, it can't accept a second.
    if (const double owed = co_await LetMasterStepIn(seat, nextLiving()); owed > 0)
        co_await Speak<Turn>(seat, next, owed, challenges && challenger == kNobody);
    if (challenger == kNobody) co_return;
    // The budget is charged here and not on acceptance; until now challenger has kept mayAsk shut.
    // Passing false below keeps a challenge from leading to another one.
    --challenges_;
    challenged_.push_back(challenger);
    co_await Speak<Turn>(challenger, next, rules_.challenge, false);
}
template Story<> Referee::Speak<BlindDayPlayerSpeakingResponse>(int, int, double, bool);
template Story<> Referee::Speak<SpecialChallengeSpeakingResponse>(int, int, double, bool);

/// A turn for everyone's hands against one player. Gives their number.
template <class Turn, class WatchersTurn, class Demand> Story<int> Referee::CountHands(int candidate, int next) {
    std::vector<int> hands;
    // True while a person who may vote hasn't raised a hand. Seats that aren't persons don't hold
    // up the count.
    const auto isPersonAsked = [&] {
        return std::ranges::any_of(Living(candidate),
                                   [&](int i) { return isPerson_(i) && MayVote(i) && !Has(hands, i); });
    };
    const DateTime shortest = TimeAfter(rules_.hands_alone);
    const DateTime end = isPersonAsked() ? TimeAfter(rules_.hands) : shortest;

    VoteTurnResponse turn{
        .TurnDto = {.CurrentTurn = candidate, .NextTurn = next, .TurnStartTime = now_, .TurnEndTime = end}};
    SendTo(kWatchers, WatchersTurn{turn});
    for (int i = 0; i < Size(); ++i) {
        turn.IsVoteAvailable = MayVote(i) && i != candidate;
        SendTo(i, Turn{turn});
    }
    auto subscription = Listen<Demand>([&](int who, auto& demand) {
        // Where the request names its candidate, a late demand from an earlier turn is refused
        // instead of counting against the present one.
        if constexpr (requires { demand.Candidate; })
            if (demand.Candidate != candidate) return false;
        if (!MayVote(who) || who == candidate || Has(hands, who)) return false;
        Broadcast(VoteDemandResponse{.PreviousVoters = hands, .LastVoterId = who});
        hands.push_back(who);
        // After the last awaited person's vote the end is brought forward, but not before
        // shortest. If hands_alone is 2 seconds and that vote comes after 1, the turn ends at 2;
        // if it comes after 3, it ends at once.
        if (!isPersonAsked()) due_ = std::max(now_, shortest);
        return true;
    });
    co_await Pause{*this, end};
    co_return int(hands.size());
}

/// Who has to defend themselves today.
Story<std::vector<int>> Referee::Accuse() {
    Broadcast(DefenseVotingAnnouncementResponse());
    co_await Wait(rules_.vote_call);
    std::vector<int> defendants;
    auto accuse = [&](int seat) {
        Broadcast(VoteDefendantIndicatorResponse{.PreviousDefendants = defendants, .LastDefendantId = seat});
        defendants.push_back(seat);
    };
    // This seat goes to trial without a count, and the immune one can't be accused by hands, so
    // neither gets a voting turn below.
    if (Lives(accused_)) accuse(accused_);
    auto round = Round();
    std::erase_if(round, [&](int seat) { return seat == accused_ || seat == immune_; });
    for (std::size_t i = 0; i < round.size(); ++i) {
        int next = i + 1 < round.size() ? round[i + 1] : kNobody;
        int hands = co_await CountHands<DefenseVotePlayerTurnResponse, SpectatorDefenseVotePlayerTurnResponse,
                                        DefenseVoteDemandRequest>(round[i], next);
        // The candidate counts among the living here, though they can't raise a hand against
        // themselves.
        if (hands >= HandsNeeded(int(Living().size()))) accuse(round[i]);
    }
    if (int seat = std::exchange(accused_, kNobody); seat != kNobody)
        Broadcast(RemoveRedCarpetEffectResponse{{.PlayerId = seat}});
    if (int seat = std::exchange(immune_, kNobody); seat != kNobody)
        Broadcast(RemoveGreenPathEffectResponse{{.PlayerId = seat}});
    co_return defendants;
}

/// A lone defendant leaves when enough hands are raised once more. Of several, the one with most votes leaves; the lot
/// decides among equals.
Story<> Referee::Judge(std::vector<int> defendants) {
    for (std::size_t i = 0; i < defendants.size(); ++i)
        co_await Speak<DefenseSpeakingTurnResponse>(
            defendants[i], i + 1 < defendants.size() ? defendants[i + 1] : kNobody, rules_.defence, false);
    // The game master may have removed a defendant during the speeches, so the list is cut down
    // before its size decides the kind of vote. If one of two is gone, the other faces a show of
    // hands.
    std::erase_if(defendants, [this](int seat) { return !Lives(seat); });
    if (defendants.empty() || winner_) co_return;
    if (defendants.size() > 1) {
        Broadcast(MidDayEliminationVoteAnnouncementResponse());
        co_await Wait(rules_.dusk);
    }
    // AskMayor returns mayorDone_ itself, so it relies on the flag being false when it starts.
    // True means the trial is settled and no vote follows.
    if (!mayorDone_ && co_await AskMayor(defendants)) co_return;

    if (defendants.size() == 1) {
        int hands =
            co_await CountHands<NormalEliminationVotePlayerTurnResponse,
                                SpectatorNormalEliminationVotePlayerTurnResponse, NormalEliminationVoteDemandRequest>(
                defendants[0], kNobody);
        if (hands >= HandsNeeded(int(Living().size()))) co_await Eliminate(defendants[0]);
        co_return;
    }
    auto first = co_await Vote(defendants);
    if (first.empty()) co_return;
    // The lot is drawn before it is announced, because the message already carries the victim.
    // With 3, 3 and 1 votes it falls between the first two; a single leader is simply picked, and
    // no lottery is shown.
    int victim = PickRandom(first);
    if (first.size() > 1 && rules_.lottery > 0) {
        Broadcast(WithWindow(RandomExitAnnouncementResponse{.Participants = first, .Victim = victim}, now_,
                             TimeAfter(rules_.lottery)));
        co_await Wait(rules_.lottery);
    }
    co_await Eliminate(victim);
}

/// Once in a match the mayor may end a trial. Whether the mayor is still there shows only when that is done: without a
/// mayor who may decide, the table waits about as long as for a refusal.
Story<bool> Referee::AskMayor(std::vector<int> defendants) {
    const int mayor = SeatOf(RoleType::MayorRoleType);
    const bool may = mayor != kNobody && !Has(defendants, mayor);  // not in a trial of their own
    Broadcast(WithWindow(MidDayMayorDecisionMakingAnnouncementResponse(), now_, TimeAfter(rules_.mayor)));
    if (may)
        SendTo(mayor, WithTargets(WithWindow(MidDayMayorDecisionMakingPendingResponse(), now_, TimeAfter(rules_.mayor)),
                                  defendants));
    else if (mayor != kNobody)
        SendTo(mayor, MidDayMayorDecisionMakingDeniedResponse());

    // With mayor_least at 4, this wait lies between 4 and 5.4 seconds.
    const DateTime least = TimeAfter(rules_.mayor_least * std::uniform_real_distribution<>(1, 1.35)(random_));
    bool refused = false;
    int target = kNobody;
    auto mayDecide = [&](int who) { return may && who == mayor && !refused && !mayorDone_; };
    {
        Subscription subscriptions[] = {
            Listen<MayorCancelVotingRequest>([&](int who, auto&) {
                if (!mayDecide(who)) return false;
                mayorDone_ = true;
                EndPause();
                return true;
            }),
            Listen<MayorDirectEliminationRequest>([&](int who, auto& request) {
                if (!mayDecide(who) || !Has(defendants, request.TargetId)) return false;
                mayorDone_ = true;
                target = request.TargetId;
                EndPause();
                return true;
            }),
            Listen<MayorRefusingToMakeDecisionRequest>([&](int who, auto&) {
                if (!mayDecide(who)) return false;
                refused = true;
                // A refusal is held back until least, so that a quick one doesn't show that a
                // mayor was there. The two decisions end the pause at once, as their announcement
                // gives that away anyway.
                due_ = std::max(now_, least);
                return true;
            }),
        };
        co_await Pause{*this, may ? TimeAfter(rules_.mayor + rules_.late) : least};
    }
    // Silence ends like a refusal: mayorDone_ stays false, the vote goes ahead, and the mayor may
    // be asked again in a later trial.
    if (!mayorDone_)
        Broadcast(MayorRefusedMakingDecisionResponse());
    else if (target == kNobody)
        Broadcast(MayorCancelledVotingResponse());
    else
        Broadcast(MayorDirectlyEliminatedResponse{.Target = target});
    co_await Wait(mayorDone_ ? rules_.report : rules_.dawn);  // two banners, or one
    if (target != kNobody) co_await Eliminate(target);
    co_return mayorDone_;
}

/// Those who aren't on trial name one of the defendants in secret. Gives the defendants with the most votes; nobody
/// when there was no vote, but all of them when nobody is left to judge.
Story<std::vector<int>> Referee::Vote(std::vector<int> defendants) {
    auto jury = Living();
    std::erase_if(jury, [&](int i) { return Has(defendants, i) || !MayVote(i); });
    if (jury.empty()) co_return defendants;
    auto voting = WithWindow(MidDayEliminationVotingResponse{.Defendants = defendants}, now_, TimeAfter(rules_.vote));
    // A client offers the ballot to whoever is neither out nor on trial. So the game master doesn't get it, nor does a
    // player whose vote was taken.
    for (int i = kWatchers; i < kSeats; ++i) {
        voting.IsVoteAvailable = Has(jury, i);
        if (voting.IsVoteAvailable || !Lives(i) || Has(defendants, i)) SendTo(i, voting);
    }
    std::map<int, int> votes;  // by voter
    {
        auto subscription = Listen<MidDayEliminationVoteDemandRequest>([&](int who, auto& vote) {
            // The vote is stored last, after both checks, and emplace refuses a second one from
            // the same voter: the first choice stands.
            if (!Has(jury, who) || !Has(defendants, vote.Candidate) || !votes.emplace(who, vote.Candidate).second)
                return false;
            if (votes.size() == jury.size()) EndPause();
            return true;
        });
        co_await Wait(rules_.vote + rules_.late);
    }
    MidDayEliminationVoteResultResponse result;
    std::map<int, int> counts;
    // Goes through the defendants rather than the votes, so that one without votes is still listed
    // with 0.
    for (int defendant : defendants) {
        int count = int(std::ranges::count_if(votes, [&](auto& vote) { return vote.second == defendant; }));
        result.PlayerVoteDtoCollection.push_back({.PlayerId = defendant, .VoteCount = count});
        counts[defendant] = count;
    }
    Broadcast(result);
    // The pause grows with the list: with dawn at 4 and result at 2, three defendants are shown
    // for 10 seconds.
    co_await Wait(rules_.dawn + rules_.result * double(defendants.size()));
    co_return MostVoted(defendants, counts);
}

/// A player leaves the game by day, perhaps with a last move.
Story<> Referee::Eliminate(int seat) {
    // Dead() is read before this seat is marked, so the list holds only those who were out
    // earlier.
    EliminatedPlayerAnnouncementResponse announcement{.DeadPlayers = Dead(), .EliminatedPlayerId = seat};
    At(seat).lives = false;
    Broadcast(announcement);
    SendTo(seat, PlayerDeathResponse());
    co_await Wait(rules_.farewell);
    const bool chaosFollows =
        rules_.chaos_rounds > 0 && Living().size() == 3;  // at once: no vote or night is left to use a card in
    // Decided() stands first so that it runs after every elimination, whether or not a last move
    // is possible; Dismiss calls it for its effect alone.
    if (!Decided() && !cards_.empty() && !chaosFollows) co_await LastMove(seat);
}

/// Three are left, and all depends on trust: each in turn offers a hand. The two who take each other's decide the
/// match, the vavuz when one of them is theirs. Those who never agree lose the city.
Story<> Referee::ShakeHands() {
    const auto three = Living();
    for (int round = 0; round < rules_.chaos_rounds && !winner_; ++round) {
        Broadcast(WithWindow(ChaosStartedAnnouncementResponse{.InChaosPlayers = three}, now_, TimeAfter(rules_.chaos)));
        co_await Wait(rules_.chaos);
        std::map<int, int> hands;
        for (int seat : three) {
            const auto others = Living(seat);
            auto offer = WithWindow(ChaosHandshakingResponse{.PlayerId = seat, .CandidatePlayers = others}, now_,
                                    TimeAfter(rules_.handshake));
            SendTo(seat, offer);
            SendTo(kWatchers, offer);
            {
                auto subscription = Listen<ChaosHandshakingSelectionRequest>([&](int who, auto& choice) {
                    if (who != seat || !Has(others, choice.selectedPlayer)) return false;
                    if (!hands.emplace(seat, choice.selectedPlayer).second) return false;
                    EndPause();
                    return true;
                });
                co_await Wait(rules_.handshake + rules_.late);
            }
            // Does nothing if a choice came in; otherwise the lot picks one of the others. Each
            // seat thus has an entry, which the check after the loop relies on.
            hands.emplace(seat, PickRandom(others));
            Broadcast(ChaosHandshakeSelectResponse{.VoterId = seat, .CandidateId = hands[seat]});
            co_await Wait(rules_.result);
        }
        // Each gives one hand, so at most one pair can match, and one < other keeps it from being
        // taken twice. If 2 chooses 5, 5 chooses 2 and 7 chooses 2, seats 2 and 5 decide the
        // match.
        for (auto [one, other] : hands)
            if (one < other && hands[other] == one)
                winner_ = IsVavuz(At(one).role) || IsVavuz(At(other).role) ? WinnerSide::Vavuz : WinnerSide::Citizen;
        Broadcast(ChaosHandshakingResultResponse{.IsOver = winner_.has_value()});
        co_await Wait(rules_.dawn);
    }
    if (!winner_) winner_ = WinnerSide::Vavuz;
}

}  // namespace practice
