/*
 * Puts together the emotes' sounds from a few shared gestures, listed by Emotes() in a table like
 * that of the effects. Chop, Punch and Slap strike at the same three times and end in SeeStars,
 * while Boom and Pop build up to one blast. Since the times follow the animations, a change there
 * must be repeated here.
 */
#include "synth.h"

// What the emotes sound like when they land. The times follow the "hit" animations in resources/skeletons/emote_*.
namespace synth {
namespace {

constexpr double kStrikes[] = {0.22, 0.56, 0.9};
constexpr double kBlast = 0.55;

void Splat(Mix& m, double at = 0) {
    m.Add(Drum(110, 0.14), at).Add(Noise(1800, 350, 0.22, {0.002, 0.2}, 1.2), at, 0.9);
    Random random{5};
    // The drops grow quieter, from 0.26 at 0.08 s to just above 0.05 at the end. Beyond 0.6 s the
    // gain would turn negative.
    for (double t = 0.08; t < 0.5; t += random(0.04, 0.1))
        m.Add(Glide(random(300, 600), random(700, 1300), 0.04, {0.004, 0.03}), at + t, 0.3 - t / 2, random(-0.6, 0.6));
}

void Crack(Mix& m) {
    m.Add(Tap(3600)).Add(Tap(5200, 0.7), 0.02).Add(Tap(4300, 0.5), 0.045);
    Splat(m, 0.05);
}

void Fizz(Mix& m) {
    Splat(m);
    m.Add(Noise(7000, 5000, 1.1, {0.05, 0.9}, 0.6), 0.05, 0.25);
}

void SeeStars(Mix& m) {
    // After the last strike at 0.9 s; the sixth note comes at 1.7 s.
    double at = 1.05;
    for (auto note : {"a6", "f#6", "d6", "a6", "f#6", "d6"}) {
        m.Add(Glass(Hz(note), 0.3), at, 0.1);
        at += 0.13;
    }
}

void Chop(Mix& m) {
    for (double at : kStrikes)
        m.Add(Tap(1100), at).Add(Marimba(Hz("d4"), 0.14), at, 0.7).Add(Glass(Hz("a6"), 0.15), at, 0.15);
    SeeStars(m);
}

void Punch(Mix& m) {
    for (double at : kStrikes)
        m.Add(Drum(85, 0.2), at, 0.7).Add(Noise(1400, 400, 0.09, {0.001, 0.08}, 1.3), at);
    SeeStars(m);
}

void Slap(Mix& m) {
    for (double at : kStrikes)
        m.Add(Noise(1700, 700, 0.07, {0.001, 0.065}, 0.9), at).Add(Drum(240, 0.06), at, 0.6);
    SeeStars(m);
}

void Boom(Mix& m) {
    // The hiss lasts exactly until the blast, so moving kBlast moves both.
    m.Add(Noise(6000, 7500, kBlast, {0.05, 0.02}, 0.5), 0, 0.12);
    m.Add(Drum(48, 0.9), kBlast).Add(Noise(1400, 70, 1.2, {0.002, 1.1}, 1.6), kBlast);
}

void Pop(Mix& m) {
    m.Add(Glide(500, 1100, kBlast, {0.1, 0.02}, 0.5), 0, 0.12);
    m.Add(Noise(2600, 900, 0.08, {0.001, 0.07}, 1.6), kBlast).Add(Drum(200, 0.08), kBlast, 0.7);
}

void Love(Mix& m) {
    double at = 0.1;
    // Must come before the loop, which moves the time on.
    m.Add(Drum(62, 0.28), at, 0.7).Add(Drum(52, 0.3), at + 0.24, 0.5);
    for (auto note : {"d5", "f#5", "a5", "d6", "f#6"}) {
        m.Add(Kalimba(Hz(note), 0.9), at, 0.5);
        at += 0.2;
    }
}

void Kiss(Mix& m) {
    m.Add(Glide(1300, 3200, 0.09, {0.05, 0.01}, 0.3), 0, 0.5).Add(Tap(2400), 0.09);
    m.Add(Kalimba(Hz("a5"), 0.7), 0.3, 0.4).Add(Kalimba(Hz("d6"), 0.9), 0.5, 0.4);
}

}  // namespace

const std::vector<Sound>& Emotes() {
    // Splat needs a lambda because its default time is lost when it is used as a plain function
    // pointer.
    static const std::vector<Sound> all = {
        {"emote_splat", -19, {0.04, 0.3}, [](Mix& m) { Splat(m); }},
        {"emote_crack", -19, {0.04, 0.3}, Crack},
        {"emote_fizz", -19, {0.04, 0.3}, Fizz},
        {"emote_chop", -19, {0.06, 0.4}, Chop},
        {"emote_punch", -19, {0.05, 0.3}, Punch},
        {"emote_slap", -19, {0.06, 0.3}, Slap},
        {"emote_boom", -16, {0.15, 1.0}, Boom},
        {"emote_pop", -19, {0.08, 0.4}, Pop},
        {"emote_love", -19, {0.12, 0.9}, Love},
        {"emote_kiss", -19, {0.08, 0.6}, Kiss},
    };
    return all;
}

}  // namespace synth
