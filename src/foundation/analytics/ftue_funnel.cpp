/*
 * Turns the hooks that the game calls into funnel events, and lets a state stored on the device
 * decide which of them count. Numbered steps go through Step, which remembers what was sent; exits
 * and failures go straight to Send and may repeat. The current match, the start of a search and
 * the moment the game was left live in FunnelRun and end with the process. Functions load their
 * own copy of State, so changes must be saved before calling another function that loads it, and a
 * copy held across such a call is stale.
 */
#include "foundation/analytics/ftue_funnel.h"

#include <cmath>

#include "engine/device/store.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/loop.h"
#include "engine/kernel/record.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"

using namespace foundation;
using engine::Json;

namespace analytics {
namespace {

constexpr auto kPrefsKeyBase = "FtueFunnel.State.v2";
constexpr std::int64_t kHour = 3600;
// In seconds, like the times it is compared with: 7 * 24 * 3600 = 604800.
constexpr std::int64_t kFunnelLifetime = 7 * 24 * kHour;
constexpr std::int64_t kNewAccountWindow = 24 * kHour;
/// Messages that were on their way when the player left the game don't mean that the player is back.
constexpr double kSecondsToCountAsBack = 3;

std::int64_t NowUtc() { return Utility::GetUtcTime(Utility::GetDateTimeUtc()); }

/// A GUID in its lower-case form with hyphens; any other id as it is.
std::string NormalizeId(const std::string& id) {
    constexpr std::size_t kGuidDigits = 32;
    std::string digits = engine::Lower(engine::Trimmed(id, "{}()"));
    std::erase(digits, '-');
    if (digits.size() != kGuidDigits || digits.find_first_not_of("0123456789abcdef") != digits.npos) return id;
    // Positions in the finished text, in rising order: each one already counts the hyphens put in
    // before it, which gives groups of 8, 4, 4, 4 and 12 digits.
    for (std::size_t hyphen : {8, 13, 18, 23})
        digits.insert(hyphen, 1, '-');
    return digits;
}

/// What is known of the player who is followed, as it is stored on the device.
struct State {
    bool firstOpenSent = false;
    bool enrolled = false;
    // Final: nothing here sets it back, and a closed state can't be enrolled again.
    bool closed = false;
    std::string accountId;
    std::int64_t enrolledAtUnix = 0;
    std::vector<std::string> sentSteps;
    std::string match1Id, match2Id;  // the first two that were found
    std::string pendingAppClosedMatchId;
    FIELDS(firstOpenSent, enrolled, closed, accountId, enrolledAtUnix, sentSteps, match1Id, match2Id,
           pendingAppClosedMatchId)

