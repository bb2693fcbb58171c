#include "assets/animated/video_picture.h"

#include "assets/animated/video_library.h"
#include "engine/kernel/decode_budget.h"

namespace assets {
namespace {

constexpr int kInputBufferBytes = 1 << 15;
constexpr std::int64_t kMaxDecodedPixels = 4096 * 2304;  // a file may claim any size
// A file of a few bytes may claim any number of tracks, frames and packets.
constexpr int kMaxTracks = 4;
constexpr int kMaxFrames = 20'000;              // over ten minutes
constexpr int kMaxPacketsWithoutFrame = 1'000;  // a decoder holds back a few dozen frames
constexpr int kScalerOverrunPixels = 64;        // libswscale may write this far past the last row
constexpr double kMinFrameSeconds = 1.0 / 120;
constexpr double kUsualFrameSeconds = 1.0 / 30;

void Require(bool condition, const char* otherwise) {
    if (!condition) throw std::runtime_error(otherwise);
}

/// A file in memory, as libavformat reads it.
struct MemoryInput {
    std::string_view bytes;
    std::size_t position = 0;

    static int Read(void* opaque, std::uint8_t* to, int length) {
        auto& input = *static_cast<MemoryInput*>(opaque);
        const std::size_t count = input.bytes.copy(reinterpret_cast<char*>(to), std::size_t(length), input.position);
        input.position += count;
        return count > 0 ? int(count) : AVERROR_EOF;
    }
    static std::int64_t Seek(void* opaque, std::int64_t offset, int whence) {
        auto& input = *static_cast<MemoryInput*>(opaque);
        const auto size = std::int64_t(input.bytes.size());
        if (whence == AVSEEK_SIZE) return size;
        if (whence != SEEK_SET || offset < 0 || offset > size) return AVERROR(EINVAL);
        input.position = std::size_t(offset);
        return offset;
    }
};

}  // namespace

/// The open demuxer and decoder.
class VideoPicture::Player {
public:
    explicit Player(std::string_view bytes) : input_{bytes} {}
    Player(const Player&) = delete;

    ~Player() {
        av_.sws_freeContext(scaler_);
        av_.av_frame_free(&frame_);
        av_.av_packet_free(&packet_);
        av_.avcodec_free_context(&decoder_);
        av_.avformat_close_input(&file_);
        if (io_) av_.av_freep(&io_->buffer);
        av_.avio_context_free(&io_);
    }

    /// Apart from the constructor, so that the destructor frees what was made before a failure.
    void Open() {
        OpenFile();
        OpenDecoder();
    }

    PictureFrame Next() {
        if (!DecodeFrame()) {
            Rewind();
            Require(DecodeFrame(), "it has no frame that can be decoded");
        }
        return {ConvertFrame(), FrameSeconds()};
    }

private:
    void OpenFile() {
        auto* buffer = static_cast<std::uint8_t*>(av_.av_malloc(kInputBufferBytes));
        io_ = av_.avio_alloc_context(buffer, kInputBufferBytes, 0, &input_, MemoryInput::Read, nullptr,
                                     MemoryInput::Seek);
        file_ = av_.avformat_alloc_context();
        Require(buffer && io_ && file_, "out of memory");
        file_->pb = io_;
        file_->max_streams = kMaxTracks;
        // Read as MP4 and nothing else: other formats can refer to files and URLs.
        const AVInputFormat* mp4 = av_.av_find_input_format("mp4");
        Require(mp4 && av_.avformat_open_input(&file_, "", mp4, nullptr) >= 0, "the file is broken");
        for (unsigned i = 0; i < file_->nb_streams; ++i)
            if (av_.avformat_index_get_entries_count(file_->streams[i]) > kMaxFrames)
                engine::DecodeBudget::Exceed("it has too many frames");
    }

