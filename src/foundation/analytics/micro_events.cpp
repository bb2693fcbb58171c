/*
 * Names the micro-events for statistics and decides when those of a player's first two games are
 * raised. First-game steps depend on the stored session value, while second-game steps form a
 * chain of device preferences in which each needs the one before: home after the first game,
 * second start, second result, home again.
 */
#include "foundation/analytics/micro_events.h"

#include "engine/device/store.h"
#include "foundation/data/data_manager.h"

namespace analytics {
namespace {

constexpr auto kHomeAfterFirst = "ReportedMetaAfter1stGame", kSecondStarted = "ReportedStart2ndMatch",
               kSecondResult = "ReportedResult2ndGame", kHomeAfterSecond = "ReportedMetaAfter2ndGame";

bool IsFirstGameplaySession() { return foundation::Data<foundation::IsThisUsersFirstGameplaySession>() == 1; }
bool WasReported(const char* step) { return engine::Preferences::Int(step) == 1; }

void ReportOnce(const char* step, const GameMicroEvent& event, engine::Object* sender) {
    if (WasReported(step)) return;
    // Marked before raising, so a listener that comes back here can't raise the step twice.
    engine::Preferences::Set(step, 1);
    foundation::Raise(event, sender);
}

}  // namespace

std::string GameMicroEvent::FullName() const {
    std::string name = engine::TypeName(typeid(*this));
    // Keeps what follows the last colon, so "analytics::MatchStart" ends as "MatchStart". Without
    // a colon, rfind gives npos, and adding 1 wraps to 0, which keeps the whole name.
    return "Features.Global.MicroEvents." + name.substr(name.rfind(':') + 1);
}

void FirstMatchmakingStarted::PropagateIfFirst(engine::Object* sender) {
    if (foundation::Data<foundation::HasUserStartedFirstMatchmaking>()) return;
    foundation::SetData<foundation::HasUserStartedFirstMatchmaking>(true);
    foundation::Raise(FirstMatchmakingStarted(), sender);
}

void FirstGames::InFirstSession(const GameMicroEvent& step, engine::Object* sender) {
    if (IsFirstGameplaySession()) foundation::Raise(step, sender);
}

void FirstGames::OnMatchStarted(engine::Object* sender) {
    if (IsFirstGameplaySession())
        foundation::Raise(Start1stMatchFunnel(), sender);
    else if (WasReported(kHomeAfterFirst))
        ReportOnce(kSecondStarted, Start2ndMatchFunnel(), sender);
}

void FirstGames::OnResultShown(engine::Object* sender) {
    if (IsFirstGameplaySession())
        foundation::Raise(MatchResultAfter1stGameFunnel(), sender);
    else if (WasReported(kSecondStarted))
        ReportOnce(kSecondResult, MatchResultAfter2ndGameFunnel(), sender);
}

void FirstGames::OnHomeStarted(bool fromMatch, engine::Object* sender) {
    if (fromMatch && IsFirstGameplaySession()) {
        // Ends the first session, so the next match start takes the second-game branch.
        foundation::SetData<foundation::IsThisUsersFirstGameplaySession>(-1);
        // This preference is what lets OnMatchStarted count a second match.
        ReportOnce(kHomeAfterFirst, MetaAfter1stGameFunnel(), sender);
    } else if (WasReported(kSecondResult)) {
        ReportOnce(kHomeAfterSecond, MetaAfter2ndGameFunnel(), sender);
    }
}

}  // namespace analytics
