/*
 * Describes the game's sound effects as recipes that add short synthesized waves to a Mix at given
 * seconds. Effects() keeps them in one table, where an entry has a name, a level, a pair of
 * numbers and its recipe. The helpers above it read notes from text and turn them into melodies,
 * chords or background noises. Recipes capture nothing and keep their random generators to
 * themselves, so they can run on several threads at once.
 */
#include <cmath>

#include "synth.h"

// All effects stand in D, like the music, so that nothing clashes when they meet.
namespace synth {
namespace {

// Splits the text at single spaces and hands on each note's frequency and place. A rest makes no
// call but still counts: "d5 - a4" calls with 0 and 2, which is how Run gets its gap.
template <class F> void EachNote(std::string_view notes, F call) {
    for (int count = 0; !notes.empty(); ++count) {
        // Without a further space, find gives npos, and the size stands in for it as the end of
        // the last note.
        auto end = std::min(notes.find(' '), notes.size());
        if (notes[0] != '-') call(Hz(notes.substr(0, end)), count);
        // Skips the space too, but never more than is left, since remove_prefix must not go past
        // the end.
        notes.remove_prefix(std::min(end + 1, notes.size()));
    }
}
/// Notes one after another, each `apart` seconds after the one before; "-" is a rest.
template <class Instrument>
void Run(Mix& m, std::string_view notes, double at, double apart, Instrument play, double gain = 1) {
    // The last number moves the notes from side to side: 0 for the first, about 0.35 for the
    // second, -0.35 for the third and nearly 0 for the fourth.
    EachNote(notes,
             [&](double hz, int count) { m.Add(play(hz), at + apart * count, gain, 0.4 * std::sin(count * 2.1)); });
}
// The notes all start together, so their places don't matter here and a rest would change nothing.
void Chord(Mix& m, std::string_view notes, double at, double seconds, Shape shape, double gain, double dark = 1.7) {
    EachNote(notes, [&](double hz, int) { m.Add(Pad(hz, seconds, shape, dark), at, gain); });
}
// Run calls its instrument with the frequency alone. A plain pointer to Kalimba would lose the
// default arguments, so these functions fill them in.
Wave kalimba(double hz) { return Kalimba(hz); }
Wave marimba(double hz) { return Marimba(hz); }
Wave glass(double hz) { return Glass(hz); }
// The last argument is the frequency without its fraction, so it depends on the note alone and a
// repeated note gets the same one.
Wave santur(double hz) { return Santur(hz, 2.4, std::uint32_t(hz)); }

// A slide, then at 0.055 s a second one with a soft knock. The pitch scales the frequencies and
// leaves the times alone: 1.12 turns 5200 into 5824. Seeds 1 to 3 become 10 to 12 for the second
// noise, so no two of the noises share one.
void Card(Mix& m, std::uint32_t seed, double pitch) {
    m.Add(Noise(5200 * pitch, 2600 * pitch, 0.06, {0.004, 0.05}, 0.9, seed), 0, 1, -0.2);
    m.Add(Noise(3000 * pitch, 1500 * pitch, 0.05, {0.001, 0.045}, 0.7, seed + 9), 0.055, 0.9, 0.2);
    m.Add(Drum(190 * pitch, 0.06), 0.055, 0.25);
}
Wave WheelTick() {
    Wave tick = Marimba(Hz("d5"), 0.07);
    const Wave tap = Tap(2300);
    // The loop below writes as many samples as the tap has, so the tick must be at least that
    // long.
    tick.resize(std::max(tick.size(), tap.size()));
    for (std::size_t i = 0; i < tap.size(); ++i)
        tick[i] = 0.5f * tick[i] + tap[i];
    return tick;
}
// Each chirp is three glides of 0.035 s, 0.045 s apart, so it is over after 0.125 s, well before
// the next on its side. Both sides draw from one generator, which keeps them from chirping in
// step. The end limits only when a chirp may start.
void Crickets(Mix& m, double from, double to, double gain) {
    Random random{77};
    for (int side = -1; side <= 1; side += 2)
        for (double t = from + random(0, 0.3); t < to; t += random(0.45, 0.8))
            for (int i = 0; i < 3; ++i)
                m.Add(Glide(4300 + 250 * side, 4400 + 250 * side, 0.035, {0.01, 0.02}), t + 0.045 * i, gain,
                      0.7 * side);
}
void Birds(Mix& m, double from, double to, double gain) {
    Random random{12};
    for (double t = from; t < to; t += random(0.4, 0.9)) {
        // Drawn once for each call, so that its notes stay near one pitch and in one place.
        double hz = random(2600, 3800), pan = random(-0.8, 0.8);
        // The fraction is cut off: 4.7 gives four notes. The last of them starts 0.27 s into the
        // call and ends at 0.34 s, before the next call can begin.
        for (int i = 0, n = int(random(2, 5)); i < n; ++i)
            m.Add(Glide(hz * random(1, 1.3), hz * random(0.8, 1.1), 0.07, {0.015, 0.04}), t + 0.09 * i, gain, pan);
    }
}

}  // namespace

// The table is built at the first call and lives until the program ends, so references to its
// entries stay good. The name also becomes the file's name and must be unique. Levels go from -23
// for typing to -16 for the few loudest sounds.
const std::vector<Sound>& Effects() {
    static const std::vector<Sound> all = {
        // Touching the screen
        {"button",
         -21,
         {0.03, 0.2},
         [](Mix& m) {
             m.Add(Marimba(Hz("d5"), 0.16)).Add(Glide(330, 180, 0.05, {0.001, 0.04}), 0, 0.5).Add(Tap(3200, 0.25));
         }},
        {"confirm",
         -19,
         {0.06, 0.4},
         [](Mix& m) {
             Run(m, "a4 d5", 0, 0.075, marimba);
             // Sounds together with the second note of the run, an octave above it.
             m.Add(Kalimba(Hz("d6"), 0.5), 0.075, 0.25);
         }},
        {"cancel", -20, {0.04, 0.3}, [](Mix& m) { Run(m, "a5 e5", 0, 0.07, marimba); }},
        {"tab", -21, {0.03, 0.2}, [](Mix& m) { m.Add(Marimba(Hz("a5"), 0.1)).Add(Tap(4200, 0.4)); }},
        {"popup_open",
         -20,
         {0.08, 0.5},
         [](Mix& m) {
             // The noise and the two notes rise here; closing plays the same idea downwards.
             m.Add(Noise(500, 2400, 0.2, {0.03, 0.15}, 0.7), 0, 0.35);
             Run(m, "d5 a5", 0, 0.06, kalimba);
         }},
        {"popup_close",
         -21,
         {0.05, 0.3},
         [](Mix& m) {
             m.Add(Noise(2200, 450, 0.18, {0.04, 0.14}, 0.7), 0, 0.35);
             Run(m, "a5 d5", 0, 0.05, marimba, 0.8);
         }},
        {"select",
         -20,
         {0.05, 0.3},
         [](Mix& m) { m.Add(Glide(420, 880, 0.07, {0.005, 0.03}), 0, 0.8).Add(Glass(Hz("a5"), 0.4), 0.05, 0.4); }},
        {"error",
         -19,
         {0.04, 0.3},
         [](Mix& m) {
             // Two low tones, 0.13 s apart like the marimba notes an octave above them. Both
             // spacings must change together.
             m.Add(Warm(Hz("f4"), 0.11, {0.006, 0.05})).Add(Warm(Hz("e4"), 0.2, {0.006, 0.12}), 0.13);
             Run(m, "f5 e5", 0, 0.13, marimba, 0.8);
         }},
        {"hard_error",
         -17,
         {0.08, 0.6},
         [](Mix& m) {
             Run(m, "f5 d5 g#4", 0, 0.13, [](double hz) { return Warm(hz, 0.24, {0.006, 0.14}); });
             Run(m, "f5 d5 g#4", 0, 0.13, marimba, 0.6);
             // The third note falls on 2 * 0.13 s, and the drum lands under it.
             m.Add(Drum(70, 0.4), 0.26, 0.6);
         }},
        {"typing",
         -23,
         {0.02, 0.15},
         [](Mix& m) {  // longer than any message takes: whoever plays it cuts it off
             Random random{5};
             // Steps of about 0.07 s make some 170 strokes, each a tap with a faint low knock at
             // the same moment.
             for (double t = 0; t < 12; t += random(0.055, 0.085)) {
                 m.Add(Tap(random(2600, 4200), random(0.5, 1)), t, 1, random(-0.2, 0.2));
                 m.Add(Drum(random(260, 340), 0.03), t, 0.12);
             }
         }},
        {"whoosh",
         -18,
         {0.06, 0.5},
         [](Mix& m) {
             // The first noise rises on one side, and the second falls on the other from 0.18 s
             // on. They overlap for 0.1 s, so the sound crosses over without a hole.
             m.Add(Noise(300, 2600, 0.28, {0.2, 0.1}, 0.6, 2), 0, 1, -0.5)
                 .Add(Noise(2600, 500, 0.3, {0.06, 0.26}, 0.6, 3), 0.18, 0.9, 0.5);
         }},

        // Coins, prizes, the shop
        {"gem",
         -18,
         {0.12, 1.2},
         [](Mix& m) {
             Run(m, "d6 f#6 a6 d7", 0, 0.05, glass, 0.8);
             m.Add(Noise(7000, 7900, 0.5, {0.1, 0.4}, 0.3), 0.1, 0.12);
         }},
        {"reward",
         -18,
         {0.12, 1.4},
         [](Mix& m) {
             Run(m, "d4 a4 d5 e5 f#5 a5", 0, 0.065, kalimba, 0.8);
             // Four notes within 0.036 s are heard as one chord. It comes just after the climb,
             // whose last note is at 0.325 s, and the drum backs it.
             Run(m, "d5 f#5 a5 d6", 0.42, 0.012, glass, 0.5);
             m.Add(Drum(73, 0.4), 0.42, 0.5);
         }},
        {"prize",
         -17,
         {0.12, 1.5},
         [](Mix& m) {
             Run(m, "a4 d5 f#5 a5", 0, 0.09, santur, 0.8);
             // Four notes, 0.09 s apart, lead up to 0.36 s, where the chord takes the place of a
             // fifth.
             Chord(m, "d4 f#4 a4 d5", 0.36, 0.9, {0.05, 0.5}, 0.16, 1.1);
             Run(m, "d6 a6 f#6 d7", 0.42, 0.08, glass, 0.3);
         }},
        {"purchase",
         -17,
         {0.08, 0.9},
         [](Mix& m) {
             m.Add(Tap(5200, 0.6)).Add(Tap(3600, 0.6), 0.06);
             m.Add(Glass(Hz("e6"), 0.8), 0.12, 0.6).Add(Glass(Hz("a6"), 1), 0.2, 0.6);
             Run(m, "d4 a4 d5", 0.12, 0.015, kalimba, 0.7);
         }},
        {"magic",
         -18,
         {0.18, 1.6},
         [](Mix& m) {
             // Counts only notes that sound, so unlike in Run a rest in this line would leave no
             // gap. The sixteenth note comes at 15 * 0.055 = 0.825 s with a gain of 0.5.
             int count = 0;
             Random random{8};
             EachNote("d6 e6 d6 f#6 e6 a6 f#6 b6 a6 d7 b6 e7 d7 f#7 e7 f#7", [&](double hz, int) {
                 m.Add(Glass(hz, 0.7), count * 0.055, 0.2 + 0.02 * count, random(-0.9, 0.9));
                 ++count;
             });
             m.Add(Noise(1200, 7000, 0.9, {0.7, 0.2}, 0.5), 0, 0.25);
         }},
        {"wheel_start",
         -18,
         {0.04, 0.3},
         [](Mix& m) {  // the pegs of a wheel that turns for four seconds, ever slower
             constexpr int kPegs = 43;
             constexpr double kWay = kPegs + 0.5;  // it rests between two pegs
             // The wheel's way after t seconds is kWay * (1 - (1 - t / 4)^3), and this is that
             // formula solved for t. Peg 1 passes at 0.03 s, peg 42 at 2.70 s and peg 43 at 3.10
             // s, after which the wheel creeps on to its rest at 4 s. The ticks also grow louder,
             // up to a gain of 1.
             for (int peg = 1; peg <= kPegs; ++peg)
                 m.Add(WheelTick(), 4 * (1 - std::cbrt(1 - peg / kWay)), 0.6 + 0.4 * peg / kPegs);
         }},
        {"wheel_win",
         -17,
         {0.12, 1.3},
         [](Mix& m) {
             Run(m, "d5 f#5 a5 d6 a5 d6 f#6", 0, 0.08, kalimba);
             // Seven notes, 0.08 s apart, end where the eighth would come, at 0.56 s. The quick
             // chord and the drum land there.
             Run(m, "d4 a4 d5 f#5", 0.56, 0.01, santur, 0.7);
             m.Add(Drum(73, 0.4), 0.56, 0.7);
         }},

        // The table
        {"match_found",
         -17,
         {0.15, 1.6},
         [](Mix& m) {
             m.Add(Bell(Hz("d4"), 3.5), 0, 0.8)
                 .Add(Drum(65, 0.5), 0, 0.5)
                 .Add(Drum(80, 0.3), 0.42, 0.4)
                 .Add(Drum(65, 0.5), 0.72, 0.5);
             // The fourth note, at 0.42 s, meets the second drum, and the last drum comes one step
             // after the sixth note.
             Run(m, "d4 a4 d5 e5 f5 a5", 0.12, 0.1, santur, 0.7);
         }},
        {"play",
         -17,
         {0.1, 0.9},
         [](Mix& m) {
             m.Add(Drum(73, 0.4), 0, 0.9).Add(Noise(400, 3000, 0.25, {0.15, 0.1}, 0.6), 0, 0.3);
             Run(m, "d4 a4 d5", 0.02, 0.05, santur, 0.8);
         }},
        {"card_1", -20, {0.05, 0.25}, [](Mix& m) { Card(m, 1, 1); }},
        {"card_2", -20, {0.05, 0.25}, [](Mix& m) { Card(m, 2, 1.12); }},
        {"card_3", -20, {0.05, 0.25}, [](Mix& m) { Card(m, 3, 0.9); }},
        {"shuffle",
         -19,
         {0.05, 0.3},
         [](Mix& m) {
             Random random{3};
             for (int i = 0; i < 22; ++i) {
                 // Each flap lasts 0.035 s and the next comes after 0.038 s, so they stay apart.
                 // The counter as a seed gives every flap its own noise.
                 Wave flap = Noise(random(3200, 5600), 2400, 0.035, {0.002, 0.03}, 0.8, std::uint32_t(i));
                 m.Add(flap, i * 0.038, random(0.5, 1), random(-0.5, 0.5));
             }
         }},
        {"turn_start",
         -20,
         {0.12, 1},
         [](Mix& m) {
             // The notes climb here, and "turn_end" plays the same three downwards.
             m.Add(Bell(Hz("d4"), 2), 0, 0.5);
             Run(m, "a4 d5 a5", 0, 0.11, kalimba);
         }},
        {"turn_end", -18, {0.1, 0.8}, [](Mix& m) { Run(m, "a5 d5 a4", 0, 0.1, kalimba, 0.8); }},
        {"countdown",
         -18,
         {0.06, 0.4},
         [](Mix& m) { m.Add(Marimba(Hz("a5"), 0.22)).Add(Warm(Hz("a4"), 0.09, {0.004, 0.06}), 0, 0.4); }},
        {"vote",
         -17,
         {0.08, 0.6},
         [](Mix& m) {
             // The swish lasts 0.07 s, and the stamp lands at 0.06 s, just as it runs out.
             m.Add(Noise(1800, 700, 0.07, {0.01, 0.05}, 0.7), 0, 0.5);
             m.Add(Drum(95, 0.25), 0.06, 0.6).Add(Tap(1200), 0.06).Add(Marimba(Hz("d5"), 0.4), 0.06, 0.7);
         }},
        {"who_votes",
         -17,
         {0.14, 1.2},
         [](Mix& m) {
             m.Add(Drum(73, 0.4)).Add(Drum(73, 0.4), 0.3, 0.8).Add(Drum(73, 0.4), 0.45);
             // A quick minor chord on the third drum beat.
             Run(m, "d4 f4 a4", 0.45, 0.01, santur, 0.7);
         }},
        {"prompt", -18, {0.14, 1.2}, [](Mix& m) { Run(m, "d5 e5 a5", 0, 0.14, kalimba, 0.9); }},
        {"wake",
         -18,
         {0.2, 1.8},
         [](Mix& m) {
             m.Add(Bell(Hz("a4"), 2.2), 0, 0.35);
             Run(m, "d5 a5 e6", 0.05, 0.18, glass, 0.6);
         }},
        {"declare",
         -17,
         {0.18, 1.8},
         [](Mix& m) {
             // The first entry names std::pair because bare braces give the loop no type to work
             // out, and its 0. has a point so that the times don't become whole numbers. The third
             // knock is the heaviest, and the bell and the strings start with it.
             for (auto [at, gain] : {std::pair(0., 0.7), {0.18, 0.5}, {0.36, 1.}})
                 m.Add(Drum(68, 0.5), at, gain).Add(Tap(1600, 0.6), at, gain);
             m.Add(Bell(Hz("d4"), 3), 0.36, 0.6);
             Run(m, "d4 eb4 f#4 a4", 0.36, 0.09, santur, 0.7);
         }},
        {"night_falls",
         -19,
         {0.2, 2.2},
         [](Mix& m) {
             Chord(m, "d2 a2 d3 f3", 0, 4.5, {1.2, 2.5}, 0.3, 1.9);
             Run(m, "a5 f5 eb5 d5", 0.2, 0.42, glass, 0.35);
             m.Add(Bell(Hz("d3"), 4), 0.1, 0.45).Add(Noise(300, 700, 4, {1.5, 2.2}, 0.5), 0, 0.25);
             // They come in before the last glass note at 1.46 s and stop within the chord, which
             // lasts 4.5 s.
             Crickets(m, 1.2, 4, 0.05);
         }},
        {"day_breaks",
         -19,
         {0.18, 1.8},
         [](Mix& m) {
             // D major, where the night has D minor: the f# is the brighter third.
             Chord(m, "d3 a3 d4 f#4", 0, 3.6, {0.7, 2}, 0.27);
             Run(m, "d4 a4 d5 f#5 a5", 0.1, 0.16, santur, 0.5);
             Birds(m, 0.7, 3.2, 0.1);
         }},
        {"gun",
         -16,
         {0.25, 1.5},
         [](Mix& m) {
             // A short bright crack, a longer dark roar and a falling thump start together. Their
             // gains set the balance among the three; the level of the whole comes from the table.
             m.Add(Noise(3800, 600, 0.1, {0.0004, 0.09}, 1.3, 4), 0, 2.4)
                 .Add(Noise(900, 160, 0.5, {0.001, 0.48}, 1, 5), 0, 1.7);
             m.Add(Glide(150, 38, 0.32, {0.001, 0.28}), 0, 1.3);
         }},
        {"reload",
         -18,
         {0.06, 0.4},
         [](Mix& m) {
             // Two pairs of clicks, each with a ring a little below its tap: 2600 Hz rings at
             // 2158.
             for (auto [at, hz] : {std::pair(0., 2600.), {0.09, 1700.}, {0.34, 2100.}, {0.4, 3000.}})
                 m.Add(Tap(hz, 0.6), at)
                     .Add(Ring(hz * 0.83, {{1, 0.3, 0.09}, {1.47, 0.25, 0.07}, {2.09, 0.2, 0.05}}), at);
         }},
        {"miss",
         -17,
         {0.12, 1},
         [](Mix& m) {
             m.Add(Tap(1900))
                 .Add(Noise(2400, 300, 0.4, {0.01, 0.38}, 0.5), 0.03, 0.7)
                 .Add(Warm(Hz("d4"), 0.4, {0.02, 0.35}), 0.05, 0.3);
         }},
        {"heal",
         -17,
         {0.2, 1.8},
         [](Mix& m) {
             Chord(m, "d4 a4 e5", 0, 1.6, {0.4, 1}, 0.2, 1.9);
             Run(m, "a4 d5 e5 a5", 0.05, 0.13, glass, 0.6);
         }},
        {"silence",
         -18,
         {0.1, 0.8},
         [](Mix& m) {
             // The falling tone starts at 0.3 s, while the hiss of 0.5 s is still there.
             m.Add(Noise(5200, 6200, 0.5, {0.08, 0.3}, 0.8), 0, 0.6)
                 .Add(Glide(Hz("a4"), Hz("d3"), 0.5, {0.02, 0.3}, 0.2), 0.3, 0.6);
         }},
        {"target",
         -17,
         {0.14, 1.2},
         [](Mix& m) {
             // Two double beats, 0.7 s apart, like a heart.
             for (double at : {0., 0.2, 0.7, 0.9})
                 m.Add(Drum(62, 0.28), at, 0.5).Add(Tap(900, 0.8), at);
             Chord(m, "d4 eb4 a4 d5", 0, 1.5, {0.6, 0.5}, 0.2, 1.3);
         }},
        {"found_good",
         -17,
         {0.14, 1.2},
         [](Mix& m) {
             Run(m, "d5 f#5 a5", 0, 0.12, kalimba);
             Chord(m, "d4 a4", 0.2, 1.2, {0.1, 0.9}, 0.2);
         }},
        {"found_bad",
         -16,
         {0.16, 1.5},
         [](Mix& m) {
             m.Add(Drum(58, 0.6));
             // The g# against the d is a tritone, where "found_good" has the clean fifth from d to
             // a.
             Chord(m, "d3 g#3 eb4", 0, 1.5, {0.02, 1.3}, 0.28, 1.2);
             Run(m, "eb4 d4", 0.05, 0.2, santur, 0.7);
         }},
        {"creepy",
         -19,
         {0.25, 2.4},
         [](Mix& m) {
             Chord(m, "d3 eb4 a4 bb4", 0, 3.6, {1.8, 1.6}, 0.25, 1.2);
             m.Add(Noise(250, 1300, 2, {1.8, 0.1}, 0.2), 0, 0.5);
             // The noise swells for 2 s, and the first glass note comes as it stops. The second, a
             // half step lower, answers from the other side.
             m.Add(Glass(Hz("eb6"), 1.6), 2, 0.25, 0.6).Add(Glass(Hz("d6"), 1.6), 2.35, 0.2, -0.6);
         }},
        {"leave",
         -18,
         {0.1, 0.8},
         [](Mix& m) {
             Run(m, "a5 f5 d5", 0, 0.13, marimba);
             m.Add(Drum(85, 0.25), 0.4, 0.5).Add(Noise(900, 300, 0.2, {0.01, 0.18}, 0.6), 0.4, 0.4);
         }},
        {"win",
         -16,
         {0.15, 1.6},
         [](Mix& m) {
             Run(m, "d4 f#4 a4 d5 - a4 d5", 0, 0.1, santur, 0.8);
             // The run with its rest fills seven steps of 0.1 s, so the chords begin at 0.7 s. G,
             // A and D lead home in D major. The first two last 0.42 s but are 0.4 s apart, so
             // each reaches into the next.
             Chord(m, "g3 b3 d4 g4", 0.7, 0.42, {0.03, 0.12}, 0.2, 1.1);
             Chord(m, "a3 c#4 e4 a4", 1.1, 0.42, {0.03, 0.12}, 0.2, 1.1);
             Chord(m, "d3 d4 f#4 a4 d5", 1.5, 1.9, {0.03, 1.4}, 0.2, 1.1);
             Run(m, "d5 f#5 a5 d6 f#6", 1.5, 0.07, kalimba, 0.7);
             for (double at : {0.7, 1.1, 1.3, 1.5})
                 m.Add(Drum(73, 0.45), at, 0.9);
         }},
        {"lose",
         -17,
         {0.18, 2},
         [](Mix& m) {
             Run(m, "a4 g4 f4 eb4 d4", 0, 0.3, santur, 0.8);
             Chord(m, "d3 f3 a3", 0, 1.2, {0.15, 0.5}, 0.26);
             // Starts with the run's eb4 at 0.9 s, which belongs to this chord. The chord before
             // lasts until 1.2 s and this one until 1.6 s, so there is no silence between them.
             Chord(m, "g2 bb3 eb4", 0.9, 0.7, {0.15, 0.4}, 0.26);
             Chord(m, "d2 a2 d3 f3", 1.35, 2, {0.15, 1.4}, 0.26);
         }},

        // For fun
        {"rimshot",
         -17,
         {0.08, 0.6},
         [](Mix& m) {
             m.Add(Drum(150, 0.2)).Add(Drum(110, 0.25), 0.16);
             // After two drum beats the cymbal, drum and tap fall together at 0.4 s.
             m.Add(Noise(7000, 7800, 0.9, {0.001, 0.88}), 0.4, 0.8).Add(Drum(75, 0.3), 0.4).Add(Tap(1800), 0.4);
         }},
    };
    return all;
}

}  // namespace synth
