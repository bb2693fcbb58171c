#pragma once
#include "engine/motion/clip.h"

namespace engine {

/// Clips by the names under which they are played. In a template: a list of clip files, or an object whose values are
/// clip files or whole clips.
struct ClipSet {
    std::vector<std::pair<std::string, std::shared_ptr<const Clip>>> clips;
    const std::shared_ptr<const Clip>* Find(const std::string& name) const;
    void Set(std::string name, std::shared_ptr<const Clip> clip);
};
void Read(const Json& from, ClipSet& to, Node&);

/// Plays clips on its node and those below it, one at a time. Disabling it stops it.
class Animation : public Component {
public:
    static const TypeOf<Animation> type;
    ClipSet clips;
    std::string first;       // what Play() plays; the first of the clips when empty
    bool auto_play = false;  // each time it is enabled
    bool real_time = false;
    double speed = 1;  // below 0 it plays from the end to the beginning

    void Play() { Play(first); }
    /// Stops what is playing and plays this from its beginning. Throws when it has no such clip.
    void Play(const std::string& name);
    void Play(std::shared_ptr<const Clip> clip) {
        clips.Set(clip->name, clip);
        Play(clip->name);
    }
    void Stop();  // everything stays as it stands
    /// Shows a moment of a clip and plays nothing.
    void Sample(const std::string& name, double time);

    bool Playing() const { return playing_; }
    const std::string& Current() const { return current_; }  // the name of the last clip that was played
    double Length(const std::string& name) const;            // 0 when it has no such clip
    Task<> Finished();                                       // once the playing clip came to its end or was stopped
    Event<std::string> event;                                // one that the clip names
    Event<std::string> ended;                                // the name of a clip that came to its end

    void OnEnable() override {
        if (auto_play) Play();
    }
    void OnFrame(double) override;
    void OnDisable() override { Stop(); }

private:
    const std::shared_ptr<const Clip>& Get(const std::string& name) const;
    double Clock() const { return (real_time ? Loop::Get().real : Loop::Get().game).now; }
    bool Backwards() const {
        return (speed < 0) != (bound_.Get()->wrap == Clip::Wrap::BackAndForth && round_ % 2 == 1);
    }
    void ApplyClip() const { bound_.Sample(Backwards() ? bound_.Get()->seconds - phase_ : phase_); }
    void CollectEvents(double to, std::vector<std::string>& names);

    BoundClip bound_;
    std::string current_;
    bool playing_ = false;
    int playCount_ = 0;  // detects a Play or Stop from inside a listener
    double clock_ = 0;   // when it last moved
    int round_ = 0;
    double phase_ = 0;      // time since the round began
    bool atStart_ = false;  // the events at the start of the round are still due
    std::optional<Completion<>> end_;
};

}  // namespace engine
