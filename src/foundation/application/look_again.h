#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/util/date_time.h"

namespace foundation {

/// What the player sees may be old: the game has come to the foreground, the network or a server that failed is back, a
/// countdown has ended, or a match was paid. Whoever shows something current asks for it again (a screen by
/// `KeepCurrent`):
///
///     Listen<LookAgain>(&WhileEnabled(), [this] { Load().Forget(); });
///
/// Who knows of another reason tells it, and several reasons at once make one event:
///
///     LookAgainSignal::Get().Request();                // now
///     LookAgainSignal::Get().RequestAt(offer.endsAt);  // when the server's clock has come to it
struct LookAgain : GameEvent {};

class LookAgainSignal final : public StateService<LookAgainSignal> {
public:
    static constexpr double kPauseSeconds = 10;  // between two events, so that a shaky network makes few

    LookAgainSignal();

    void Request();
    void RequestAt(DateTime moment);
    /// To be told of each request to the main server. The first that gets through after one that didn't is a reason.
    void NoteReachable(bool isReachable);
    /// What the server had failed to answer, it answers again.
    void NoteReturn();
    bool IsReachable() const { return isReachable_; }

private:
    engine::Task<> RaiseSoon();
    engine::Task<> WaitForMoments();

    std::optional<engine::Task<>> raising_, waiting_;
    std::set<DateTime> moments_;
    double raisedAt_ = -kPauseSeconds;
    bool isReachable_ = true;
};

}  // namespace foundation
