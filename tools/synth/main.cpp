#include <sndfile.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <iostream>
#include <thread>

#include "synth.h"

// synth FOLDER [NAME...]: makes all sounds, or those named, and tells how long and loud they are.
int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << "usage: synth FOLDER [NAME...]\n";
        return 2;
    }
    std::filesystem::path folder = argv[1];
    std::filesystem::create_directories(folder);
    std::vector<std::string> wanted(argv + 2, argv + argc);
    struct Job {
        const synth::Sound* sound;
        bool music;
    };
    std::vector<Job> jobs;
    for (auto* list : {&synth::Music(), &synth::Effects(), &synth::Emotes()})
        for (auto& sound : *list)
            if (wanted.empty() || std::find(wanted.begin(), wanted.end(), sound.name) != wanted.end())
                jobs.push_back({&sound, list == &synth::Music()});

    std::atomic<std::size_t> next = 0;
    std::atomic<int> failed = 0;
    auto work = [&] {
        for (std::size_t i; (i = next++) < jobs.size();) {
            auto [sound, music] = jobs[i];
            synth::Mix mix(sound->loop);
            sound->make(mix);
            if (sound->room.wet > 0) mix.Room(sound->room.wet, sound->room.seconds);
            auto samples = mix.Level(sound->level).Interleaved();
            SF_INFO info{};
            info.samplerate = synth::kRate;
            info.channels = 2;
            info.format = music ? SF_FORMAT_OGG | SF_FORMAT_VORBIS : SF_FORMAT_WAV | SF_FORMAT_PCM_16;
            std::string file = (folder / (sound->name + std::string(music ? ".ogg" : ".wav"))).string();
            SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
            bool written = out;
            constexpr std::size_t kBlock = 2 * 4096;  // the ogg writer takes its room from the stack
            for (std::size_t at = 0; written && at < samples.size(); at += kBlock) {
                auto count = sf_count_t(std::min(kBlock, samples.size() - at));
                written = sf_write_float(out, &samples[at], count) == count;
            }
            if (out) written &= sf_close(out) == 0;
            auto is = mix.Measure();
            if (written)
                std::printf("%-14s %6.2f s  peak %6.1f dB  loudness %6.1f dB\n", sound->name, is.seconds, is.peak,
                            is.loudness);
            else {
                std::fprintf(stderr, "can't write %s\n", file.c_str());
                ++failed;
            }
        }
    };
    std::vector<std::thread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        threads.emplace_back(work);
    for (auto& thread : threads)
        thread.join();
    return failed ? 1 : 0;
}
