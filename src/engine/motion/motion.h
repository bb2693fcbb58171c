#pragma once
#include "engine/motion/tween.h"

namespace engine {

/// The state behind a Tween: timing, callbacks and the step function. A sequence drives its own parts; the frame loop
/// drives all other motions.
class Motion {
public:
    Motion(LifeMark target, double seconds) : seconds(std::max(0.0, seconds)), target_(target) {}
    virtual ~Motion() = default;

    // As set through the handle.
    double seconds, delay = 0, speed = 1;  // `seconds` of one round
    int rounds = 1;                        // -1: without end
    Rounds kind = Rounds::Restart;
    Ease ease = Ease::Linear;
    double overshoot = kDefaultOvershoot;
    std::function<double(double)> curve;  // in place of the ease
    bool paused = false;
    std::string id;
    std::vector<LifeMark> owners;
    Event<> completed, killed, ended, stepped;
    std::optional<Completion<>> awaited;

    static void Start(const std::shared_ptr<Motion>& motion);  // moved by the frame loop from now on
    /// From now on a sequence drives it.
    void Join() {
        listed_ = false;
        part_ = true;
    }
    void SetReal(bool real);
    void Frame();
    /// Jumps to a time, counted from before the delay.
    void Seek(double time);
    void Kill(bool complete);
    /// Rewinds for another run; `whole` also revives the parts that were killed.
    void Restart(bool whole);
    /// Prepares another run that continues from the current values.
    virtual void Onward() { Reset(); }
    /// Makes it run from the target to the current value.
    virtual void Reverse();

    /// The duration with the delay; an endless motion counts as one round.
    double Total() const { return (delay + seconds * std::max(1, rounds)) / speed; }
    bool Lives() const;
    bool Over() const { return over_; }
    bool Completed() const { return completed_; }
    bool IsPart() const { return part_; }

    using Test = std::function<bool(const Motion&)>;
    bool Moves(const Object& object) const { return target_ == object.Life(); }
    /// Kills it or its parts if they match, and returns how many. `again`: its sequence has another round to run.
    virtual int KillIf(const Test& test, bool complete, bool again = false);
    virtual bool Any(const Test& test) const { return !over_ && test(*this); }

protected:
    virtual void Begin() {}  // reads the start values
    /// `share` runs from 0 to 1. It leaves that range with overshoot, and in later rounds of Rounds::Onward.
    virtual void Step(double share) = 0;
    virtual void NextRound() {}  // a round is over, and another follows
    virtual void Rewind(bool) { Step(reversed_ ? 1 : 0); }
    virtual void OnKilled() {}  // killed before its end
    void Reset();
    bool GoesBack() const { return kind == Rounds::BackAndForth && round_ % 2 == 1; }
    bool MoreRounds() const { return rounds < 0 || round_ < rounds - 1; }

    LifeMark target_;  // none for a sequence that was made for no object
    double time_ = 0;
    bool begun_ = false, over_ = false, completed_ = false;
    bool dropped_ = false;          // killed as a part: takes no part in later rounds either
    std::uint32_t generation_ = 0;  // detects an end or restart from inside a callback
    friend class SequenceMotion;

private:
    friend class MotionLoop;
    void Evaluate(double time);
    void End(bool complete);
    double EaseAt(double share) const { return curve ? curve(share) : Eased(ease, share, overshoot); }
    double last_ = 0;  // the time of its last update
    int round_ = 0;
    bool real_ = false, listed_ = false, part_ = false, reversed_ = false, completing_ = false;
};

}  // namespace engine
