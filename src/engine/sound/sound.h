#pragma once
#include "engine/kernel/task.h"

namespace engine {

/// Plays music and effects. Without a sound card everything still takes its time; a clip that can't be read is logged
/// once and over at once. Times are real ones, whatever the game's time scale.
class Sound {
public:
    /// `delay`: seconds before it starts; `fade`: seconds in which it grows to its volume; `cutAfter`: ends it early.
    struct How {
        double volume = 1, pitch = 1, delay = 0;
        bool loop = false;
        double fade = 0;
        double cutAfter = 0;
    };
    /// A running sound; silent and over when it could not be played.
    class Voice {
    public:
        void Stop(double fade = 0) const;
        void SetVolume(double volume) const;
        bool Playing() const;
        double Length() const;    // of the clip, in seconds at its pitch
        Task<> Finished() const;  // when the clip has ended or was stopped, after any delay
    private:
        friend class Sound;
        struct State;
        std::shared_ptr<State> state_;
    };
    /// Plays a clip by name in sounds/, or by file path. A name with several files (gun_1, gun_2) picks one at random.
    static Voice Play(const std::string& clip, How how);
    static Voice Play(const std::string& clip) { return Play(clip, How{}); }
    /// Cross-fades to another looping track; "" stops the music. If that track is playing, only its volume changes.
    static void Music(const std::string& clip, double crossFade = 1, double volume = 1);
    static double Length(const std::string& clip);  // 0 when it can't be read
    static void StopAll();

private:
    struct Player;
};

}  // namespace engine
