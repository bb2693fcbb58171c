#include "foundation/application/look_again.h"

#include "engine/app/app.h"
#include "foundation/util/utility.h"

namespace foundation {

using engine::Task;

namespace {

constexpr double kSettleSeconds = 0.5;     // for reasons that come together, and for connections that return, too
constexpr double kLongestWaitSeconds = 5;  // between two looks at the clock, which may be set while the game runs

double Now() { return engine::Loop::Get().real.now; }

/// Of the network and the server. A look sends many requests itself, so where some of them always fail, returns count
/// more rarely.
class Returns final : public StateService<Returns> {
public:
    void Note() {
        if (counting_ && !counting_->Done()) return;
        counting_ = Count();
        counting_->StopWith(*this);
    }

private:
    Task<> Count() {
        constexpr double kCalmSeconds = 60, kLongestPause = 300;
        const bool isShaky = Now() < countedAt_ + pause_ + kCalmSeconds;
        pause_ = isShaky ? std::clamp(2 * pause_, LookAgainSignal::kPauseSeconds, kLongestPause) : 0;
        co_await engine::RealSeconds(std::max(0., countedAt_ + pause_ - Now()));
        countedAt_ = Now();
        LookAgainSignal::Get().Request();
    }

    std::optional<Task<>> counting_;
    double countedAt_ = -1e9, pause_ = 0;
};

}  // namespace

LookAgainSignal::LookAgainSignal() {
    engine::App::paused.Add(this, [this](bool isPaused) {
        if (!isPaused) Request();
    });
}

void LookAgainSignal::Request() {
    if (raising_ && !raising_->Done()) return;
    raising_ = RaiseSoon();
    raising_->StopWith(*this);
}

Task<> LookAgainSignal::RaiseSoon() {
    co_await engine::RealSeconds(std::max(kSettleSeconds, raisedAt_ + kPauseSeconds - Now()));
    if (engine::App::paused.IsOn()) co_return;  // the way back is a reason of its own
    raisedAt_ = Now();
    Raise(LookAgain(), this);
}

void LookAgainSignal::RequestAt(DateTime moment) {
    if (moment <= Utility::GetDateTimeUtc()) return;
    moments_.insert(moment);
    if (waiting_ && !waiting_->Done()) return;
    waiting_ = WaitForMoments();
    waiting_->StopWith(*this);
}

Task<> LookAgainSignal::WaitForMoments() {
    while (!moments_.empty()) {
        const double left = ToSeconds(*moments_.begin() - Utility::GetDateTimeUtc());
        co_await engine::RealSeconds(std::clamp(left, 0., kLongestWaitSeconds));
        if (std::erase_if(moments_, [](DateTime moment) { return moment <= Utility::GetDateTimeUtc(); })) Request();
    }
}

void LookAgainSignal::NoteReachable(bool isReachable) {
    if (!std::exchange(isReachable_, isReachable) && isReachable) NoteReturn();
}

void LookAgainSignal::NoteReturn() { Returns::Get().Note(); }

}  // namespace foundation
