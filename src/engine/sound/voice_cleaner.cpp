#include "engine/sound/voice_cleaner.h"

#include <webrtc/modules/audio_processing/include/audio_processing.h>

#include "engine/sound/sound_stream.h"

using webrtc::AudioProcessing;

namespace engine {
namespace {

constexpr std::size_t kFrameSamples = SoundStream::kRate / 100;
constexpr int kTargetBelowFullScaleDb = 4, kCompressionGainDb = 9;  // voices are heard at about -16 LUFS
constexpr int kEchoDelayMs = 40;  // a first guess, which the canceller corrects by what it hears

constexpr float kLeastSpeechProbability = 0.5f;
constexpr double kUsualPower = 0.009;    // of speech that the gain control leaves nearly as it is
constexpr double kFaintestPower = 2e-6;  // less is what remains of an echo
constexpr int kFirstFrames = 10, kRememberedFrames = 300;
constexpr float kLeastGain = 0.5f, kMostGain = 30;

}  // namespace

bool TalkerLevel::Hear(std::span<const float> speech) {
    double power = 0;
    for (float sample : speech)
        power += double(sample) * sample / double(speech.size());
    if (power < kFaintestPower) return false;
    frames_ = std::min(frames_ + 1, kRememberedFrames);
    power_ += (power - power_) / frames_;
    return true;
}

float TalkerLevel::Gain() const {
    if (frames_ < kFirstFrames) return 1;
    return std::clamp(float(std::sqrt(kUsualPower / power_)), kLeastGain, kMostGain);
}

VoiceCleaner::VoiceCleaner() {
    webrtc::Config config;
    config.Set<webrtc::ExtendedFilter>(new webrtc::ExtendedFilter(true));  // it takes the options over
    config.Set<webrtc::DelayAgnostic>(new webrtc::DelayAgnostic(true));
    echoAndNoise_.reset(AudioProcessing::Create(config));
    if (!echoAndNoise_) throw std::bad_alloc();
    echoAndNoise_->high_pass_filter()->Enable(true);
    // More suppression would cut words out of a voice while the game plays, and leave hardly less echo.
    echoAndNoise_->echo_cancellation()->set_suppression_level(webrtc::EchoCancellation::kLowSuppression);
    echoAndNoise_->echo_cancellation()->Enable(true);
    echoAndNoise_->noise_suppression()->Enable(true);

    // An instance of its own: one that also hears the loudspeakers holds the gain while the game plays.
    webrtc::Config gainConfig;
    // This one is on unless it is told otherwise, and ignores the settings below.
    gainConfig.Set<webrtc::ExperimentalAgc>(new webrtc::ExperimentalAgc(false));
    gain_.reset(AudioProcessing::Create(gainConfig));
    if (!gain_) throw std::bad_alloc();
    gain_->gain_control()->set_mode(webrtc::GainControl::kAdaptiveDigital);
    gain_->gain_control()->set_target_level_dbfs(kTargetBelowFullScaleDb);
    gain_->gain_control()->set_compression_gain_db(kCompressionGainDb);
    gain_->gain_control()->Enable(true);
}

VoiceCleaner::~VoiceCleaner() = default;

void VoiceCleaner::Restart() {
    recorded_.clear();
    played_.clear();
    silentFrames_ = kPauseFrames;
}

void VoiceCleaner::Level(std::span<float> frame) {
    const bool isSpeech = echoAndNoise_->noise_suppression()->speech_probability() > kLeastSpeechProbability;
    silentFrames_ = isSpeech && talker_.Hear(frame) ? 0 : std::min(silentFrames_ + 1, kPauseFrames);
    const float gain = talker_.Gain(), step = (gain - levelled_) / float(frame.size());
    for (float& sample : frame)
        sample *= levelled_ += step;
    levelled_ = gain;
}

std::vector<float> VoiceCleaner::Clean(std::span<const float> recorded, std::span<const float> played) {
    recorded_.insert(recorded_.end(), recorded.begin(), recorded.end());
    played_.insert(played_.end(), played.begin(), played.end());

    std::size_t heard = 0, cleaned = 0;
    const auto hear = [&] {
        const float* frame = played_.data() + heard;
        echoAndNoise_->AnalyzeReverseStream(&frame, kFrameSamples, SoundStream::kRate, AudioProcessing::kMono);
        heard += kFrameSamples;
    };
    // In turns, as the sounds were made.
    for (; recorded_.size() - cleaned >= kFrameSamples; cleaned += kFrameSamples) {
        if (played_.size() - heard >= kFrameSamples) hear();
        float* frame = recorded_.data() + cleaned;
        echoAndNoise_->set_stream_delay_ms(kEchoDelayMs);
        const auto process = [&](AudioProcessing& stage) {
            stage.ProcessStream(&frame, kFrameSamples, SoundStream::kRate, AudioProcessing::kMono, SoundStream::kRate,
                                AudioProcessing::kMono, &frame);
        };
        process(*echoAndNoise_);
        Level({frame, kFrameSamples});
        process(*gain_);
    }
    while (played_.size() - heard >= kFrameSamples)
        hear();

    const std::vector<float> rest(recorded_.begin() + std::ptrdiff_t(cleaned), recorded_.end());
    recorded_.resize(cleaned);
    played_.erase(played_.begin(), played_.begin() + std::ptrdiff_t(heard));
    return std::exchange(recorded_, rest);
}

}  // namespace engine