    static State Load() {
        const std::string stored = engine::Preferences::Text(kPrefsKeyBase);
        if (stored.empty()) return {};
        try {
            return engine::FromJson<State>(Json::Parse(stored));
        } catch (const std::exception& e) {
            LogWarning("[FtueFunnel] The stored state can't be read: {}", e.what());
            // Unreadable text counts as no state at all, so the player is then treated as one who
            // was never followed.
            return {};
        }
    }
    void Save() { engine::Preferences::Set(kPrefsKeyBase, engine::ToJson(*this).Text()); }
    void Close(const std::string& why) {
        if (closed) return;
        // The mark goes too, so that no exit from a match is left to report once the funnel is
        // over.
        pendingAppClosedMatchId.clear();
        closed = true;
        Save();
        LogInfo("[FtueFunnel] Funnel closed: {}", why);
    }
    // More than a query: it closes and saves the state when another account is signed in or the
    // week is over. If either account id is empty the accounts are not compared, and only the age
    // decides.
    bool IsActive() {
        if (!enrolled || closed) return false;
        const std::string& account = Data<UUID>();
        if (!account.empty() && !accountId.empty() && account != accountId)
            Close("another account signed in");
        else if (NowUtc() - enrolledAtUnix > kFunnelLifetime)
            Close("7 days passed");
        return !closed;
    }
};

struct LiveMatch {
    std::string id;
    int myLogicalId = -1;
    bool isModerator = false;
    int lastDay = 0;
    bool daySeen = false;
    bool eliminated = false;
    bool eliminationReported = false;
    bool finished = false;
};

/// What the funnel knows for this run of the game only.
struct FunnelRun final : StateService<FunnelRun> {
    std::optional<LiveMatch> liveMatch;
    std::optional<std::int64_t> matchmakingStartedUtc;  // milliseconds
    // On the loop's real-time clock in seconds, so it can only be compared with that clock and not
    // with the UTC times above.
    std::optional<double> appLeftAtRealtime;
};

void Send(const std::string& id, std::optional<float> value = {}) {
    LogInfo("[FtueFunnel] {}{}", id, value ? fmt::format(" value={:.1f}", *value) : "");
    Raise(value ? FtueFunnelEvent(id, *value) : FtueFunnelEvent(id), nullptr);
}

/// 1 or 2 for the first two matches of a player who is followed, else 0.
int SlotOf(const std::string& matchId) {
    // Ids are stored in normalized form, so the incoming one is normalized before it is compared.
    // A funnel that has closed gives 0 even for a match it knows, so reports must go out before
    // Close.
    State state = State::Load();
    if (matchId.empty() || !state.IsActive()) return 0;
    const std::string id = NormalizeId(matchId);
    if (id == state.match1Id) return 1;
    return id == state.match2Id ? 2 : 0;
}

/// Sends "WHAT:Match1" or "WHAT:Match2", or nothing for any other match.
void SideOfMatch(const std::string& what, const std::string& matchId, const std::string& details = "") {
    if (const int slot = SlotOf(matchId)) Send(fmt::format("{}:Match{}{}", what, slot, details));
}

void ClearPendingMark(const std::string& matchId) {
    State state = State::Load();
    // A mark for a different match stays, since news of this one says nothing about that one.
    if (state.pendingAppClosedMatchId != matchId) return;
    state.pendingAppClosedMatchId.clear();
    state.Save();
}

/// The record of the match that a hook is about; null for an empty id.
LiveMatch* Live(const std::string& matchId) {
    if (matchId.empty()) return nullptr;
    FunnelRun& run = FunnelRun::Get();
    const std::string id = NormalizeId(matchId);
    // Another id starts a fresh record, so the day, the player's id and the elimination flags of
    // the former match can't leak into this one.
    if (!run.liveMatch || run.liveMatch->id != id) run.liveMatch = LiveMatch{.id = id};
    const bool justLeft =
        run.appLeftAtRealtime && engine::Loop::Get().real.now - *run.appLeftAtRealtime <= kSecondsToCountAsBack;
    // A message is a sign that the player is back, except shortly after leaving: left at 100.0, a
    // message at 102.5 keeps the mark, one at 104.0 clears it.
    if (!justLeft) ClearPendingMark(id);
    // Points into the run's single record, so it is good only until that is replaced or reset.
    return &*run.liveMatch;
}

void ReportElimination(const LiveMatch& match, EliminationReason reason) {
    // The last day seen is part of the name: elimination by Night on day 2 of the first match
    // gives "Info:Eliminated:Match1_Night_D2".
    SideOfMatch("Info:Eliminated", match.id, fmt::format("_{}_D{}", engine::EnumName(reason), match.lastDay));
    if (reason == EliminationReason::Moderator) SideOfMatch("Exit:KickedByModerator", match.id);
    if (reason == EliminationReason::Inactivity) SideOfMatch("Exit:InactivityEliminated", match.id);
}

void ReportUnknownEliminationIfNeeded(LiveMatch& match) {
    // Covers a death whose reason never arrived. The flag is set before sending, so finishing the
    // match and then leaving it reports one elimination, not two.
    if (!match.eliminated || match.eliminationReported) return;
    match.eliminationReported = true;
    ReportElimination(match, EliminationReason::Unknown);
}

/// How long the player has waited for a match, in seconds with one decimal. Each wait is given once.
std::optional<float> TakeMatchmakingWait() {
    const auto since = std::exchange(FunnelRun::Get().matchmakingStartedUtc, std::nullopt);
    if (!since) return {};
    // A clock that was set back gives 0 instead of a negative wait. For 12340 ms this is 123.4
    // tenths, rounded to 123 and returned as 12.3.
    const double tenths = double(std::max<std::int64_t>(0, engine::UnixMillis() - *since)) / 100;
    return float(std::nearbyint(tenths) / 10);
}

bool HasSavedAccount() { return !Data<PasswordToken>().empty(); }

/// Empty for an account that was just made, else why it is none.
std::string WhyNotNew(const Json& player) {
    if (player.IsNull()) return "no response";
    if (!player.Has("created_time")) return "no created_time";
    const std::int64_t age = NowUtc() - player.Get("created_time", std::int64_t(0));
    // The absolute value allows for a device clock behind the server's, but only up to the same 24
    // hours. An age of 90000 seconds is refused as "created 25.0h ago".
    if (std::abs(age) > kNewAccountWindow) return fmt::format("created {:.1f}h ago", double(age) / kHour);
    int games = 0;
    for (auto count : {"vavuz_wins", "city_wins", "vavuz_loses", "city_loses"})
        games += player.Get(count, 0);
    return games < 1 ? "" : std::to_string(games) + " games on record";
}

}  // namespace

void FtueFunnel::Step(const std::string& step, std::optional<float> value) {
    State state = State::Load();
    if (!state.IsActive() || std::ranges::count(state.sentSteps, step)) return;
    // Recorded and saved before the event is raised, so a listener that leads back to the same
    // step finds it already sent.
    state.sentSteps.push_back(step);
    state.Save();
    Send(step, value);
}

void FtueFunnel::OnGameOpened() {
    State state = State::Load();
    // A device that already holds an account is not a first start, and the flag stays unset for
    // it.
    if (state.firstOpenSent || HasSavedAccount()) return;
    state.firstOpenSent = true;
    state.Save();
    Send("01_FirstOpen");
}

void FtueFunnel::OnSignupErrorShown() {
    if (!HasSavedAccount()) Send("Fail:Signup");
}

void FtueFunnel::OnGuestSignupSucceeded(const Json& player) {
    State state = State::Load();
    // Only the first guest sign-up on a device is judged; later ones neither restart the week nor
    // change the followed account.
    if (state.enrolled || state.closed) return;
    if (const std::string why = WhyNotNew(player); !why.empty()) {
        LogInfo("[FtueFunnel] Account is not new ({}); not entering the funnel.", why);
        // Stored as closed, so this device is not considered again at a later sign-up.
        state.closed = true;
        state.Save();
        return;
    }
    state.enrolled = true;
    state.accountId = Data<UUID>();
    state.enrolledAtUnix = NowUtc();
    state.Save();
    engine::Preferences::Flush();  // a game that is killed now must still know its new player
    // Step loads the state anew and would drop this step if the enrolment had not been saved
    // above.
    Step("02_AccountCreated");
}

void FtueFunnel::OnProfileFailed(const std::string& type) {
    if (IsNewUserInFunnel()) Send("Fail:Profile:" + type);
}

void FtueFunnel::OnMatchmakingStarted() { FunnelRun::Get().matchmakingStartedUtc = engine::UnixMillis(); }

void FtueFunnel::LeaveMatchmaking(const std::string& how) {
    // Taken before the checks, so that a wait that isn't reported can't be added to the next
    // search.
    const auto wait = TakeMatchmakingWait();
    State state = State::Load();
    // The match being waited for has no id yet, so its number follows from the slots already
    // filled: none means Match1, one means Match2. With both filled nothing is sent.
    if (state.IsActive() && state.match2Id.empty()) Send(how + (state.match1Id.empty() ? ":Match1" : ":Match2"), wait);
}

void FtueFunnel::OnMatchFound(const std::string& matchId) {
    const auto wait = TakeMatchmakingWait();
    const std::string id = NormalizeId(matchId);
    State state = State::Load();
    // Finding the first match again must not fill the second slot, and with both slots filled
    // further matches are ignored.
    if (!state.IsActive() || id.empty() || !state.match2Id.empty() || state.match1Id == id) return;
    const bool first = state.match1Id.empty();
    (first ? state.match1Id : state.match2Id) = id;
    // Must come before Step, which saves its own copy of the state and would otherwise not have
    // the new id.
    state.Save();
    Step(first ? "10_MatchFound" : "16_SecondMatchFound", wait);
}

void FtueFunnel::OnMatchJoined(const std::string& matchId, int myLogicalId, bool isModerator) {
    LiveMatch* match = Live(matchId);
    if (!match) return;
    match->myLogicalId = myLogicalId;
    match->isModerator = isModerator;
}

void FtueFunnel::OnMatchStarted(const std::string& matchId) {
    // Live is called for any match, not just the first, because it also renews the run's record
    // and clears the mark of a closed game.
    if (Live(matchId) && SlotOf(matchId) == 1) Step("11_MatchStarted");
}

void FtueFunnel::OnDayStarted(const std::string& matchId, int day) {
    LiveMatch* match = Live(matchId);
    if (!match) return;
    match->daySeen = true;
    // Days may arrive out of order when messages are replayed, so the highest one is kept.
    match->lastDay = std::max(match->lastDay, day);
}

void FtueFunnel::OnNightStarted(const std::string& matchId) {
    const LiveMatch* match = Live(matchId);
    // A night that comes before any day doesn't complete the first day; OnDayStarted must have
    // been seen for this match.
    if (match && match->daySeen && SlotOf(matchId) == 1) Step("12_FirstDayDone");
}

void FtueFunnel::OnPlayersEliminated(const std::string& matchId, const std::vector<int>& playerIds,
                                     EliminationReason reason, bool live) {
    LiveMatch* match = Live(matchId);
    // Until OnMatchJoined has given the player's id it is -1, and eliminations can't be matched to
    // the player.
    if (!match || match->myLogicalId < 0 || match->eliminationReported) return;
    if (!std::ranges::count(playerIds, match->myLogicalId)) return;
    match->eliminated = true;
    // Set for a replayed message as well, though nothing is sent for it; otherwise the end of the
    // match would report the same elimination as Unknown.
    match->eliminationReported = true;
    if (live) ReportElimination(*match, reason);
}

void FtueFunnel::OnMyDeath(const std::string& matchId) {
    // Only notes the death. The reason comes with OnPlayersEliminated, or is given as Unknown when
    // the match ends or the player leaves.
    if (LiveMatch* match = Live(matchId)) match->eliminated = true;
}

void FtueFunnel::OnMatchFinished(const std::string& matchId) {
    LiveMatch* match = Live(matchId);
    if (!match) return;
    match->finished = true;
    // Has to run before the funnel closes below, after which SlotOf gives 0 and the elimination
    // would be lost.
    ReportUnknownEliminationIfNeeded(*match);
    ClearPendingMark(match->id);
    const int slot = SlotOf(matchId);
    if (slot == 1) Step("13_MatchCompleted");
    if (slot != 2) return;
    Step("17_SecondMatchCompleted");
    // Loaded afresh, because Step has just saved a newer state with the step in it.
    State::Load().Close("second match completed");
}

void FtueFunnel::OnResultSeen(const std::string& matchId) {
    if (SlotOf(matchId) == 1) Step("14_ResultSeen");
}

void FtueFunnel::OnLeftAfterElimination(const std::string& matchId) {
    LiveMatch* match = Live(matchId);
    if (!match) return;
    ReportUnknownEliminationIfNeeded(*match);
    SideOfMatch("Exit:LeftAfterElimination", matchId);
}

void FtueFunnel::OnAppLeftDuringMatch() {
    FunnelRun& run = FunnelRun::Get();
    const auto& match = run.liveMatch;
    // Leaving after elimination or after the end is no loss of a player in the match, so it sets
    // no mark.
    if (!match || match->eliminated || match->finished || SlotOf(match->id) == 0) return;
    run.appLeftAtRealtime = engine::Loop::Get().real.now;
    State state = State::Load();
    if (state.pendingAppClosedMatchId == match->id) return;
    state.pendingAppClosedMatchId = match->id;
    state.Save();
}

void FtueFunnel::OnMainMenuLoaded(bool rejoiningMatch) {
    const State state = State::Load();
    if (rejoiningMatch || !state.enrolled || state.closed) return;
    if (!state.pendingAppClosedMatchId.empty()) {
        // Cleared in storage first, so that the exit is reported once; the local copy still holds
        // the id for the next line.
        ClearPendingMark(state.pendingAppClosedMatchId);
        SideOfMatch("Exit:AppClosedInMatch", state.pendingAppClosedMatchId);
    }
    if (!state.match1Id.empty()) Step("15_BackToMenu");
    // Being home without a match to rejoin ends the funnel even if the second match was never seen
    // to finish. It comes after step 15, which an inactive state would refuse.
    if (!state.match2Id.empty()) State::Load().Close("second match over");
    FunnelRun::Get().liveMatch.reset();
}

bool FtueFunnel::IsNewUserInFunnel() { return State::Load().IsActive(); }

bool FtueFunnel::IsBrandNewAccount(const Json& player) { return WhyNotNew(player).empty(); }

}  // namespace analytics
