#pragma once
#include "assets/animated/frame_reader.h"
#include "engine/draw/gif_decoder.h"

namespace assets {

/// Plays a GIF once, and then as many more times as the file asks.
class GifPicture final : public FrameReader {
public:
    explicit GifPicture(std::string bytes) : gif_(std::move(bytes)) {}

    PictureFrame Next() override {
        if (gif_.AtLastFrame()) {
            const bool repeatsForEver = gif_.LoopCount() == 0;
            if (!repeatsForEver && repeats_ >= gif_.LoopCount().value_or(0)) return {};
            ++repeats_;
        }
        auto texture = gif_.DrawNext();
        return {std::move(texture), gif_.DelayMilliseconds() / 1000.0};
    }
    bool AtLastFrame() const { return gif_.AtLastFrame(); }

private:
    engine::GifDecoder gif_;
    int repeats_ = 0;
};

}  // namespace assets
