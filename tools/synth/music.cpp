/*
 * Turns pieces of music written as short strings into sounds that loop. Music() wraps each entry
 * of kPieces in a Sound whose make function calls Play, so nothing is rendered until that function
 * runs. Play goes through the bars, picks the chord, figure, drum strokes and melody by the bar's
 * number modulo the length of each list, and adds the strokes to the Mix at their times. The Sound
 * also carries the exact length of all bars as its loop, and the Mix wraps around whatever rings
 * past it.
 */
#include <cmath>
#include <sstream>
#include <stdexcept>

#include "synth.h"

namespace synth {
namespace {

/// A piece of music with four beats a bar. Chords, figures, drums and melody go round until its bars are full. Its end
/// rings on in its start, so that it can repeat without a gap.
struct Piece {
    const char* name;
    double level;  // LUFS
    double room;   // the seconds that it rings
    int bars;
    // It has four beats, so a bar of 3 seconds gives beats of 0.75 seconds, or 80 a minute.
    double bar;          // seconds
    // Counted from 0: the default leaves four bars without drums, and 0 starts them at once.
    int drumsFrom = 4;   // the bar in which the drums come in
    const char* chords;  // one a bar, from the bass up: "d2,a3,d4,f#4"
    const char* figure;  // eight strokes a bar on the chord's notes: 0 is the bass, past the last an octave up
    const char* melody;  // bars between "|", of notes with their beats: "a4:1.5"; "-" rests
    const char* drum;    // sixteen strokes a bar: "o" deep, "x" sharp
    // Factors that weigh the layers against each other. plucks covers both the bass strokes and
    // the figure above them.
    struct {
        double pad, plucks, song, drums;
    } gain;
    // It is given the length of each note but may ignore it, as Thumbs does.
    Wave (*voice)(double hz, double seconds, std::uint32_t seed);  // sings the melody
    // The exponent by which Pad weakens the overtones: number n gets 1 / n^dark, so at 1.9 the
    // second has about 0.27 of the first.
    double dark;                                                   // the pad
};

// Drops empty parts, so doubled blanks and those around a "|" do no harm. An empty text gives an
// empty list, which Play can't use, because it takes the bar's number modulo the size of the list.
std::vector<std::string> Cut(const char* text, char at) {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, at);)
        if (!part.empty()) parts.push_back(part);
    return parts;
}

