#pragma once
#include "engine/view/graphics.h"

namespace engine {

// Small moving pictures that say that something runs, speaks or waits. They run on real time.

/// A round gauge: its amount shrinks clockwise from the top. An image, so that code can set its amount as of any other.
class Ring : public Image {
public:
    static const TypeOf<Ring> type;
    double width = 14;
    Color track{1, 1, 1, 0.12};
    Color dish = Color::Hex(0x1C0F50), edge = Color::Hex(0xF5EDFF);  // behind it; clear ones are left out
    Ring() { color = Color::Hex(0xFFCB45); }
    void Draw(Painter& painter) override;
    Vec2 Preferred() override { return {}; }
};

/// Rings that leave a portrait while someone speaks.
class Pulse : public Graphic {
public:
    static const TypeOf<Pulse> type;
    double seconds = 1.4, largest = 1.36;
    int rings = 2;
    Pulse() {
        color = Color::Hex(0x4BE3A5);
        catches_touches = false;
    }
    void Draw(Painter& painter) override;
};

/// Bars that dance with a voice.
class SoundBars : public Graphic {
public:
    static const TypeOf<SoundBars> type;
    int bars = 15;
    double level = 1;  // 0 is silence
    SoundBars() {
        color = Color::Hex(0x4BE3A5);
        catches_touches = false;
    }
    void Draw(Painter& painter) override;
};

/// Turns while something loads.
class Spinner : public Graphic {
public:
    static const TypeOf<Spinner> type;
    double seconds = 1;  // a round
    Spinner() { catches_touches = false; }
    void Draw(Painter& painter) override;
};

/// Lets its node float up and down.
class Bob : public Component {
public:
    static const TypeOf<Bob> type;
    double height = 6, seconds = 5.6, phase = 0;
    void OnEnable() override { home_ = GetNode().rect.position; }
    void OnFrame(double) override;
    void OnDisable() override { GetNode().rect.position = home_; }

private:
    Vec2 home_;
};

}  // namespace engine
