/*
 * Makes the narrator's spoken lines, each led in by a sound effect. Lines() reads the texts from a
 * table, and Narrate() renders one of them in one language. It makes the opening, lets Recite
 * fetch the voice from espeak-ng through a temporary file, rounds it with Warm, evens it out and
 * lays it over the opening. The order counts: the opening is levelled before its length is used,
 * and cut before the voice is added.
 */
#include "narrator.h"

#include <sndfile.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <sstream>
#include <stdexcept>

namespace synth {
namespace {

constexpr double kVoiceLevel = -19, kOpeningLevel = -21;  // LUFS: of the whole voice, of the opening's loudest moment
constexpr double kLongestOpening = 0.6;                   // seconds before the voice
constexpr double kHandOver = 0.15;                        // seconds in which the opening fades below the voice
constexpr double kRingOut = 0.4;                          // seconds after it

// Only blanks are removed. A text of nothing else is caught first, because npos can't serve as a
// start for substr.
std::string Trim(std::string_view text) {
    const auto first = text.find_first_not_of(' ');
    return first == std::string_view::npos ? ""
                                           : std::string(text.substr(first, text.find_last_not_of(' ') + 1 - first));
}

/// A voice that has time: slow, low, and with a breath between its words.
Wave Recite(const std::string& text, const std::string& language) {
    // Other lines are spoken at the same time, also by another checkout.
    static std::atomic<int> recordings = 0;
    // The process id keeps processes apart, and the atomic counter keeps apart the calls within
    // one, also between threads.
    const std::string name = std::to_string(getpid()) + "_" + std::to_string(++recordings);
    const std::string file = std::filesystem::temp_directory_path() / ("synth_" + name + ".wav");
    const std::string options = language == "fa" ? " -v fa -s 140 -p 30 -g 1" : " -v en-gb -s 145 -p 26 -g 1";
    FILE* voice = popen(("espeak-ng" + options + " --stdin -w '" + file + "'").c_str(), "w");
    const bool told = voice && std::fputs(text.c_str(), voice) >= 0;
    // pclose ends the input and waits for the program, so the file is complete before it is
    // opened. It also runs when writing the text failed.
    const bool spoken = voice && pclose(voice) == 0;
    SF_INFO info{};
    SNDFILE* recording = told && spoken ? sf_open(file.c_str(), SFM_READ, &info) : nullptr;
    if (!recording) throw std::runtime_error("espeak-ng can't say: " + text);
    Wave read(std::size_t(info.frames * info.channels));
    sf_readf_float(recording, read.data(), info.frames);
    sf_close(recording);
    std::filesystem::remove(file);
    const auto heard = [](float sample) { return std::abs(sample) > 0.01f; };
    // base() points just behind the last heard sample. If none is heard, this erases everything
    // and the wave stays empty.
    read.erase(std::find_if(read.rbegin(), read.rend(), heard).base(), read.end());
    read.erase(read.begin(), std::ranges::find_if(read, heard));
    return Resample(read, info.samplerate);
}

/// Rounds the voice: more chest, less buzz.
void Warm(Wave& voice) {
    constexpr double kChest = 260, kBuzz = 6500;  // Hz
    const auto share = [](double hz) { return float(1 - std::exp(-2 * std::numbers::pi * hz / kRate)); };
    const float chest = share(kChest), buzz = share(kBuzz);
    float low = 0, soft = 0, softer = 0;
    for (float& sample : voice) {
        // The deep tones are added again at half strength, up to 3.5 dB more. The two equal steps
        // at kBuzz fall off twice as steeply as one would.
        low += chest * (sample - low);
        soft += buzz * (sample - soft);
        softer += buzz * (soft - softer);
        sample = softer + 0.5f * low;
    }
}

}  // namespace

std::vector<Line> Lines() {
    std::ifstream file("tools/synth/narrator.txt");
    if (!file) throw std::runtime_error("run it in the project's folder: there is no tools/synth/narrator.txt");
    std::vector<Line> lines;
    for (std::string text; std::getline(file, text);) {
        if (text.empty() || text[0] == '#') continue;
        std::istringstream columns(text);
        std::vector<std::string> line;
        // getline gives an empty column between two bars but none after a closing one: "a|b|c||e"
        // has five columns, "a|b|c|d|" only four.
        for (std::string column; std::getline(columns, column, '|');)
            line.push_back(Trim(column));
        if (line.size() != 5) throw std::runtime_error("narrator.txt: expected five columns: " + text);
        lines.push_back({line[0], line[1], line[2], line[3], line[4]});
    }
    return lines;
}

Mix Narrate(const Line& line, const std::string& language) {
    const auto opening = std::ranges::find(Effects(), line.opening, &Sound::name);
    if (opening == Effects().end()) throw std::runtime_error("narrator.txt: there is no effect " + line.opening);
    Mix cue = Make(*opening);
    cue.Level(kOpeningLevel);
    // Level has trimmed the silent end, so this is a third of what is heard: 1.2 seconds give 0.4,
    // and 3 seconds give the full 0.6.
    const double start = std::min(kLongestOpening, cue.Seconds() / 3);

    const std::string& persian = line.sounds.empty() ? line.persian : line.sounds;
    Wave words = Recite(language == "fa" ? persian : line.english, language);
    Warm(words);
    Mix voice;
    // A second, slightly lower voice behind the first takes away the evenness of a machine.
    voice.Add(words, 0, 1, -0.1).Add(Resample(words, kRate * 0.994), 0.012, 0.35, 0.4);
    // Even works on the dry voice, before the room's tail is there. The level comes last, since
    // both steps before it change the loudness.
    voice.Even().Room(0.07, 0.9).LevelWhole(kVoiceLevel);
    // The fade starts where the words end, and takes the rest of the room with it.
    voice.Cut(double(words.size()) / kRate + kRingOut, kRingOut);

    cue.Cut(start + kHandOver, kHandOver);
    // Two sounds that each stay within the limit can exceed it together, so the sum is limited
    // again.
    return cue.Add(voice, start).Limit();
}

}  // namespace synth