// Every layer is placed in seconds from the start of the piece. The lists may differ in length:
// with 16 chords and 2 figures, bar 17 (counted from 0) takes chord 1 and figure 1. The number of
// bars should be a multiple of each length, or a cycle breaks off where the piece repeats.
void Play(Mix& m, const Piece& piece) {
    double bar = piece.bar, beat = bar / 4;
    auto chords = Cut(piece.chords, ' '), figures = Cut(piece.figure, ' '), drums = Cut(piece.drum, ' '),
         melody = Cut(piece.melody, '|');
    // One generator serves all layers in the order of the calls, so adding or removing a call
    // shifts the timing and loudness of everything after it.
    Random random{99};  // no hand strikes twice alike
    auto late = [&] { return random(0, 0.012); };
    for (std::size_t b = 0; b < std::size_t(piece.bars); ++b) {
        auto notes = Cut(chords[b % chords.size()].c_str(), ',');
        double start = bar * double(b);
        // Each chord outlasts its bar by 1.2 seconds. At 3 seconds a bar it fades from 2.6 to 4.2
        // while the next one rises from 3 to 3.9, so they melt into each other. The bass is softer
        // and stays in the middle, as sin(0) is 0.
        for (std::size_t n = 0; n < notes.size(); ++n)
            m.Add(Pad(Hz(notes[n]), bar + 1.2, {0.9, 1.6}, piece.dark), start, piece.gain.pad * (n ? 1 : 0.8),
                  0.5 * std::sin(double(n) * 2));
        // The bass is struck on the first beat and again, softer and shorter, halfway between the
        // third and the fourth.
        m.Add(Pluck(Hz(notes[0]), 2.5, 0.15), start + late(), piece.gain.plucks * 1.4);
        m.Add(Pluck(Hz(notes[0]), 1.5, 0.12), start + 2.5 * beat + late(), piece.gain.plucks * 0.8);
        auto& figure = figures[b % figures.size()];
        for (std::size_t i = 0; i < figure.size(); ++i) {
            if (figure[i] == '.') continue;
            auto number = std::size_t(figure[i] - '0');
            // The notes an octave up leave out the bass: in a chord of four, 4 is note 1 doubled
            // and 5 is note 2 doubled. From 7 on, at() throws.
            double hz = number < notes.size() ? Hz(notes[number]) : 2 * Hz(notes.at(number - notes.size() + 1));
            // Strokes 0 and 4, on the first and third beat, are stressed.
            double gain = piece.gain.plucks * (i % 4 ? 0.55 : 0.8) * random(0.8, 1);
            m.Add(Santur(hz, 2, std::uint32_t(i + 8 * b)), start + beat / 2 * double(i) + late(), gain,
                  0.35 * std::sin(double(i)));
        }
        auto& strokes = drums[b % drums.size()];
        for (std::size_t i = 0; int(b) >= piece.drumsFrom && i < strokes.size(); ++i) {
            double at = start + beat / 4 * double(i) + late();
            if (strokes[i] == 'o') m.Add(Drum(68, 0.5), at, piece.gain.drums * random(0.85, 1));
            if (strokes[i] != 'x') continue;
            // A click of noise, with a short and quiet drum under it for body. Both use the same
            // time, so they sound as one stroke.
            m.Add(Tap(1900, 0.5), at, piece.gain.drums * random(0.5, 0.9), 0.25)
                .Add(Drum(210, 0.08), at, piece.gain.drums * 0.2, 0.25);
        }
        // Counts the beats since the start of the bar, rests included.
        double at = 0;
        for (auto& note : Cut(melody[b % melody.size()].c_str(), ' ')) {
            auto colon = note.find(':');
            double beats = std::stod(note.substr(colon + 1));
            if (note[0] != '-') {
                // Sixteen seeds a bar, one for each quarter of a beat: a note 1.5 beats into bar 2
                // gets 2 * 16 + 6 = 38.
                Wave tone =
                    piece.voice(Hz(note.substr(0, colon)), beats * beat, std::uint32_t(double(b) * 16 + at * 4));
                m.Add(tone, start + at * beat + late(), piece.gain.song, -0.15);
            }
            at += beats;
        }
        // The exact comparison works for halves and quarters of a beat, which binary numbers hold
        // without rounding; thirds could miss 4. The error shows when the piece is rendered, not
        // when Music() lists it.
        if (at != 4) throw std::invalid_argument("a bar without four beats: " + melody[b % melody.size()]);
    }
}

// Slightly longer than the note, so that its fading end reaches into the next one.
Wave Flute(double hz, double seconds, std::uint32_t seed) { return Ney(hz, seconds + 0.15, seed); }
// Rings by its pitch and not by the length of the note, so quick notes overlap.
Wave Thumbs(double hz, double, std::uint32_t) { return Kalimba(hz, 1.8); }

