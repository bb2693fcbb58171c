#include "net/voice/voice_codec.h"

#include <opus.h>

namespace net {
namespace {

constexpr int kRate = engine::SoundStream::kRate;
constexpr int kBitsPerSecond = 24000;
constexpr int kExpectedLossPercent = 10;
constexpr int kComplexity = 5;    // of 10: the encoder runs inside the game's frame
constexpr int kMaxConcealed = 5;  // frames in a row; a longer gap is a pause
constexpr int kMaxLateness = 16;  // frames; a number further back means that the sender has started anew

}  // namespace

VoiceEncoder::VoiceEncoder()
    : opus_(opus_encoder_create(kRate, 1, OPUS_APPLICATION_VOIP, nullptr), opus_encoder_destroy) {
    if (!opus_) throw std::bad_alloc();
    opus_encoder_ctl(opus_.get(), OPUS_SET_BITRATE(kBitsPerSecond));
    opus_encoder_ctl(opus_.get(), OPUS_SET_COMPLEXITY(kComplexity));
    opus_encoder_ctl(opus_.get(), OPUS_SET_INBAND_FEC(1));  // a frame carries a rough copy of the one before it
    opus_encoder_ctl(opus_.get(), OPUS_SET_PACKET_LOSS_PERC(kExpectedLossPercent));
}

std::vector<voicePacket::Frame> VoiceEncoder::Encode(const std::vector<float>& samples) {
    pending_.insert(pending_.end(), samples.begin(), samples.end());
    // After a stall the listeners would drop the excess anyway.
    if (pending_.size() > engine::SoundStream::kMaxSamples)
        pending_.erase(pending_.begin(), pending_.end() - engine::SoundStream::kMaxSamples);

    std::vector<voicePacket::Frame> frames;
    while (pending_.size() >= kVoiceFrameSamples) {
        std::array<unsigned char, voicePacket::kMaxOpusBytes> bytes;
        const int size =
            opus_encode_float(opus_.get(), pending_.data(), kVoiceFrameSamples, bytes.data(), bytes.size());
        pending_.erase(pending_.begin(), pending_.begin() + kVoiceFrameSamples);
        if (size > 0) frames.push_back({nextNumber_++, std::string(bytes.begin(), bytes.begin() + size)});
    }
    return frames;
}

void VoiceEncoder::Reset() {
    pending_.clear();
    opus_encoder_ctl(opus_.get(), OPUS_RESET_STATE);
}

VoiceDecoder::VoiceDecoder() : opus_(opus_decoder_create(kRate, 1, nullptr), opus_decoder_destroy) {
    if (!opus_) throw std::bad_alloc();
}

void VoiceDecoder::Decode(const voicePacket::Frame& frame) {
    const int step = lastNumber_ ? std::int16_t(frame.number - *lastNumber_) : 1;
    if (step <= 0 && step > -kMaxLateness) return;  // a duplicate, or too late
    const int lost = step - 1;
    const int missing = lost <= kMaxConcealed ? lost - concealed_ : 0;
    for (int i = 1; i < missing; ++i)
        Write(Source::Guess);
    if (missing > 0) Write(Source::Redundancy, frame.opus);
    Write(Source::Frame, frame.opus);
    lastNumber_ = frame.number;
    concealed_ = 0;
}

void VoiceDecoder::ConcealOverdue() {
    if (!stream_->IsPlaying() || stream_->Buffered() >= kVoiceFrameSamples || concealed_ >= kMaxConcealed) return;
    ++concealed_;
    Write(Source::Guess);
}

void VoiceDecoder::Write(Source source, const std::string& opus) {
    std::array<float, kVoiceFrameSamples> samples;
    const auto* bytes = source == Source::Guess ? nullptr : reinterpret_cast<const unsigned char*>(opus.data());
    const int count = opus_decode_float(opus_.get(), bytes, opus_int32(opus.size()), samples.data(), samples.size(),
                                        source == Source::Redundancy);
    if (count <= 0) return;
    opus_pcm_soft_clip(samples.data(), count, 1, &clipping_);  // a broken frame may be a million times too loud
    stream_->Write({samples.data(), std::size_t(count)});
}

}  // namespace net
