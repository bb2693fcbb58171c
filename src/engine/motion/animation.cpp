/*
 * Moves one bound clip along with the clock and tells listeners what it passed. Play binds the
 * clip to the node and sets phase_ to 0; OnFrame then advances phase_, gathers the names of passed
 * events, applies the pose and raises the events after that. phase_ grows in both directions of
 * play, and Backwards() mirrors it when a pose or an event time is needed. Stop ends a play,
 * whether Play, OnFrame or a caller asks for it, and completes the tasks from Finished.
 */
#include "engine/motion/animation.h"

namespace engine {

const TypeOf<Animation> Animation::type{
    "Engine.Animation",
    {Field("clips", &Animation::clips), Field("first", &Animation::first), Field("auto_play", &Animation::auto_play),
     Field("real_time", &Animation::real_time), Field("speed", &Animation::speed), Operation("Play", &Animation::Play),
     Operation("Stop", &Animation::Stop)}};

const std::shared_ptr<const Clip>* ClipSet::Find(const std::string& name) const {
    for (auto& [known, clip] : clips)
        if (known == name) return &clip;
    return nullptr;
}

void ClipSet::Set(std::string name, std::shared_ptr<const Clip> clip) {
    // Replacing moves the entry to the end: setting "a" again in {a, b} leaves {b, a}, and
    // Play("") then picks b.
    std::erase_if(clips, [&](auto& entry) { return entry.first == name; });
    clips.emplace_back(std::move(name), std::move(clip));
}

void Read(const Json& from, ClipSet& to, Node&) {
    if (from.IsList())
        for (auto& name : from.Items())
            to.Set(name.String(), Clip::Named(name.String()));
    else
        for (auto& [name, clip] : from.Members())
            to.Set(name, clip.IsString() ? Clip::Named(clip.String()) : Clip::Parse(clip, name));
}

const std::shared_ptr<const Clip>& Animation::Get(const std::string& name) const {
    if (auto* found = clips.Find(name)) return *found;
    if (name.empty() && !clips.clips.empty()) return clips.clips.front().second;
    throw std::runtime_error("node '" + GetNode().Path() + "' has no clip '" + name + "'");
}

void Animation::Play(const std::string& name) {
    // Looked up before Stop, so an unknown name throws while the running clip goes on.
    const auto clip = Get(name);
    Stop();
    bound_ = BoundClip(clip, GetNode());
    current_ = name.empty() ? clips.clips.front().first : name;
    playing_ = atStart_ = true;
    clock_ = Clock();
    round_ = 0;
    phase_ = 0;
    ApplyClip();
}

void Animation::Stop() {
    ++playCount_;
    playing_ = false;
    if (auto end = std::exchange(end_, std::nullopt)) end->Set();
}

void Animation::Sample(const std::string& name, double time) { BoundClip(Get(name), GetNode()).Sample(time); }

double Animation::Length(const std::string& name) const {
    auto* clip = clips.Find(name);
    return clip ? (*clip)->seconds : 0;
}

Task<> Animation::Finished() {
    if (!end_) end_.emplace();
    auto result = end_->Result();
    // With nothing playing, Stop completes the new task at once instead of leaving it to wait for
    // some later play. The result is taken first because Stop empties end_.
    if (!playing_) Stop();
    return result;
}

/// What lies between the phase and `to`, in the order in which it comes.
void Animation::CollectEvents(double to, std::vector<std::string>& names) {
    const Clip& clip = *bound_.Get();
    auto look = [&](const Clip::Notice& notice) {
        const double at = Backwards() ? clip.seconds - notice.at : notice.at;
        // phase_ itself is left out because the step before already took it, unless atStart_ is
        // set. Backwards in a 2 s clip, a notice at 0.5 is due at phase 1.5.
        if (at <= to + kTimeEpsilon && (at > phase_ + kTimeEpsilon || atStart_)) names.push_back(notice.name);
    };
    if (Backwards())
        std::for_each(clip.notices.rbegin(), clip.notices.rend(), look);
    else
        std::for_each(clip.notices.begin(), clip.notices.end(), look);
    atStart_ = false;
}

void Animation::OnFrame(double) {
    if (!playing_) return;
    const Clip& clip = *bound_.Get();
    double left = (Clock() - std::exchange(clock_, Clock())) * std::abs(speed);
    std::vector<std::string> names;
    bool over = false;
    // One pass per round touched: in a looping 1 s clip at phase 0.75 with 0.5 left, the first
    // pass goes to 1 and the second from 0 to 0.25.
    while (!over) {
        const double to = std::min(phase_ + left, clip.seconds);
        CollectEvents(to, names);
        left -= to - phase_;
        phase_ = to;
        if (to < clip.seconds - kTimeEpsilon) break;
        // A clip without length ends here even if it loops, since its rounds would never use up
        // the time left.
        over = clip.wrap == Clip::Wrap::Once || clip.seconds <= 0;
        if (over) break;
        ++round_;
        phase_ = 0;
        atStart_ = clip.wrap == Clip::Wrap::Loop;
        if (left <= 0) break;
    }
    ApplyClip();

    const int turn = playCount_;
    for (auto& name : names) {
        event.Raise(name);
        // The listener started or stopped a clip, so the remaining names and the end belong to a
        // play that is over.
        if (turn != playCount_) return;
    }
    if (!over) return;
    Stop();
    ended.Raise(current_);
}

}  // namespace engine
