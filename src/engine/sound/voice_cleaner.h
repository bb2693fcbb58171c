#pragma once
#include <memory>
#include <span>
#include <vector>

namespace webrtc {
class AudioProcessing;
}

namespace engine {

/// Makes a recorded voice fit to be sent: cancels the echo of the loudspeakers, suppresses the noise of the room and
/// controls the gain. All sound is mono at SoundStream::kRate.
class VoiceCleaner {
public:
    VoiceCleaner();
    ~VoiceCleaner();
    /// Both since the last call: what the microphone recorded, and what the game played. Returns the cleaned frames of
    /// 10 ms that are complete; the rest waits for the next call.
    std::vector<float> Clean(std::span<const float> recorded, std::span<const float> played);
    /// Forgets what waits, but not what it has learned of the room.
    void Restart();

private:
    std::unique_ptr<webrtc::AudioProcessing> echoAndNoise_, gain_;
    std::vector<float> recorded_, played_;
};

}  // namespace engine
