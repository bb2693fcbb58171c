/*
 * Advances motions once a frame on game or real time, and lets a handle set them up, pause, kill
 * or restart them. Starting a motion lists it in one shared loop, unless it is part of another.
 * Each frame the loop calls Frame, which adds the elapsed time and goes through Seek to Evaluate,
 * where rounds and easing turn it into a share for Step. Finishing and killing both pass through
 * End, whose new generation number tells an Evaluate still on the stack that a callback ended the
 * motion.
 */
#include "engine/motion/tween.h"

#include "engine/motion/motion.h"

namespace engine {

/// The motions that run by themselves, moved once a frame. Ends with the frame loop.
class MotionLoop final : public Object {
public:
    // Null while there is no loop, so that a kill or a query needn't create one.
    static MotionLoop* Find() { return current_.Get(); }
    static MotionLoop& Get() {
        if (!current_) {
            auto* made = Make<MotionLoop>().release();  // frees itself in OnRetire
            current_ = made;
            Loop::Get().AddDependent(*made);
            Loop::Get().update.Add(made, [made](double) { made->Frame(); });
        }
        return *current_;
    }

    void Add(const std::shared_ptr<Motion>& motion) {
        if (std::exchange(motion->listed_, true)) return;
        // Counts from now, so that the time between making and listing the motion isn't added in
        // its first frame.
        motion->SetReal(motion->real_);
        motions_.push_back(motion);
    }
    int Kill(const Motion::Test& test, bool complete) {
        int count = 0;
        for (std::size_t i = 0, all = motions_.size(); i < all; ++i)  // a call may start others
            if (Motion& motion = *motions_[i]; motion.listed_) count += motion.KillIf(test, complete);
        return count;
    }
    bool Any(const Motion::Test& test) const {
        return std::any_of(motions_.begin(), motions_.end(),
                           [&](auto& m) { return m->listed_ && m->Lives() && m->Any(test); });
    }

private:
    void Frame() {
        // The size is taken beforehand: callbacks may append, and what they start waits for the
        // next frame. Indices survive the vector's growth, iterators wouldn't.
        for (std::size_t i = 0, all = motions_.size(); i < all; ++i)
            if (Motion& motion = *motions_[i]; motion.listed_ && !motion.Over()) motion.Frame();
        std::erase_if(motions_, [](auto& motion) {
            // Clearing the mark lets Restart list the motion again. One that a callback restarted
            // in this frame is no longer over and keeps its place.
            if (motion->Over()) motion->listed_ = false;
            return !motion->listed_;
        });
    }
    void OnRetire() override { Bury::Push(*this); }

