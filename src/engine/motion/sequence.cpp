/*
 * Runs motions and calls along one shared line of time. The Sequence handle only edits the list:
 * an added tween leaves the frame loop and is driven from here, and the sequence itself is started
 * again after each addition. Step turns the share of a round into a position, and Play moves the
 * parts from the last position to the new one, forwards or backwards. Callbacks may kill, restart
 * or extend the sequence meanwhile, so Play goes by index and stops when `generation_` has
 * changed.
 */
#include "engine/motion/motion.h"

namespace engine {

/// Moves its parts along one line of time.
class SequenceMotion final : public Motion {
public:
    explicit SequenceMotion(LifeMark target) : Motion(target, 0) {}

    void Add(double at, std::shared_ptr<Motion> motion, Callback<void()> call = {}) {
        const double end = at + (motion ? motion->Total() : 0);
        if (motion) motion->Join();
        auto later = std::find_if(parts_.begin(), parts_.end(), [&](auto& part) { return part.at > at; });
        parts_.insert(later, {at, std::move(motion), std::move(call)});
        Lengthen(end);
    }
    /// Goes on if it had come to its end.
    void Lengthen(double end) {
        // Has to come before `seconds` grows: the clock then stands at the old end, and what was
        // added is played from there.
        if (over_ && begun_) time_ = delay + seconds;
        over_ = completed_ = false;
        seconds = std::max(seconds, end);
    }
    double lastAt = 0;  // where the last part or wait begins

    void Onward() override {
        NextParts();
        Reset();
    }
    void Reverse() override { throw std::logic_error("a Sequence has no end to run from"); }
    int KillIf(const Test& test, bool complete, bool again) override {
        if ((over_ && !again) || dropped_) return 0;
        if (int itself = Motion::KillIf(test, complete, again)) return itself;
        // With another round to come, a part that is over still counts as left, because it will
        // run again. Calls do not count: when the last motion is killed, the sequence goes with
        // it.
        const bool more = again || MoreRounds();
        int count = 0;
        bool left = false;
        for (std::size_t i = 0; i < parts_.size(); ++i) {
            auto motion = parts_[i].motion;
            if (!motion) continue;
            count += motion->KillIf(test, complete, more);
            left |= !motion->dropped_ && (more || !motion->Over());
        }
        if (count == 0 || left) return count;
        dropped_ = IsPart();
        Kill(complete);
        return count;
    }
    bool Any(const Test& test) const override {
        auto any = [&](const Part& part) { return part.motion && part.Lives() && part.motion->Any(test); };
        return !over_ && (test(*this) || std::any_of(parts_.begin(), parts_.end(), any));
    }

private:
    struct Part {
        double at;
        std::shared_ptr<Motion> motion;
        Callback<void()> call;
        bool passed = false;
        bool Lives() const { return motion ? !motion->dropped_ && motion->Lives() : call.Alive(); }
    };

    void Step(double share) override {
        // In the third round a share of 2.3 becomes 0.3. The clamp below keeps an ease with
        // overshoot on the line of time.
        if (kind == Rounds::Onward) share -= round_;  // its parts go onward, each by itself
        Play(std::clamp(share, 0.0, 1.0) * seconds);
    }

    void Play(double to) {
        const auto generation = generation_;
        const double from = std::exchange(now_, to);
        // Staying in place counts as forwards, so that parts at 0 are reached by a step to 0.
        for (std::size_t i = 0; to >= from && i < parts_.size() && parts_[i].at <= to + kTimeEpsilon; ++i) {
            if (parts_[i].passed || !parts_[i].Lives()) continue;
            if (auto motion = parts_[i].motion) {  // copies: a call may add parts
                // Total divides by the part's speed, so its own time is multiplied by it: a part
                // at 1 with speed 2 is sought to 1.0 when the sequence is at 1.5.
                if (!motion->Over()) motion->Seek((to - parts_[i].at) * motion->speed);
                if (i < parts_.size()) parts_[i].passed = motion->Over();
            } else {
                parts_[i].passed = true;
                Guarded("call of a sequence", [call = parts_[i].call] { call(); });
            }
            if (generation != generation_) return;
        }
        // From the last part to the first, so that the earlier of two motions of one field has the
        // final say. Calls are not made on the way back. From 2 to 0.5, a part that begins at 1 is
        // sought to 0, its start.
        for (std::size_t i = parts_.size(); to < from && i-- > 0;) {
            auto motion = parts_[i].motion;
            if (!motion || !parts_[i].Lives() || parts_[i].at > from || parts_[i].at + motion->Total() < to) continue;
            parts_[i].passed = false;
            motion->Seek(std::max(0.0, to - parts_[i].at) * motion->speed);
            if (generation != generation_) return;
        }
    }

    void NextRound() override {
        const auto generation = generation_;
        // Finishes the round first, or parts and calls near its end would be left out when a frame
        // steps across it.
        Play(GoesBack() ? 0 : seconds);
        if (generation != generation_) return;
        if (std::none_of(parts_.begin(), parts_.end(), [](auto& part) { return part.Lives(); })) return Kill(false);
        if (kind == Rounds::Restart) Rewind(false);
        if (kind == Rounds::Onward) NextParts();
        // On the way back Play resets only motions; this lets the calls come again in the next
        // round.
        if (GoesBack())
            for (auto& part : parts_)
                part.passed = false;
    }
    void Rewind(bool whole) override {
        for (std::size_t i = parts_.size(); i-- > 0;) {
            if (parts_[i].motion) parts_[i].motion->Restart(whole);
            parts_[i].passed = false;
        }
        now_ = 0;
    }
    void NextParts() {
        for (auto& part : parts_) {
            if (part.motion) part.motion->Onward();
            part.passed = false;
        }
        now_ = 0;
    }
    void OnKilled() override {
        for (std::size_t i = 0; i < parts_.size(); ++i)
            if (auto motion = parts_[i].motion) motion->Kill(false);
    }

    std::vector<Part> parts_;  // by time; those of one time in the order in which they came
    double now_ = 0;
};

namespace {
SequenceMotion& PartsOf(Motion& motion) { return static_cast<SequenceMotion&>(motion); }
}  // namespace

Sequence::Sequence() : Tween(Start(std::make_shared<SequenceMotion>(LifeMark()))) {}
Sequence::Sequence(Object& target) : Tween(Start(std::make_shared<SequenceMotion>(target.Life()))) {}

Sequence& Sequence::Append(Tween tween) { return Insert(Length(), std::move(tween)); }
// Begins with the last tween or wait; AddCall leaves `lastAt` alone. After appending 0.5 and then
// 0.3 seconds, a joined tween begins at 0.5.
Sequence& Sequence::Join(Tween tween) { return Insert(PartsOf(At()).lastAt, std::move(tween)); }
Sequence& Sequence::Insert(double at, Tween tween) {
    PartsOf(At()).lastAt = at;
    tween.At();
    PartsOf(At()).Add(at, tween.motion_);
    Motion::Start(motion_);
    return *this;
}
Sequence& Sequence::AppendWait(double seconds) {
    PartsOf(At()).lastAt = Length();
    PartsOf(At()).Lengthen(Length() + seconds);
    Motion::Start(motion_);
    return *this;
}
Sequence& Sequence::AddCall(double at, Callback<void()> call) {
    PartsOf(At()).Add(at < 0 ? Length() : at, nullptr, std::move(call));
    Motion::Start(motion_);
    return *this;
}
double Sequence::Length() const { return At().seconds; }

}  // namespace engine
