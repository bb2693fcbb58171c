#pragma once
#include <thread>

#include "practice/server.h"
#include "test/bench/measure.h"
#include "test/support/voice_user.h"

namespace bench {

/// Two voice clients and the practice server over real sockets, in real time at sixty frames a second.
class Voice {
public:
    static void Run() {
        std::puts(
            "voice: milliseconds from capture to playback (goal: under 150), and how much of the speech is heard");
        for (int lossPercent : {0, 10})
            Voice(lossPercent).Converse();
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr double kLow = 400, kHigh = 900;          // hertz
    static constexpr double kCardBuffersMs = 2 * 512 / 48.0;  // capture and playback; the fake headset has none
    static constexpr int kChanges = 20, kFramesPerChange = 30;

    explicit Voice(int lossPercent)
        : lossPercent_(lossPercent),
          speaker_(server_, NewToken(), kLow, lossPercent / 100.0),
          listener_(server_, NewToken(), 0) {
        server_.Do([this] { server_.ReplaceData("match.json", {{"voice", {{"test_room", "bench"}}}}); });
        speaker_.client->Enter("1", "bench").Forget();
        listener_.client->Enter("2", "bench").Forget();
        speaker_.client->transmits = true;
        listener_.client->audible = {"1"};
    }
    std::string NewToken() {
        return server_.Do([this] {
            return server_.players.Own({server_.players.New(engine::Json::Object())})["credentials"]["access"].String();
        });
    }

    /// The speaker changes pitch twice a second; the delay is the time until the listener hears the new one.
    void Converse() {
        for (int frame = 0; frame < 2 * kFramesPerChange; ++frame)
            Frame();
        work_.clear();
        std::vector<double> delays;
        int heard = 0;
        const auto& ear = *listener_.headset;
        for (int change = 0; change < kChanges; ++change) {
            const double tone = speaker_.headset->tone = change % 2 ? kLow : kHigh;
            const double since = loop_.real.now;
            std::optional<double> delay;
            for (int frame = 0; frame < kFramesPerChange; ++frame) {
                Frame();
                if (!delay && ear.Hears(tone)) delay = (loop_.real.now - since) * 1000 + kCardBuffersMs;
                heard += ear.Hears(kLow) || ear.Hears(kHigh);
            }
            if (delay) delays.push_back(*delay);
        }
        const std::string loss = std::to_string(lossPercent_) + " % loss: ";
        Report((loss + "delay").c_str(), delays);
        std::printf("  %-44s %8.1f\n", (loss + "% heard").c_str(), 100.0 * heard / (kChanges * kFramesPerChange));
        Report((loss + "work in a frame").c_str(), work_);
    }
    void Frame() {
        std::this_thread::sleep_until(last_ + std::chrono::microseconds(16667));
        const auto now = Clock::now();
        const double seconds = std::chrono::duration<double>(now - std::exchange(last_, now)).count();
        work_.push_back(Time([&] { loop_.Frame(seconds); }));
    }

    int lossPercent_;
    engine::Loop loop_;
    practice::Server server_;
    test::VoiceUser speaker_, listener_;
    Clock::time_point last_ = Clock::now();
    std::vector<double> work_;
};

}  // namespace bench
