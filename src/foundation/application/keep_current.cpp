#include "foundation/application/keep_current.h"

#include "engine/app/app.h"
#include "foundation/application/look_again.h"

namespace foundation {

using engine::Task;

namespace {

constexpr double kPauseGrowth = 2, kLongestPause = 300;  // seconds, after each failure

/// Tells the question whether its node is shown.
class ShownQuestion final : public engine::Component {
public:
    void OnEnable() override {
        if (question) question->SetShown(true);
    }
    void OnDisable() override { question->SetShown(false); }

    engine::Own<CurrentQuestion> question;
};

}  // namespace

CurrentQuestion& KeepCurrent(engine::Component& screen, CurrentQuestion::Load load) {
    auto& shown = screen.GetNode().Add<ShownQuestion>();
    shown.question = engine::Make<CurrentQuestion>(std::move(load));
    shown.question->SetShown(shown.Enabled());
    return *shown.question;
}

void CurrentQuestion::Ask() {
    isWanted_ = true;
    if (!std::exchange(isListening_, true))
        Listen<LookAgain>(this, [this] {
            isWanted_ = true;
            pause_ = 0;
            if (isShown_) Ask();
        });
    if (!isAsking_) AskWhileWanted().Forget();
}

void CurrentQuestion::SetShown(bool isShown) {
    isShown_ = isShown;
    if (isShown)
        AskWhenSetUp().Forget();
    else
        retry_.End();
}

Task<> CurrentQuestion::AskWhenSetUp() {
    co_await engine::EndOfFrame();
    const bool isOld = isWanted_ || engine::Loop::Get().real.now > answeredAt_ + kFreshSeconds;
    if (isShown_ && !isAsking_ && isOld) Ask();
}

Task<> CurrentQuestion::AskWhileWanted() {
    isAsking_ = true;
    retry_.End();
    bool isAnswered = false;
    while (std::exchange(isWanted_, false)) {
        isAnswered = false;
        try {
            isAnswered = co_await load_();
        } catch (...) {
            engine::LogException("asking for what is shown");
        }
    }
    isAsking_ = false;
    if (isAnswered) {
        answeredAt_ = engine::Loop::Get().real.now;
        pause_ = 0;
        co_return;
    }
    isWanted_ = true;
    if (isShown_) AskLater(retry_).Forget();
}

Task<> CurrentQuestion::AskLater(engine::Lifetime&) {
    pause_ = std::min(pause_ + kPauseGrowth, kLongestPause);
    co_await engine::RealSeconds(pause_);
    co_await engine::App::Foreground();
    Ask();
}

}  // namespace foundation