    static inline Ref<MotionLoop> current_;
    std::vector<std::shared_ptr<Motion>> motions_;
};

void Motion::Start(const std::shared_ptr<Motion>& motion) {
    if (!motion->part_) MotionLoop::Get().Add(motion);
}

void Motion::SetReal(bool real) {
    real_ = real;
    last_ = (real ? Loop::Get().real : Loop::Get().game).now;
}

bool Motion::Lives() const {
    for (auto& owner : owners)
        if (!owner.Alive()) return false;
    // With generation 0 there is no target, and the owners alone decide.
    return target_.generation == 0 || target_.Alive();
}

void Motion::Frame() {
    const double before = last_;
    // Moves last_ on even while paused, so that Resume doesn't make up for the pause.
    SetReal(real_);
    if (!Lives())
        End(false);
    else if (!paused)
        Seek(time_ + (last_ - before) * speed);
}

void Motion::Seek(double time) {
    try {
        Evaluate(time);
    } catch (...) {
        LogException("motion");
        if (!over_) End(false);
    }
}

void Motion::Evaluate(double time) {
    time_ = time;
    const double run = time - delay;
    // During the delay nothing is read or moved, unless SetFrom already began the motion; then way
    // is 0 and it is held at the given end.
    if (run < -kTimeEpsilon && !begun_) return;
    const auto generation = generation_;
    if (!std::exchange(begun_, true)) Begin();

    // With 2 seconds, 3 rounds and a run of 5, way is 2.5 and round 2: half way through the third.
    // At the end way is 3 but round stays 2, so that the last round finishes at 1 instead of
    // wrapping to 0.
    const bool last = seconds <= 0 || (rounds >= 0 && run >= seconds * rounds - kTimeEpsilon);
    const double way = last ? std::max(1, rounds) : std::max(0.0, run / seconds);
    const int round = last ? std::max(1, rounds) - 1 : int(way);
    // A long frame may pass several rounds, and each gets its NextRound.
    for (; round_ < round; ++round_) {
        NextRound();
        if (generation != generation_) return;
    }
    round_ = round;  // a sequence that goes back may set it back

    double share = EaseAt(GoesBack() ? 1 - (way - round) : way - round);
    if (kind == Rounds::Onward && round > 0) share += round * EaseAt(1);
    Step(reversed_ ? 1 - share : share);
    if (generation == generation_) stepped.Raise();
    if (generation != generation_) return;
    if (last)
        End(true);
    else
        over_ = completed_ = false;
}

void Motion::End(bool complete) {
    over_ = true;
    completed_ = complete;
    ++generation_;
    if (!complete) OnKilled();
    // Taken out before the callbacks, since one may restart the motion and wait anew for the next
    // run.
    auto waiting = std::exchange(awaited, std::nullopt);
    (complete ? completed : killed).Raise();
    ended.Raise();
    if (waiting) waiting->Set();
}

void Motion::Kill(bool complete) {
    dropped_ = part_;
    if (over_ || (complete && completing_)) return;
    if (complete && Lives()) {
        // A callback that asks for completion again during the seek is turned away above; a plain
        // kill still ends the motion.
        completing_ = true;
        // Back and forth in round 4, counted from 0, rounds becomes 6, so that the way back is
        // included. The given count returns for a later restart.
        const int given = rounds;
        // An endless motion completes its current round.
        if (rounds < 0) rounds = round_ + (kind == Rounds::BackAndForth && round_ % 2 == 0 ? 2 : 1);
        Seek(delay + seconds * std::max(1, rounds));
        rounds = given;
        completing_ = false;
    }
    if (!over_) End(false);
}

void Motion::Restart(bool whole) {
    if (begun_ && Lives()) Rewind(whole);
    if (whole) dropped_ = false;
    Reset();
}

// Leaves begun_ set, so that the next run doesn't read its start values anew.
void Motion::Reset() {
    time_ = 0;
    round_ = 0;
    over_ = completed_ = false;
    ++generation_;
}

// Begins at once, even before a delay. A node at 100 with a given end of 20 jumps to 20 now and
// then runs to 100.
void Motion::Reverse() {
    if (!Lives()) return;
    if (!std::exchange(begun_, true)) Begin();
    reversed_ = true;
    Step(1);
}

int Motion::KillIf(const Test& test, bool complete, bool again) {
    if ((over_ && !again) || dropped_ || !test(*this)) return 0;
    Kill(complete);
    return 1;
}

Tween& Tween::SetEase(Ease ease, double overshoot) {
    At().ease = ease;
    At().overshoot = overshoot;
    At().curve = nullptr;
    return *this;
}
Tween& Tween::SetEase(std::function<double(double)> curve) {
    At().curve = std::move(curve);
    return *this;
}
Tween& Tween::SetDelay(double seconds) {
    At().delay = std::max(0.0, seconds);
    return *this;
}
Tween& Tween::SetLoops(int rounds, Rounds kind) {
    At().rounds = rounds;
    At().kind = kind;
    return *this;
}
Tween& Tween::SetRealTime(bool real) {
    At().SetReal(real);
    return *this;
}
Tween& Tween::SetSpeed(double factor) {
    At().speed = std::max(0.0, factor);
    return *this;
}
Tween& Tween::SetId(std::string id) {
    At().id = std::move(id);
    return *this;
}
Tween& Tween::SetFrom() {
    At().Reverse();
    return *this;
}
Tween& Tween::Bind(Object& owner) {
    At().owners.push_back(owner.Life());
    return *this;
}
Tween& Tween::AddComplete(Callback<void()> call) {
    At().completed.Add(std::move(call));
    return *this;
}
Tween& Tween::AddKill(Callback<void()> call) {
    At().killed.Add(std::move(call));
    return *this;
}
Tween& Tween::AddEnd(Callback<void()> call) {
    At().ended.Add(std::move(call));
    return *this;
}
Tween& Tween::AddStep(Callback<void()> call) {
    At().stepped.Add(std::move(call));
    return *this;
}

Tween::Tween(std::shared_ptr<Motion> motion) : motion_(std::move(motion)) {}
Tween Tween::Start(std::shared_ptr<Motion> motion) {
    Motion::Start(motion);
    return Tween(std::move(motion));
}
Motion& Tween::At() const {
    if (!motion_) throw std::logic_error("a Tween that was never started was set up");
    return *motion_;
}

void Tween::Kill(bool complete) const {
    // The copy keeps the motion alive if a callback drops this handle.
    if (auto motion = motion_) motion->Kill(complete);
}
void Tween::Pause() const {
    if (motion_) motion_->paused = true;
}
void Tween::Resume() const {
    if (motion_) motion_->paused = false;
}
void Tween::Restart() const {
    if (!motion_ || motion_->IsPart()) return;
    motion_->Restart(true);
    motion_->paused = false;
    Motion::Start(motion_);
}
void Tween::Rewind() const {
    Restart();
    Pause();
}
bool Tween::Running() const { return motion_ && !motion_->Over() && motion_->Lives(); }
bool Tween::Completed() const { return motion_ && motion_->Completed(); }
Task<> Tween::Finished() const {
    Completion<> end;
    if (!motion_ || motion_->Over())
        end.Set();
    else if (motion_->awaited)
        end = *motion_->awaited;
    else
        motion_->awaited = end;
    return end.Result();
}

int Tween::Kill(const Object& target, bool complete) {
    auto* loop = MotionLoop::Find();
    return loop ? loop->Kill([&](const Motion& motion) { return motion.Moves(target); }, complete) : 0;
}
int Tween::Kill(const std::string& id, bool complete) {
    auto* loop = MotionLoop::Find();
    // An empty id would match the motions that have none, so it kills nothing.
    return loop && !id.empty() ? loop->Kill([&](const Motion& motion) { return motion.id == id; }, complete) : 0;
}
bool Tween::Moves(const Object& target) {
    auto* loop = MotionLoop::Find();
    return loop && loop->Any([&](const Motion& motion) { return motion.Moves(target); });
}

}  // namespace engine
