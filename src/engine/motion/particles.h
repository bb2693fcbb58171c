#pragma once
#include "engine/motion/effect.h"
#include "engine/view/canvas.h"

namespace engine {

/// Many small pictures that fly, fall and fade: confetti, sparks, snow.
class Particles : public Graphic {
public:
    static const TypeOf<Particles> type;
    std::shared_ptr<const Effect> effect;
    bool auto_play = true;  // each time it is enabled
    bool loop = false;      // begins again at its end; also when the effect itself does
    bool real_time = false;
    bool destroy_when_over = false;  // the whole node

    Particles() { catches_touches = false; }
    void Play();
    void StopEmitting();  // those that fly end their lives
    void Clear();         // all are gone at once
    bool Emitting() const { return emitting_; }
    std::size_t Count() const { return particles_.size(); }
    Event<> over;  // nothing comes any more, and the last is gone

    void OnEnable() override;
    void OnFrame(double) override;
    void OnDisable() override { Clear(); }
    void Draw(Painter& painter) override;
    Area Reach() override { return reach_; }

private:
    struct Particle {
        Vec2 at, speed;
        double age = 0, life = 1, size = 1, turn = 0, spin = 0, phase = 0;
        Color color;
        int look = 0;
    };
    double Clock() const { return (real_time ? Loop::Get().real : Loop::Get().game).now; }
    void Emit(double seconds);
    void Spawn(double age);
    void Move(Particle& particle, double seconds) const;
    std::vector<Particle> particles_;
    std::vector<Sprite> sprites_;  // of the effect's looks; empty for plain shapes
    Area reach_;
    bool emitting_ = false;
    double clock_ = 0, time_ = 0;  // since the effect began
    double pending_ = 0;           // the fraction of a particle that is due
};

}  // namespace engine
