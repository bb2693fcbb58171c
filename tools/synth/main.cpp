/*
 * Collects the work as a list of jobs, either measuring recordings or making sounds and narration,
 * and lets one thread per processor core take them in turn. A job that fails prints its message
 * and the others go on. The exit code is 1 if any failed and 2 for wrong usage.
 */
#include <sndfile.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <iostream>
#include <stdexcept>
#include <thread>

#include "narrator.h"

// synth FOLDER [NAME...]     makes all sounds, or those named, and tells how loud they are
// synth --measure FILE...    tells how loud recordings are; a .raw one is what SDL's disk driver leaves
namespace {

using Samples = std::vector<float>;  // left and right in turns

/// A sound that loses more than this on a phone needs an octave more, or a tap on top.
constexpr double kMostLoss = 5;

/// False for a sound that a phone's loudspeaker swallows.
bool Report(const std::string& name, const Samples& samples) {
    // The floor keeps the logarithm finite: pure silence shows as -180 dB.
    double peak = 1e-9;
    for (float sample : samples)
        peak = std::max(peak, std::abs(double(sample)));
    const synth::Loudness full = synth::Measure(samples), phone = synth::Measure(samples, synth::Ear::Phone);
    std::printf("%-36s %7.2f s  peak %5.1f dB  LUFS %5.1f, loudest %5.1f  on a phone %5.1f, loudest %5.1f\n",
                name.c_str(), double(samples.size()) / 2 / synth::kRate, 20 * std::log10(peak), full.whole,
                full.loudest, phone.whole, phone.loudest);
    // Compares the loudest moments: -15 with headphones and -21 on a phone is a loss of 6, too
    // much. Only Make treats that as a failure.
    return full.loudest - phone.loudest <= kMostLoss;
}

void MeasureFile(const std::string& path) {
    SF_INFO info{};
    // Raw files have no header, so the format must be given before opening. For others it has to
    // stay zero and is read from the file.
    if (path.ends_with(".raw")) {
        info.samplerate = synth::kRate;
        info.channels = 2;
        info.format = SF_FORMAT_RAW | SF_FORMAT_FLOAT;
    }
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) throw std::runtime_error("can't read " + path);
    Samples read(std::size_t(info.frames * info.channels)), both;
    sf_readf_float(file, read.data(), info.frames);
    sf_close(file);
    if (info.samplerate != synth::kRate || info.channels > 2)
        throw std::runtime_error("not 48 kHz mono or stereo: " + path);
    // Moving leaves `read` empty, so the loop below doubles samples for mono only.
    if (info.channels == 2) both = std::move(read);
    for (float sample : read)
        both.insert(both.end(), 2, sample);
    Report(std::filesystem::path(path).filename(), both);
}

void Write(const std::filesystem::path& path, const Samples& samples) {
    SF_INFO info{};
    info.samplerate = synth::kRate;
    info.channels = 2;
    info.format = path.extension() == ".ogg" ? SF_FORMAT_OGG | SF_FORMAT_VORBIS : SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    SNDFILE* out = sf_open(path.c_str(), SFM_WRITE, &info);
    bool written = out;
    constexpr std::size_t kBlock = 2 * 4096;  // the ogg writer takes its room from the stack
    // The block size is even, so left and right are never parted between two writes.
    for (std::size_t at = 0; written && at < samples.size(); at += kBlock) {
        const auto count = sf_count_t(std::min(kBlock, samples.size() - at));
        written = sf_write_float(out, &samples[at], count) == count;
    }
    // Closing writes what is still held back, so its result counts too.
    if (out) written &= sf_close(out) == 0;
    if (!written) throw std::runtime_error("can't write " + path.string());
}

void Make(const synth::Sound& sound, bool music, const std::filesystem::path& folder) {
    const Samples samples = Make(sound).Level(sound.level).Interleaved();
    Write(folder / (sound.name + std::string(music ? ".ogg" : ".wav")), samples);
    // The file is already written by then and can be listened to.
    if (!Report(sound.name, samples)) throw std::runtime_error(std::string(sound.name) + " is too low for a phone");
}

/// The line in each language, and its opening alone.
void Speak(const synth::Line& line, const std::filesystem::path& folder) {
    for (const std::string language : {"fa", "en"}) {
        const Samples samples = Narrate(line, language).Interleaved();
        Write(folder / language / (line.name + ".ogg"), samples);
        Report(language + "/" + line.name, samples);
    }
    const std::filesystem::path alone = folder / "off" / (line.name + ".wav");
    // Creating a link fails if one is there, and removing a missing one does no harm. The target
    // counts from the link's own folder, so it leads to the opening's .wav in FOLDER; it need not
    // exist yet, so the order of jobs doesn't matter.
    std::filesystem::remove(alone);
    std::filesystem::create_symlink("../../" + line.opening + ".wav", alone);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << "usage: synth FOLDER [NAME...] | synth --measure FILE...\n";
        return 2;
    }
    const std::vector<std::string> wanted(argv + 2, argv + argc);
    std::vector<std::function<void()>> jobs;
    if (argv[1] == std::string("--measure")) {
        for (const std::string& path : wanted)
            jobs.push_back([path] { MeasureFile(path); });
    } else {
        const std::filesystem::path folder = argv[1];
        std::filesystem::create_directories(folder);
        for (auto* list : {&synth::Music(), &synth::Effects(), &synth::Emotes()})
            for (const synth::Sound& sound : *list)
                if (wanted.empty() || std::ranges::count(wanted, sound.name))
                    jobs.push_back([&sound, list, folder] { Make(sound, list == &synth::Music(), folder); });
        for (const char* part : {"fa", "en", "off"})
            std::filesystem::create_directories(folder / "narrator" / part);
        for (const synth::Line& line : synth::Lines())
            if (wanted.empty() || std::ranges::count(wanted, line.name))
                jobs.push_back([line, folder] { Speak(line, folder / "narrator"); });
    }

    std::atomic<std::size_t> next = 0;
    std::atomic<bool> failed = false;
    auto work = [&] {
        // Each thread takes a number no other gets, and stops once it is past the end.
        for (std::size_t i; (i = next++) < jobs.size();) {
            // An exception that left the thread would end the whole program.
            try {
                jobs[i]();
            } catch (const std::exception& failure) {
                // Joined into one string first, so that messages from several threads don't mix
                // within a line.
                std::cerr << std::string("synth: ") + failure.what() + "\n";
                failed = true;
            }
        }
    };
    std::vector<std::jthread> threads;
    // hardware_concurrency may return 0 when the number is unknown.
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        threads.emplace_back(work);
    // Destroying a jthread waits for it, so all jobs are done before `failed` is read.
    threads.clear();
    return failed ? 1 : 0;
}