    void OpenDecoder() {
        const AVCodec* codec = nullptr;
        const int index = av_.av_find_best_stream(file_, AVMEDIA_TYPE_VIDEO, -1, -1, &codec, 0);
        Require(index >= 0, "it has no video track of a known kind");
        stream_ = file_->streams[index];
        for (unsigned i = 0; i < file_->nb_streams; ++i)
            if (file_->streams[i] != stream_) file_->streams[i]->discard = AVDISCARD_ALL;
        decoder_ = av_.avcodec_alloc_context3(codec);
        packet_ = av_.av_packet_alloc();
        frame_ = av_.av_frame_alloc();
        Require(decoder_ && packet_ && frame_, "out of memory");
        if (std::int64_t(stream_->codecpar->width) * stream_->codecpar->height > kMaxDecodedPixels)
            engine::DecodeBudget::Exceed("its pictures are too large");
        decoder_->max_pixels = kMaxDecodedPixels;
        Require(av_.avcodec_parameters_to_context(decoder_, stream_->codecpar) >= 0 &&
                    av_.avcodec_open2(decoder_, codec, nullptr) >= 0,
                "its video track is broken");
    }

    /// False at the end of the file.
    bool DecodeFrame() {
        for (int packets = 0; packets < kMaxPacketsWithoutFrame; ++packets) {
            engine::DecodeBudget::CheckTime();
            const int result = av_.avcodec_receive_frame(decoder_, frame_);
            if (result != AVERROR(EAGAIN)) return result >= 0;
            if (av_.av_read_frame(file_, packet_) < 0) {
                av_.avcodec_send_packet(decoder_, nullptr);  // asks for the frames that it still holds
                return av_.avcodec_receive_frame(decoder_, frame_) >= 0;
            }
            if (packet_->stream_index == stream_->index) av_.avcodec_send_packet(decoder_, packet_);
            av_.av_packet_unref(packet_);
        }
        return false;
    }

    void Rewind() {
        av_.av_seek_frame(file_, stream_->index, 0, AVSEEK_FLAG_BACKWARD);
        av_.avcodec_flush_buffers(decoder_);
    }

    /// All frames get the size of the first.
    std::shared_ptr<const engine::Texture> ConvertFrame() {
        if (width_ == 0) {
            const double scale = std::min(1.0, double(MaxVideoSide) / std::max(frame_->width, frame_->height));
            width_ = std::max(1, int(std::lrint(frame_->width * scale)));
            height_ = std::max(1, int(std::lrint(frame_->height * scale)));
        }
        scaler_ = av_.sws_getCachedContext(scaler_, frame_->width, frame_->height, AVPixelFormat(frame_->format),
                                           width_, height_, AV_PIX_FMT_RGB32, SWS_BILINEAR, nullptr, nullptr, nullptr);
        Require(scaler_, "its colours are of an unknown kind");
        const auto count = std::size_t(width_ * height_);
        std::vector<std::uint32_t> pixels(count + kScalerOverrunPixels);
        std::uint8_t* planes[4] = {reinterpret_cast<std::uint8_t*>(pixels.data())};
        const int strides[4] = {width_ * int(sizeof(std::uint32_t))};
        av_.sws_scale(scaler_, frame_->data, frame_->linesize, 0, frame_->height, planes, strides);
        pixels.resize(count);
        return engine::Texture::FromPixels(width_, height_, std::move(pixels));
    }

    /// The track's average.
    double FrameSeconds() const {
        const AVRational rate = stream_->avg_frame_rate;
        return rate.num > 0 && rate.den > 0 ? std::max(1 / av_q2d(rate), kMinFrameSeconds) : kUsualFrameSeconds;
    }

    const VideoLibrary& av_ = VideoLibrary::Get();
    MemoryInput input_;
    AVIOContext* io_ = nullptr;
    AVFormatContext* file_ = nullptr;
    AVStream* stream_ = nullptr;
    AVCodecContext* decoder_ = nullptr;
    AVPacket* packet_ = nullptr;
    AVFrame* frame_ = nullptr;
    SwsContext* scaler_ = nullptr;
    int width_ = 0;
    int height_ = 0;
};

VideoPicture::VideoPicture(std::string bytes) : bytes_(std::move(bytes)) {}

VideoPicture::~VideoPicture() = default;

PictureFrame VideoPicture::Next() {
    if (!player_) {
        auto player = std::make_unique<Player>(bytes_);
        player->Open();
        player_ = std::move(player);
    }
    return player_->Next();
}

void VideoPicture::Release() { player_.reset(); }

}  // namespace assets
