#pragma once
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "loudness.h"

/// A small synthesizer, from which all sounds of the game are made. The same definitions always give the same samples.
namespace synth {

constexpr int kRate = 48000;
using Wave = std::vector<float>;  // one channel

double Hz(std::string_view note);  // "a4", "f#3", "bb5"

struct Random {
    std::uint32_t state = 1;
    double operator()(double low = 0, double high = 1) {
        state = state * 1664525u + 1013904223u;
        return low + (high - low) * (state >> 8) / double(1 << 24);
    }
};

/// How loud a sound is over its length: seconds of rise and of fall.
struct Shape {
    double rise = 0.005, fall = 0.1;
};

/// One overtone: its place above the tone, how loud it is, and the seconds in which it dies away.
struct Partial {
    double ratio, gain, ring;
};
Wave Ring(double hz, std::initializer_list<Partial> partials, double rise = 0.002);
Wave Marimba(double hz, double ring = 0.5);
Wave Kalimba(double hz, double ring = 1.4);
Wave Glass(double hz, double ring = 1.2);
Wave Bell(double hz, double ring = 3);
Wave Warm(double hz, double seconds, Shape shape = {0.01, 0.08});  // a round tone that holds

/// A struck string; `bright` from 0 to 1. Two of them a little apart sound like a santur.
Wave Pluck(double hz, double ring = 2, double bright = 0.5, std::uint32_t seed = 1);
Wave Santur(double hz, double ring = 2.2, std::uint32_t seed = 1);
/// A reed flute: slides into its tone, trembles, breathes.
Wave Ney(double hz, double seconds, std::uint32_t seed = 1);
/// Many slightly different voices with a slow rise.
Wave Pad(double hz, double seconds, Shape shape = {0.8, 1.2}, double dark = 1.6);

/// A tone that slides from one pitch to another; `rich` adds overtones.
Wave Glide(double from, double to, double seconds, Shape shape = {}, double rich = 0);
/// Noise around a pitch that slides; a small `width` whistles, a large one roars.
Wave Noise(double from, double to, double seconds, Shape shape = {}, double width = 1, std::uint32_t seed = 1);
Wave Drum(double hz, double seconds = 0.35);  // a frame drum's deep stroke
Wave Tap(double hz = 2500, double gain = 1);  // and the sharp one, or any small knock

/// The same sound at kRate, from a recording with another rate; from a false one it changes its pitch.
Wave Resample(const Wave& wave, double rate);

/// The picture in which sounds are put together.
class Mix {
public:
    /// A mix of fixed length wraps around: what rings past the end is heard at the start.
    explicit Mix(double loopSeconds = 0);
    Mix& Add(const Wave& wave, double at = 0, double gain = 1, double pan = 0);
    Mix& Add(const Mix& other, double at);
    /// The room around it all: how much of it, and the seconds it rings.
    Mix& Room(double wet, double seconds);
    /// Ends it after so many seconds at most, the last of them in a fade.
    Mix& Cut(double seconds, double fade);
    /// Turns what is louder than the rest down.
    Mix& Even();
    /// Brings the loudest moment, or music as a whole, to a level in LUFS, as a phone's loudspeaker gives it. Peaks are
    /// limited, and what can't be heard is trimmed.
    Mix& Level(double lufs);
    /// The same for what is heard as a whole although it is short, as speech is.
    Mix& LevelWhole(double lufs);
    /// Turns peaks down before they clip.
    Mix& Limit();
    double Seconds() const { return double(left_.size()) / kRate; }
    std::vector<float> Interleaved() const;

private:
    void CutDepths();  // what is below 25 Hz
    Mix& Amplify(double decibels);

    std::size_t loop_;
    Wave left_, right_;
};

/// A sound: how loud it is (see Mix::Level), its room, what it is made of, and its length if it repeats.
struct Sound {
    const char* name;
    double level;
    struct {
        double wet = 0, seconds = 0;
    } room;
    std::function<void(Mix&)> make;
    double loop = 0;
};
/// As it is, without its level.
Mix Make(const Sound& sound);
const std::vector<Sound>& Effects();
const std::vector<Sound>& Emotes();
const std::vector<Sound>& Music();

}  // namespace synth
