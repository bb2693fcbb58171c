/*
 * Lets a game master act on a running match. SeatMaster registers standing subscriptions, but the
 * game master's requests pass only between GrantActions, at the start of a speech, and
 * LetMasterStepIn, after it. Warnings and revoked votes take effect in the handler. Removals and
 * reserved speeches are merely noted in master_ and carried out later by the coroutines:
 * LetMasterStepIn after the speech, DismissAtDawn for removals put off until morning. Ratings from
 * the players gather in the same state and set the game master's coins.
 */
#include "practice/match/referee.h"

namespace practice {

using namespace match;

// A match with a game master. The referee still keeps the time and counts the votes. The game master sees all roles
// and may step in during every speech.

Story<> Referee::SeatMaster() {
    if (!led_) co_return;
    GameMasterPlayerRoleBinding binding;
    for (int seat = 0; seat < kSeats; ++seat)
        binding.PlayerRoles[seat] = At(seat).role;
    SendTo(kMaster, binding);
    ListenToMaster();
    OpenRating(true);
    co_await Wait(rules_.dawn);  // the roles turn up one by one
}

void Referee::OpenRating(bool open) {
    for (int seat = 0; seat < kSeats; ++seat)
        SendTo(seat, GameMasterScoreAvailabilityResponse{.IsAvailable = open});
}

/// `act` returns false for what the rules don't allow, and the game master is told so.
template <class R, class F> Referee::Subscription Referee::OnAction(F act) {
    return Listen<R>([=, this](int seat, const R& request) {
        if (seat != kMaster) return false;
        // Once a skip or an instant removal has ended the speech, nothing more is accepted until
        // LetMasterStepIn has dealt with it. Requests without a Target skip the check that the
        // target lives.
        bool allowed = master_.mayAct && master_.removedNow == kNobody && !master_.skipped;
        if constexpr (requires { request.Target; }) allowed = allowed && Lives(request.Target);
        if (allowed && act(request)) return true;
        SendTo(kMaster, GameMasterActionRejectedResponse());
        return false;
    });
}

/// Counts one use of a limited ability, or tells the game master that none is left.
template <class UsedUp> bool Referee::Spend(int& used, int limit) {
    // With a limit of 2, calls with used at 0 and 1 succeed; the third is refused and leaves used
    // at 2.
    if (used >= limit) {
        SendTo(kMaster, UsedUp{{.MaximumUsage = limit}});
        return false;
    }
    ++used;
    return true;
}

void Referee::ListenToMaster() {
    auto spendRemoval = [this] {
        return Spend<GameMasterUsedUpEliminationAbilityResponse>(master_.removals, rules_.master_removals);
    };
    master_.subscriptions = {
        OnAction<GameMasterPrivateWarningRequest>([this](auto& request) {
            SendTo(request.Target, GameMasterPrivateWarningResponse());
            return true;
        }),
        OnAction<GameMasterPublicWarningRequest>([this](auto& request) {
            Broadcast(GameMasterPublicWarningResponse{{.Target = request.Target}});
            return true;
        }),
        OnAction<GameMasterSkipTurnRequest>([this](auto&) {
            SendTo(speaker_, GameMasterPrivateSkippedTurnResponse());
            master_.skipped = true;
            EndPause();
            return true;
        }),
        OnAction<GameMasterRevokeVotePermissionRequest>([this](auto& request) { return RevokeVote(request.Target); }),
        OnAction<GameMasterInstantEliminationRequest>([=, this](auto& request) {
            // Spend has already told the game master that none is left, so true is returned to
            // keep OnAction from sending a rejection as well.
            if (!spendRemoval()) return true;
            master_.removedNow = request.Target;
            // Measured before the pause is ended, and turned from clock time back into the seconds
            // that Speak takes: 5 left on the clock at speed 2 are 10.
            master_.speechLeft = std::chrono::duration<double>(due_ - now_).count() * rules_.speed;
            EndPause();
            return true;
        }),
        OnAction<GameMasterNightEliminationRequest>([=, this](auto& request) {
            if (Has(master_.removedAtDawn, request.Target)) return false;
            if (spendRemoval()) master_.removedAtDawn.push_back(request.Target);
            return true;
        }),
        OnAction<GameMasterReserveChallengeSpeakingRequest>([this](auto&) {
            if (master_.reserved) return false;
            master_.reserved =
                Spend<GameMasterUsedUpChallengeAbilityResponse>(master_.speeches, rules_.master_speeches);
            if (master_.reserved) SendTo(kMaster, GameMasterReservedChallengeSpeakingResponse());
            return true;
        }),
        OnAction<GameMasterRevokeChallengeSpeakingRequest>([this](auto&) {
            // Giving a reservation back refunds its use. LetMasterStepIn clears the flag before
            // the speech is held, so a speech already given can't be refunded.
            if (!std::exchange(master_.reserved, false)) return false;
            --master_.speeches;
            SendTo(kMaster, GameMasterRevokedChallengeSpeakingResponse());
            return true;
        }),
        Listen<GameMasterScoreRequest>([this](int seat, auto& request) {
            using enum GameMasterScoreType;
            const auto score = request.Score;
            // Ratings come from players, so they bypass OnAction and are taken at any time until
            // there is a winner. A value outside these three is refused before it can enter the
            // sum.
            if (seat == kMaster || winner_ || (score != Satisfied && score != Indifferent && score != Disqualified))
                return false;
            master_.scores[seat] = int(score);  // a player's last word counts
            return true;
        }),
    };
}

bool Referee::RevokeVote(int target) {
    if (!MayVote(target)) return false;
    if (!Spend<GameMasterUsedUpRevokeVotePermissionAbilityResponse>(master_.votesRevoked, rules_.master_votes))
        return true;
    master_.withoutVote.push_back(target);
    for (int seat = kWatchers; seat < Size(); ++seat) {
        if (seat == target)
            SendTo(seat, GameMasterPrivateRevokedVotePermissionResponse());
        else
            SendTo(seat, GameMasterPublicRevokedVotePermissionResponse{{.Target = target}});
    }
    return true;
}

// CountHands and Vote both ask here, so a revoked vote is gone from shows of hands and ballots
// alike.
bool Referee::MayVote(int seat) const { return Lives(seat) && !Has(master_.withoutVote, seat); }

void Referee::GrantActions(int speaker) {
    if (!led_) return;
    master_.mayAct = true;
    SendTo(kMaster, GameMasterActionPermissionGrantedResponse{.DefaultSelectedTarget = speaker});
}

/// After a speech: carries out what the game master has asked for during it. Gives the seconds that the speaker is owed
/// when the speech was cut short for another player's sake.
Story<double> Referee::LetMasterStepIn(int speaker, int next) {
    if (!std::exchange(master_.mayAct, false)) co_return 0;
    SendTo(kMaster, GameMasterActionsPermissionRevokeResponse());
    if (std::exchange(master_.skipped, false)) co_await Wait(rules_.result);  // time to read why
    double owed = 0;
    if (const int target = std::exchange(master_.removedNow, kNobody); target != kNobody) {
        Broadcast(GameMasterInstantEliminationResponse{.DeadPlayerIds = Dead(), .Target = target});
        co_await Dismiss({target});
        // If seat 5 is removed while seat 3 has 12 seconds left, seat 3 is owed 12. A speaker who
        // was the target is owed nothing.
        if (Lives(speaker)) owed = master_.speechLeft;
    }
    // Comes after the removal, which may have decided the match; the reservation is cleared either
    // way. A speaker who is owed time is announced as next.
    if (std::exchange(master_.reserved, false) && !winner_) co_await LetMasterSpeak(owed > 0 ? speaker : next);
    co_return owed;
}

Story<> Referee::LetMasterSpeak(int next) {
    Broadcast(GameMasterChallengeSpeakingResponse{.PlayerTurnDto = {.CurrentTurn = kMaster,
                                                                    .NextTurn = next,
                                                                    .TurnStartTime = now_,
                                                                    .TurnEndTime = TimeAfter(rules_.master_speech)}});
    // No actions are granted for this speech, so the game master can end it early but not warn or
    // remove anybody.
    speaker_ = kMaster;
    auto subscription = Listen<SkippingSpeakRequestModel>([this](int who, auto&) {
        if (who == kMaster) EndPause();
        return who == kMaster;
    });
    co_await Wait(rules_.master_speech);
    speaker_ = kNobody;
}

Story<> Referee::DismissAtDawn() {
    auto targets = std::exchange(master_.removedAtDawn, {});
    // A target may have died since being named. If none is left, nothing is announced and no time
    // passes.
    std::erase_if(targets, [this](int seat) { return !Lives(seat); });
    if (targets.empty()) co_return;
    Broadcast(GameMasterNightEliminationResponse{.DeadPlayerIds = Dead(), .Targets = targets});
    co_await Dismiss(targets);
}

/// Who is put out by the game master has no last move.
Story<> Referee::Dismiss(std::vector<int> seats) {
    // All are marked before the wait and the check, so the match is judged once, on everybody who
    // remains.
    for (int seat : seats) {
        At(seat).lives = false;
        SendTo(seat, GameMasterPrivateEliminationResponse());
        SendTo(seat, PlayerDeathResponse());
    }
    co_await Wait(rules_.farewell);
    Decided();
}

void Referee::TellMasterTheEnd(const std::vector<PlayerRoleDto>& roles) {
    if (!led_) return;
    OpenRating(false);
    // Call this only once winner_ is set, as it is dereferenced here.
    SendTo(kMaster, FinishGameResponse{.rolePlayers = roles, .side = *winner_, .playerRewards = MasterReward()});
}

int Referee::MasterScore() const {
    int sum = 0;
    for (auto [seat, score] : master_.scores)
        sum += score;
    return sum;
}

MatchRewards Referee::MasterReward() const {
    constexpr int kWage = 40, kCoinsPerPoint = 2, kExperience = 40, kSeasonTokens = 6;
    // Bad ratings can eat up the wage but not go below zero: a sum of 3 gives 46 coins, while -25
    // would give -10 and so gives 0.
    return {.coin = std::max(0, kWage + kCoinsPerPoint * MasterScore()),
            .xpLevel = kExperience,
            .seasonPassToken = kSeasonTokens,
            .coEfficient = 1};
}

}  // namespace practice
