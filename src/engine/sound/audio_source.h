#pragma once
#include "engine/kernel/node.h"
#include "engine/sound/sound.h"

namespace engine {

/// Plays one clip at a time from a node, and falls silent with it.
class AudioSource : public Component {
public:
    static const TypeOf<AudioSource> type;
    std::string clip;
    double pitch = 1;
    bool loop = false;

    void Play(double delay = 0);  // anew, if it plays already
    void Stop(double fade = 0) { voice_.Stop(fade); }
    bool Playing() const { return voice_.Playing(); }
    Task<> Finished() const { return voice_.Finished(); }
    double Volume() const { return volume_; }
    void SetVolume(double volume);
    /// Plays on without a sound.
    void SetMuted(bool muted);
    bool IsMuted() const { return muted_; }
    void OnDisable() override { Stop(); }

private:
    double Audible() const { return muted_ ? 0 : volume_; }
    double volume_ = 1;
    bool muted_ = false;
    Sound::Voice voice_;
};

}  // namespace engine
