#pragma once
#include "assets/animated/frame_reader.h"

namespace assets {

/// Plays the picture of an MP4 file from memory, over and over and without its sound.
class VideoPicture final : public FrameReader {
public:
    static constexpr int MaxVideoSide = 1280;  // a larger video is scaled down

    static bool IsMp4(std::string_view bytes) { return bytes.size() >= 12 && bytes.substr(4, 4) == "ftyp"; }
    explicit VideoPicture(std::string bytes);
    ~VideoPicture() override;

    PictureFrame Next() override;
    void Release() override;

private:
    class Player;
    std::string bytes_;
    std::unique_ptr<Player> player_;
};

}  // namespace assets
