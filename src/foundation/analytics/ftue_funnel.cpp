#include "foundation/analytics/ftue_funnel.h"

#include <cmath>

#include "engine/device/store.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/record.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"

using namespace foundation;
using engine::Json;

namespace analytics {
namespace {

constexpr auto kKey = "FtueFunnel.State.v2";
constexpr std::int64_t kHour = 3600, kFunnelLifetime = 7 * 24 * kHour, kNewAccountWindow = 24 * kHour;

/// What is known of the player who is followed, as it is kept on the device.
struct State {
    bool firstOpenSent = false, enrolled = false, closed = false;
    std::string accountId;
    std::int64_t enrolledAtUnix = 0;
    std::vector<std::string> sentSteps;
    std::string match1Id, match2Id;  // the first two that were found
    FIELDS(firstOpenSent, enrolled, closed, accountId, enrolledAtUnix, sentSteps, match1Id, match2Id)

    static State Load() {
        const std::string kept = engine::Preferences::Text(kKey);
        if (kept.empty()) return {};
        try {
            return engine::FromJson<State>(Json::Parse(kept));
        } catch (const std::exception& e) {
            LogWarning(std::string("[FtueFunnel] The kept state can't be read: ") + e.what());
            return {};
        }
    }
    void Save() {
        engine::Preferences::Set(kKey, engine::ToJson(*this).Text());
        engine::Preferences::Flush();
    }
    void Close(const std::string& why) {
        closed = true;
        Save();
        LogInfo("[FtueFunnel] Funnel closed: " + why);
    }
    bool IsActive() {
        if (!enrolled || closed) return false;
        const std::string& account = Data<UUID>();
        if (!account.empty() && !accountId.empty() && account != accountId) {
            Close("another account signed in");
            return false;
        }
        if (Now() - enrolledAtUnix > kFunnelLifetime) {
            Close("7 days passed");
            return false;
        }
        return true;
    }
    static std::int64_t Now() { return Utility::GetUtcTime(Utility::GetDateTimeUtc()); }
};

void Send(const std::string& id, std::optional<float> value = {}) {
    LogInfo("[FtueFunnel] " + id);
    Raise(value ? FtueFunnelEvent(id, *value) : FtueFunnelEvent(id), nullptr);
}

/// How long the player has waited for a match, in seconds with one decimal. Each wait is told once.
std::optional<DateTime> matchmakingStartedUtc;
std::optional<float> TakeMatchmakingWait() {
    const auto since = std::exchange(matchmakingStartedUtc, std::nullopt);
    if (!since) return {};
    return float(std::nearbyint(10 * std::max(0.0, ToSeconds(DateTime(TimeSpan(engine::UnixMillis())) - *since))) / 10);
}

bool HasSavedAccount() { return !Data<PasswordToken>().empty(); }

/// Nothing for an account that was just made, else why it is none.
std::string WhyNotNew(const Json& player) {
    if (!player.Has("created_time")) return "no created_time";
    const std::int64_t age = State::Now() - player.Get("created_time", std::int64_t(0));
    if (std::abs(age) > kNewAccountWindow) return "created " + std::to_string(age / kHour) + "h ago";
    int games = 0;
    for (auto count : {"vavuz_wins", "city_wins", "vavuz_loses", "city_loses"})
        games += player.Get(count, 0);
    return games < 1 ? "" : std::to_string(games) + " games on record";
}

}  // namespace

void FtueFunnel::Step(const std::string& step, std::optional<float> value) {
    State state = State::Load();
    if (!state.IsActive() || std::ranges::count(state.sentSteps, step)) return;
    state.sentSteps.push_back(step);
    state.Save();
    Send(step, value);
}

void FtueFunnel::OnGameOpened() {
    State state = State::Load();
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
    if (state.enrolled || state.closed) return;
    if (const std::string why = WhyNotNew(player); !why.empty()) return state.Close("the account is not new, " + why);
    state.enrolled = true;
    state.accountId = Data<UUID>();
    state.enrolledAtUnix = State::Now();
    state.Save();
    Step("02_AccountCreated");
}

void FtueFunnel::OnProfileFailed(const std::string& type) {
    if (IsNewUserInFunnel()) Send("Fail:Profile:" + type);
}

void FtueFunnel::OnMatchmakingStarted() { matchmakingStartedUtc = DateTime(TimeSpan(engine::UnixMillis())); }

void FtueFunnel::LeaveMatchmaking(const std::string& how) {
    const auto wait = TakeMatchmakingWait();
    State state = State::Load();
    if (state.IsActive() && state.match2Id.empty()) Send(how + (state.match1Id.empty() ? ":Match1" : ":Match2"), wait);
}

void FtueFunnel::OnMatchFound(const std::string& matchId) {
    const auto wait = TakeMatchmakingWait();
    State state = State::Load();
    if (!state.IsActive() || matchId.empty() || !state.match2Id.empty() || state.match1Id == matchId) return;
    const bool first = state.match1Id.empty();
    (first ? state.match1Id : state.match2Id) = matchId;
    state.Save();
    Step(first ? "10_MatchFound" : "16_SecondMatchFound", wait);
}

void FtueFunnel::OnLeftAfterElimination(const std::string& matchId) {
    State state = State::Load();
    if (!state.IsActive() || matchId.empty()) return;
    if (matchId == state.match1Id || matchId == state.match2Id)
        Send(std::string("Exit:LeftAfterElimination:Match") + (matchId == state.match1Id ? "1" : "2"));
}

void FtueFunnel::OnResultSeen(const std::string& matchId) {
    if (!matchId.empty() && matchId == State::Load().match1Id) Step("14_ResultSeen");
}

bool FtueFunnel::IsNewUserInFunnel() { return State::Load().IsActive(); }

}  // namespace analytics