// The fields must be named in the order in which Piece declares them, and one that is left out
// takes its default, as drumsFrom does. The sounds keep references to these entries, so the array
// has to live as long as they do.
const Piece kPieces[] = {
    // the village in the evening sun
    {.name = "music_home",
     .level = -24,
     .room = 1.8,
     .bars = 32,
     .bar = 3,
     .chords = "d2,a3,d4,f#4 d2,a3,e4,f#4 b2,a3,d4,f#4 b2,a3,d4,e4 g2,b3,d4,f#4 g2,b3,d4,a4 a2,a3,d4,e4 "
               "a2,a3,c#4,e4 "
               "d2,a3,d4,f#4 f#2,a3,c#4,e4 g2,b3,d4,f#4 g2,bb3,d4,e4 d3,a3,d4,f#4 b2,a3,d4,f#4 "
               "e2,b3,d4,g4 a2,b3,d4,e4",
     .figure = "123.4321 .23.5.31",
     .melody = "-:2 a4:.5 b4:.5 d5:1 | e5:1.5 d5:.5 a4:2 | -:1 b4:.5 d5:.5 f#5:1 e5:1 | d5:3 -:1 | "
               "-:2 b4:.5 d5:.5 f#5:1 | e5:1.5 d5:.5 b4:1 a4:1 | d5:2 e5:2 | c#5:1 a4:3 | "
               "f#5:1.5 e5:.5 d5:1 a4:1 | c#5:1.5 e5:.5 c#5:1 a4:1 | b4:1 d5:1 f#5:1 e5:1 | d5:1 bb4:1 g4:2 | "
               "a4:1 d5:1 f#4:2 | -:2 f#4:.5 a4:.5 b4:1 | g4:1 b4:1 e5:2 | d5:1.5 e5:.5 a4:2 | "
               "-:4 | -:2 f#5:1 e5:1 | d5:1.5 b4:.5 a4:2 | -:4 | b4:1 d5:1 g5:1 f#5:1 | e5:1.5 d5:.5 b4:2 | "
               "a4:1 d5:1 e5:2 | "
               "e5:1 c#5:1 a4:2 | -:1 d5:.5 e5:.5 f#5:1 a5:1 | a5:1.5 g5:.5 e5:1 c#5:1 | d5:1 b4:1 d5:2 | "
               "bb4:1.5 d5:.5 e5:1 g4:1 | f#4:2 a4:2 | -:2 d5:1 b4:1 | g4:1 b4:1 e5:1 d5:1 | e5:1 c#5:1 a4:2",
     .drum = "o.....x.o...x.x. o.....x...o.x...",
     .gain = {.pad = 0.05, .plucks = 0.24, .song = 0.2, .drums = 0.16},
     .voice = Thumbs,
     .dark = 1.9},

    // ten strangers on their way to one table; it is faded in slowly, so it begins with its best
    {.name = "music_search",
     .level = -24,
     .room = 1.3,
     .bars = 32,
     .bar = 2.5,
     .drumsFrom = 0,
     .chords = "d2,a3,d4,f4 d2,a3,d4,e4 bb2,bb3,d4,f4 bb2,bb3,d4,e4 g2,bb3,d4,g4 g2,bb3,d4,f4 "
               "a2,a3,d4,e4 a2,a3,c#4,e4",
     .figure = "12341234 1.342.34",
     .melody = "f5:1.5 e5:.5 d5:1 a4:1 | -:2 a4:1 d5:1 | d5:1 f5:1 bb4:2 | -:2 d5:1 e5:1 | "
               "g5:1.5 f5:.5 d5:2 | -:4 | e5:2 d5:2 | c#5:3 -:1 | "
               "-:4 | -:2 a4:1 d5:1 | f5:1.5 e5:.5 d5:2 | -:4 | d5:1 bb4:1 g4:2 | -:2 f4:1 g4:1 | a4:3 -:1 "
               "| -:2 c#5:1 e5:1",
     .drum = "o..xo.x.o..xo.xx",
     .gain = {.pad = 0.045, .plucks = 0.24, .song = 0.14, .drums = 0.2},
     .voice = Thumbs,
     .dark = 1.8},

    // everyone talks: it leaves the room to them
    {.name = "music_day",
     .level = -21,
     .room = 2,
     .bars = 64,
     .bar = 3,
     .chords = "d2,a3,d4,f4 d2,a3,d4,g4 c3,g3,c4,e4 c3,g3,c4,g4 bb2,f3,bb3,d4 g2,g3,bb3,d4 "
               "a2,a3,d4,e4 a2,a3,c#4,e4 "
               "d2,a3,d4,f4 f2,a3,c4,f4 g2,bb3,d4,g4 g2,bb3,d4,f4 bb2,f3,bb3,d4 c3,g3,c4,e4 "
               "d2,a3,d4,e4 d2,a3,d4,f4",
     .figure = "1..2.3.. ..1.2.4. 1.3..2.. ...2..3.",
     .melody = "-:4 | -:3 a4:1 | g4:2 e4:2 | -:4 | d4:1 f4:1 g4:2 | -:4 | e4:3 -:1 | -:4 | "
               "-:2 d4:1 f4:1 | a4:2 g4:2 | -:4 | -:2 bb4:1 a4:1 | f4:4 | -:4 | e4:2 d4:2 | -:4 | "
               "a4:1 d5:3 | -:4 | -:2 c5:1 g4:1 | e4:2 -:2 | -:4 | bb4:2 g4:2 | -:4 | a4:1 e4:3 | "
               "-:4 | -:1 c5:1 a4:2 | g4:4 | -:4 | d5:2 bb4:2 | c5:1 g4:3 | -:4 | a4:2 -:2",
     .drum = "o.......o..x.... o.....x.o.......",
     .gain = {.pad = 0.07, .plucks = 0.13, .song = 0.14, .drums = 0.1},
     .voice = Thumbs,
     .dark = 1.6},

    // everyone sleeps, someone doesn't
    {.name = "music_night",
     .level = -21,
     .room = 3,
     .bars = 48,
     .bar = 4.2,
     .chords = "d2,d3,a3,d4 d2,eb3,a3,d4 d2,g3,bb3,d4 d2,f#3,a3,d4 g2,g3,bb3,d4 c2,g3,c4,eb4 "
               "d2,eb3,a3,f#4 d2,d3,a3,d4 "
               "bb2,f3,bb3,d4 bb2,g3,bb3,eb4 g2,g3,bb3,d4 a2,e3,a3,c#4 d2,f3,a3,d4 eb2,g3,bb3,eb4 "
               "d2,f#3,a3,eb4 d2,d3,a3,d4",
     .figure = "...3..2. ..4...2. .2...3.. ...4.3..",
     .melody = "-:2 d4:2 | eb4:1.5 d4:.5 -:2 | -:1 g4:1 f#4:.5 eb4:.5 d4:1 | d4:2 -:2 | "
               "-:2 bb4:1 a4:.5 g4:.5 | g4:2 -:1 eb4:1 | f#4:1 eb4:1 d4:2 | -:4 | "
               "-:4 | -:2 bb4:2 | d5:1 c5:.5 bb4:.5 g4:2 | a4:3 -:1 | -:4 | eb5:2 d5:1 bb4:1 | "
               "a4:1.5 g4:.5 f#4:2 | d4:3 -:1 | "
               "-:4 | -:2 a4:2 | bb4:1 a4:.5 g4:.5 d4:2 | -:4 | g4:3 f#4:1 | eb4:2 -:2 | -:4 | a4:1 d4:3 | "
               "f4:3 -:1 | g4:1 eb4:3 | -:4 | -:2 c#5:1 e5:1 | f5:1.5 e5:.5 d5:2 | -:4 | "
               "eb5:1 d5:1 a4:2 | -:4 | "
               "-:4 | d5:2 a4:2 | -:4 | -:2 a4:1 f#4:1 | g4:4 | -:1 c5:1 eb5:2 | d5:1 a4:1 f#4:2 | -:4 | "
               "d5:1.5 c5:.5 bb4:2 | -:4 | -:2 d5:1 bb4:1 | c#5:1 a4:3 | -:4 | bb4:2 g4:2 | "
               "f#4:1 eb4:1 d4:2 | -:4",
     .drum = "o..o............ o..o..........x.",
     .gain = {.pad = 0.06, .plucks = 0.2, .song = 0.08, .drums = 0.26},
     .voice = Flute,
     .dark = 1.8},

    // a finger is pointed
    {.name = "music_vote",
     .level = -19.5,
     .room = 1.4,
     .bars = 32,
     .bar = 2.3,
     .chords = "d2,a2,d3,a3 d2,a2,d3,bb3 d2,g2,d3,bb3 d2,a2,c#3,a3 d2,a2,d3,a3 eb2,bb2,eb3,g3 "
               "d2,a2,d3,f#3 d2,a2,c#3,eb3",
     .figure = "2.2.3.2. 2.2.3.43",
     .melody = "-:4 | -:4 | -:4 | -:4 | f4:3 e4:1 | eb4:2 g4:2 | f#4:2 eb4:1 d4:1 | c#4:3 -:1 | "
               "d4:1 f4:1 a4:2 | bb4:1.5 a4:.5 f4:2 | g4:1 d4:1 bb4:2 | a4:3 -:1 | -:4 | -:2 eb4:2 | d4:4 | -:4",
     .drum = "o...x..xo.o.x... o...x..xo.o.x.xx",
     .gain = {.pad = 0.05, .plucks = 0.26, .song = 0.07, .drums = 0.26},
     .voice = Flute,
     .dark = 1.6},
};

}  // namespace

const std::vector<Sound>& Music() {
    // Built at the first call and shared by all later ones. The last value of each sound is its
    // loop: 32 bars of 3 seconds make 96 seconds.
    static const std::vector<Sound> all = [] {
        std::vector<Sound> sounds;
        // piece has to be a reference to the entry itself: the lambda outlives this loop, and a
        // copy made here would be gone when it runs.
        for (const Piece& piece : kPieces)
            sounds.push_back({piece.name,
                              piece.level,
                              {0.16, piece.room},
                              [&piece](Mix& m) { Play(m, piece); },
                              piece.bars * piece.bar});
        return sounds;
    }();
    return all;
}

}  // namespace synth
