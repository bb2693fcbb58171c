/*
 * Produces a sine as microphone input and measures pitches in what the game plays, both counted in
 * samples. Play hands streams to a mixer and, from the first one on, has Listen pull each frame's
 * worth of sound out of it. Only the newest 10 ms stay in the buffer, and Level and IsSilent judge
 * just those.
 */
#include "test/support/fake_headset.h"

#include <complex>
#include <numbers>

namespace test {
namespace {

constexpr int kRate = engine::SoundStream::kRate;
constexpr std::size_t kWindow = kRate / 100;

double Phase(double hertz, std::int64_t sample) { return 2 * std::numbers::pi * hertz * double(sample) / kRate; }
std::int64_t SamplesUntilNow() { return std::llround(engine::Loop::Get().real.now * kRate); }

}  // namespace

class FakeHeadset::ToneMicrophone final : public engine::Microphone {
public:
    explicit ToneMicrophone(FakeHeadset& headset) : headset_(&headset) { headset.recording_ = open_; }

    std::vector<float> Read() override {
        std::vector<float> samples;
        const auto now = SamplesUntilNow();
        const double tone = headset_->tone;
        // The position moves on to now even without a tone, so a tone set later doesn't bring a
        // backlog.
        for (auto sample = std::exchange(next_, now); tone > 0 && sample < now; ++sample)
            samples.push_back(float(kLoudness * std::sin(Phase(tone, sample))));
        return samples;
    }
    bool IsUnplugged() const override { return !headset_->plugged; }

private:
    engine::Ref<FakeHeadset> headset_;
    std::int64_t next_ = SamplesUntilNow();
    std::shared_ptr<bool> open_ = std::make_shared<bool>();
};

std::unique_ptr<engine::Microphone> FakeHeadset::OpenMicrophone() {
    return plugged ? std::make_unique<ToneMicrophone>(*this) : nullptr;
}

void FakeHeadset::Play(std::shared_ptr<engine::SoundStream> stream) {
    mixer_.Add(std::move(stream));
    if (!played_.empty()) return;
    // Starts with one window of silence. As the buffer is never empty again, later calls don't
    // subscribe Listen twice.
    played_.resize(2 * kWindow);
    engine::Loop::Get().lateUpdate.Add(this, [this](double seconds) { Listen(seconds); });
}

void FakeHeadset::Listen(double seconds) {
    const auto frames = std::size_t(std::lround(seconds * kRate));
    played_.resize(2 * (kWindow + frames));
    mixer_.Mix(played_.data() + 2 * kWindow, frames);
    played_.erase(played_.begin(), played_.end() - 2 * kWindow);
}

double FakeHeadset::Level(double hertz) const {
    std::complex<double> sum;
    for (std::size_t i = 0; i < played_.size() / 2; ++i)
        sum += double(played_[2 * i]) * std::polar(1.0, Phase(hertz, std::int64_t(i)));
    // A sine of amplitude 0.4 sums to about 0.4 * kWindow / 2, so this factor gives 0.4 back. Only
    // the left channel is measured.
    return 2 * std::abs(sum) / kWindow;
}

bool FakeHeadset::IsSilent() const {
    return std::ranges::all_of(played_, [](float sample) { return sample == 0; });
}

}  // namespace test
