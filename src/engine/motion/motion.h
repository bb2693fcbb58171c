#pragma once
#include "engine/motion/tween.h"

namespace engine {

/// What stands behind a Tween: its times, its calls, and what it does at each share of its way. One that is part of a
/// sequence is moved by that, all others by the frame loop.
class Motion {
public:
    Motion(LifeMark target, double seconds) : seconds(std::max(0.0, seconds)), target_(target) {}
    virtual ~Motion() = default;

    // As set through the handle.
    double seconds, delay = 0, speed = 1;  // `seconds` of one round
    int rounds = 1;                        // -1: without end
    Rounds kind = Rounds::Restart;
    Ease ease = Ease::Linear;
    double overshoot = 1.70158;
    std::function<double(double)> curve;  // in place of the ease
    bool paused = false;
    std::string id;
    std::vector<LifeMark> owners;
    Event<> completed, killed, ended, stepped;
    std::optional<Completion<>> awaited;

    static void Start(const std::shared_ptr<Motion>& motion);  // moved by the frame loop from now on
    void Join() {
        listed_ = false;
        part_ = true;
    }  // moved by a sequence from now on
    void SetReal(bool real);
    void Frame();
    /// To a moment of its own time, the delay included.
    void Go(double time);
    void Kill(bool complete);
    /// Back to its start, to be run through once more; `whole` also brings back what was killed in it.
    void Again(bool whole);
    /// To be run through once more, from where things stand then.
    virtual void Onward() { Reset(); }
    /// Runs from its end to where things stand now.
    virtual void Reverse();

    double Total() const {
        return (delay + seconds * std::max(1, rounds)) / speed;
    }  // an endless one counts as one round
    bool Lives() const;
    bool Over() const { return over_; }
    bool Completed() const { return completed_; }
    bool IsPart() const { return part_; }

    using Test = std::function<bool(const Motion&)>;
    bool Moves(const Object& object) const { return target_ == object.Life(); }
    /// Kills it, or those in it, if they pass; how many. `again`: it would run again in another round of its sequence.
    virtual int KillIf(const Test& test, bool complete, bool again = false);
    virtual bool Any(const Test& test) const { return !over_ && test(*this); }

protected:
    virtual void Begin() {}  // reads where things stand
    virtual void Step(
        double share) = 0;       // 0 to 1; past both with overshoot, and in later rounds of one that goes onward
    virtual void NextRound() {}  // a round is over, and another follows
    virtual void Rewind(bool) { Step(reversed_ ? 1 : 0); }
    virtual void Cut() {}  // killed before its end
    void Reset();
    bool GoesBack() const { return kind == Rounds::BackAndForth && round_ % 2 == 1; }
    bool MoreRounds() const { return rounds < 0 || round_ < rounds - 1; }

    LifeMark target_;  // none for a sequence that was made for no object
    double time_ = 0;
    bool begun_ = false, over_ = false, completed_ = false;
    bool dropped_ = false;    // killed as a part: takes no part in later rounds either
    std::uint32_t turn_ = 0;  // counts its ends and new starts, so that it notices one that came from a call it made
    friend class SequenceMotion;

private:
    friend class MotionLoop;
    void Run(double time);
    void End(bool complete);
    double EaseAt(double share) const { return curve ? curve(share) : Eased(ease, share, overshoot); }
    double last_ = 0;  // what its clock showed when it last moved
    int round_ = 0;
    bool real_ = false, listed_ = false, part_ = false, reversed_ = false, completing_ = false;
};

}  // namespace engine
