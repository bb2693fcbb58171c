#pragma once
#include "engine/draw/color.h"

namespace engine {

enum class Ease {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
    InBounce,
    OutBounce,
    InOutBounce,
    InFlash,
    OutFlash,
    InOutFlash,
};
/// Makes the Back eases overshoot by 10 %.
constexpr double kDefaultOvershoot = 1.70158;

/// The eased progress at a time from 0 to 1; `overshoot` applies to Back, Elastic and Flash.
double Eased(Ease ease, double time, double overshoot = kDefaultOvershoot);

enum class Rounds { Restart, BackAndForth, Onward };  // Onward: each round begins where the last ended

class Motion;

/// A copyable handle to a running motion, which ends with the object that it moves. Linear unless SetEase is called.
/// It reads its start value in the first frame after its delay.
///
///     Tween::Move(panel, {0, 60}, 0.22).SetEase(Ease::OutCubic).SetRealTime();
///     Sequence()
///         .Append(Tween::Scale(card, {1, 1}, 0.3))
///         .Join(Tween::Fade(group, 1, 0.3))
///         .Call(this, [this] { Done(); });
///     co_await tween.Finished();   // also after a kill; Completed() tells which
class Tween {
public:
    Tween() = default;
    /// A motion of another kind, see motion.h.
    static Tween Start(std::shared_ptr<Motion> motion);
    /// The base of all: `step` gets 0 to 1, eased, once a frame.
    static Tween Steps(Object& target, double seconds, std::function<void(double)> step);
    /// Numbers that run from a value to another.
    static Tween Number(Object& target, double from, double to, double seconds, std::function<void(double)> set);

    // From where the node is when the motion begins.
    static Tween Move(Node& node, Vec2 anchored, double seconds);
    static Tween MoveX(Node& node, double anchored, double seconds);  // leaves the height to others
    static Tween MoveY(Node& node, double anchored, double seconds);
    static Tween MoveLocal(Node& node, Vec2 local, double seconds);
    static Tween MoveWorld(Node& node, Vec2 world, double seconds);
    static Tween Scale(Node& node, Vec2 to, double seconds);
    static Tween Turn(Node& node, double degrees, double seconds);    // to this rotation; may pass 360
    static Tween TurnBy(Node& node, double degrees, double seconds);  // this much further
    static Tween Size(Node& node, Vec2 to, double seconds);
    static Tween Tint(Component& graphic, Color to, double seconds);
    static Tween Fade(Component& graphicOrGroup, double alpha, double seconds);
    static Tween FadeRender(Component& graphic, double alpha, double seconds);  // its render alpha; the colour stays
    static Tween FillTo(Component& image, double amount, double seconds);
    static Tween Scroll(Component& scrollView, Vec2 normalized, double seconds);
    static Tween Path(Node& node, std::vector<Vec2> localPoints, double seconds);  // smooth through all points
    static Tween Jump(Node& node, Vec2 anchored, double power, int jumps, double seconds);
    // These oscillate around the node's current value and leave it unchanged. `vibrato` is in swings a second.
    static Tween PunchScale(Node& node, Vec2 strength, double seconds, int vibrato = 10, double elasticity = 1);
    static Tween PunchPosition(Node& node, Vec2 strength, double seconds, int vibrato = 10, double elasticity = 1);
    static Tween PunchTurn(Node& node, double degrees, double seconds, int vibrato = 10, double elasticity = 1);
    static Tween ShakePosition(Node& node, double strength, double seconds, int vibrato = 10, double randomness = 90,
                               bool fadeOut = true);
    static Tween ShakeScale(Node& node, double strength, double seconds, int vibrato = 10, double randomness = 90,
                            bool fadeOut = true);
    static Tween Wait(Object& target, double seconds);

    Tween& SetEase(Ease ease, double overshoot = kDefaultOvershoot);
    Tween& SetEase(std::function<double(double)> curve);
    Tween& SetDelay(double seconds);
    Tween& SetLoops(int rounds, Rounds kind = Rounds::Restart);  // -1: without end
    Tween& SetRealTime(bool real = true);                        // goes on while game time stands still
    Tween& SetSpeed(double factor);
    Tween& SetId(std::string id);
    Tween& SetFrom();            // runs from the given end to where it is now
    Tween& Bind(Object& owner);  // ends with this object too
    // OnComplete: came to its end. OnKill: killed before that, or its object died. OnEnd: either.
    template <class O, class F> Tween& OnComplete(O* owner, F function) {
        return AddComplete(Callback<void()>(owner, std::move(function)));
    }
    template <class O, class F> Tween& OnKill(O* owner, F function) {
        return AddKill(Callback<void()>(owner, std::move(function)));
    }
    template <class O, class F> Tween& OnEnd(O* owner, F function) {
        return AddEnd(Callback<void()>(owner, std::move(function)));
    }
    template <class O, class F> Tween& OnStep(O* owner, F function) {
        return AddStep(Callback<void()>(owner, std::move(function)));
    }

    void Kill(bool complete = false) const;  // complete: jumps to its end first
    void Pause() const;
    void Resume() const;
    void Restart() const;  // from where it first began, also after its end
    void Rewind() const;   // back there, and waits for Resume
    bool Running() const;
    bool Completed() const;   // came to its end, and was not killed before
    Task<> Finished() const;  // after its end or a kill, without throwing

    /// All motions of this very object (a node's components have their own); how many there were.
    static int Kill(const Object& target, bool complete = false);
    static int Kill(const std::string& id, bool complete = false);
    static bool Moves(const Object& target);

protected:
    friend class Sequence;
    Tween& AddComplete(Callback<void()> call);
    Tween& AddKill(Callback<void()> call);
    Tween& AddEnd(Callback<void()> call);
    Tween& AddStep(Callback<void()> call);
    explicit Tween(std::shared_ptr<Motion> motion);
    Motion& At() const;
    std::shared_ptr<Motion> motion_;
};

/// Motions in series and in parallel, on one clock; itself a motion. It skips parts whose object died, and ends when
/// all its parts were killed. Callbacks run only when it plays forwards. What is appended after its end still runs.
class Sequence : public Tween {
public:
    Sequence();
    explicit Sequence(Object& target);  // ends with the object, and Kill(target) finds it
    Sequence& Append(Tween tween);      // after all before it
    Sequence& Join(Tween tween);        // together with the last one, or with the last wait
    Sequence& Insert(double at, Tween tween);
    Sequence& AppendWait(double seconds);
    template <class O, class F> Sequence& Call(O* owner, F function) {
        return AddCall(-1, Callback<void()>(owner, std::move(function)));
    }
    template <class O, class F> Sequence& CallAt(double at, O* owner, F function) {
        return AddCall(at, Callback<void()>(owner, std::move(function)));
    }
    double Length() const;

private:
    Sequence& AddCall(double at, Callback<void()> call);
};

}  // namespace engine
