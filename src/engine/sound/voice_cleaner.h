#pragma once
#include <memory>
#include <span>
#include <vector>

namespace webrtc {
class AudioProcessing;
}

namespace engine {

/// Learns from the first words how loud a talker is. The gain control alone takes ten seconds to find a soft one.
class TalkerLevel {
public:
    /// A frame. False when it is only what remains of an echo.
    bool Hear(std::span<const float> speech);
    /// Brings the talker to the usual level.
    float Gain() const;

private:
    double power_ = 0;  // the mean of the last frames_
    int frames_ = 0;
};

/// Makes a recorded voice fit to be sent: cancels the echo of the loudspeakers, suppresses the noise of the room and
/// controls the gain. All sound is mono at SoundStream::kRate.
class VoiceCleaner {
public:
    VoiceCleaner();
    ~VoiceCleaner();
    /// Both since the last call: what the microphone recorded, and what the game played. Returns the cleaned frames of
    /// 10 ms that are complete; the rest waits for the next call.
    std::vector<float> Clean(std::span<const float> recorded, std::span<const float> played);
    /// Forgets what waits, but not what it has learned of the room and the talker.
    void Restart();
    /// Also in the short pauses between words.
    bool IsTalking() const { return silentFrames_ < kPauseFrames; }

private:
    static constexpr int kPauseFrames = 70;
    void Level(std::span<float> frame);
    std::unique_ptr<webrtc::AudioProcessing> echoAndNoise_, gain_;
    TalkerLevel talker_;
    float levelled_ = 1;  // the gain at the last frame's end
    int silentFrames_ = kPauseFrames;
    std::vector<float> recorded_, played_;
};

}  // namespace engine
