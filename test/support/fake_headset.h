#pragma once
#include "engine/sound/headset.h"
#include "engine/sound/mixer.h"

namespace test {

/// A microphone that records a tone and an ear on a real mixer, both on the frame loop's clock. Every GameTest has one
/// in place of the sound card: `FakeHeadset::OfTheGame()`.
class FakeHeadset final : public engine::Headset, public engine::Object {
public:
    static FakeHeadset& OfTheGame() { return dynamic_cast<FakeHeadset&>(Get()); }

    bool HasMicrophone() override { return plugged; }
    std::unique_ptr<engine::Microphone> OpenMicrophone() override;
    void Play(std::shared_ptr<engine::SoundStream> stream) override;

    /// The amplitude of this pitch in the last 10 ms that were played; kLoudness for a tone that arrives unchanged.
    double Level(double hertz) const;
    bool Hears(double hertz) const { return Level(hertz) > kLoudness / 4; }
    bool IsSilent() const;
    bool IsRecording() const { return !recording_.expired(); }

    static constexpr double kLoudness = 0.4;
    double tone = 0;  // in hertz, a multiple of 100. With 0 the microphone delivers nothing, which keeps tests quick.
    bool plugged = true;

private:
    class ToneMicrophone;
    void Listen(double seconds);

    engine::Mixer mixer_{engine::SoundStream::kRate};
    std::vector<float> played_;  // left and right
    std::weak_ptr<bool> recording_;
};

}  // namespace test
