#pragma once
#include "engine/sound/sound_stream.h"
#include "net/voice/voice_packet.h"

struct OpusEncoder;
struct OpusDecoder;

namespace net {

constexpr std::size_t kVoiceFrameSamples = engine::SoundStream::kRate / 50;  // 20 ms

/// Cuts recorded sound into numbered Opus frames.
class VoiceEncoder {
public:
    VoiceEncoder();
    /// The frames that these samples complete. The rest waits for the next call.
    std::vector<voicePacket::Frame> Encode(const std::vector<float>& samples);
    /// Forgets the sound so far, so that none of it is in the next speech. The numbers go on.
    void Reset();

private:
    std::unique_ptr<OpusEncoder, void (*)(OpusEncoder*)> opus_;
    std::vector<float> pending_;
    std::uint16_t nextNumber_ = 0;
};

/// Decodes one speaker's frames into a stream, and conceals the lost ones. The stream ends with the decoder.
class VoiceDecoder {
public:
    VoiceDecoder();
    ~VoiceDecoder() { stream_->Close(); }
    const std::shared_ptr<engine::SoundStream>& Stream() const { return stream_; }

    void Decode(const voicePacket::Frame& frame);
    /// Call it every frame of the game: conceals overdue frames before the stream runs empty.
    void ConcealOverdue();

private:
    enum class Source { Frame, Redundancy, Guess };
    void Write(Source source, const std::string& opus = {});

    std::unique_ptr<OpusDecoder, void (*)(OpusDecoder*)> opus_;
    std::shared_ptr<engine::SoundStream> stream_ = std::make_shared<engine::SoundStream>();
    std::optional<std::uint16_t> lastNumber_;
    int concealed_ = 0;   // frames since the last one that arrived
    float clipping_ = 0;  // Opus' own state, from one frame to the next
};

}  // namespace net
