#pragma once
#include "engine/kernel/node.h"

namespace foundation {

/// A question to the server whose answer the player looks at. It's asked again whenever the answer may be old: when
/// it's shown again, with each `LookAgain`, and, after a failure, with growing pauses until the server answers.
class CurrentQuestion final : public engine::Object {
public:
    /// Gives false when no answer came; a refusal is an answer. What was shown before stays on the screen until one
    /// comes.
    using Load = engine::Callback<engine::Task<bool>()>;
    /// An answer is new for so long: quick looks from tab to tab don't ask each time.
    static constexpr double kFreshSeconds = 5;

    explicit CurrentQuestion(Load load) : load_(std::move(load)) {}
    ~CurrentQuestion() override { Retire(); }

    /// Asks now. While an answer is on its way, asks once more after it, since that one may be old already.
    void Ask();
    /// Nobody looks at what isn't shown, so it waits until it's shown again.
    void SetShown(bool isShown);

private:
    engine::Task<> AskWhileWanted();
    engine::Task<> AskWhenSetUp();
    engine::Task<> AskLater(engine::Lifetime& retry);

    Load load_;
    engine::Lifetime retry_{this};
    double answeredAt_ = -1e9, pause_ = 0;
    bool isShown_ = true, isAsking_ = false, isWanted_ = false, isListening_ = false;
};

/// Keeps what a screen, list, badge or icon shows as the server has it. Whoever shows it names the question once:
///
///     void Board::OnCreate() { KeepCurrent(*this, {this, &Board::Load}); }  // Task<bool> Load()
///
/// The first time it's asked at the end of the frame in which the screen is shown, so a popup may be set up before. A
/// service, which is never hidden, has a `CurrentQuestion` as a member and begins with `Ask`. At the end of a countdown
/// everything is asked again by `LookAgainSignal::RequestAt`.
CurrentQuestion& KeepCurrent(engine::Component& screen, CurrentQuestion::Load load);

}  // namespace foundation
