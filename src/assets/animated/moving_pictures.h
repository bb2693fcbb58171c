#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// Plays GIFs and MP4 videos. Such a picture is a sprite like any other, which moves for as long as it is drawn
/// somewhere on the screen. Its frames are decoded on the background thread, one ahead.
class MovingPictures final : public engine::Object, public foundation::Service {
public:
    static constexpr int MaxPlayingVideos = 2;  // the others stand still until one of these leaves the screen
    static constexpr int MaxVideoPlayers = 3;   // open decoders, the paused ones included
    static constexpr int MaxCatchUp = 3;        // frames that are decoded to show one, when it is late
    static constexpr double PauseAfter = 0.5;   // seconds off the screen
    static constexpr double ReleaseAfter = 5;   // seconds of pause, after which a video's decoder is closed

    /// Nothing when the bytes are neither GIF nor MP4, and an empty sprite when they can't be shown. Otherwise the
    /// sprite has its first frame already. Works on any thread.
    static std::optional<engine::Sprite> TryCreate(const std::string& name, std::string_view bytes);

    int PlayingVideos() const { return playingVideos_; }
    int OpenVideos() const { return playingVideos_ + int(pausedVideos_.size()); }

private:
    struct MovingPicture;
    using Picture = std::shared_ptr<MovingPicture>;

    void Start(const Picture& picture);
    engine::Task<> Play(Picture picture);
    engine::Task<> ShowFrames(Picture picture);
    engine::Task<> ReleaseWhenIdle(Picture video);
    void Release(Picture video);

    int playingVideos_ = 0;
    std::vector<Picture> pausedVideos_;  // that have a decoder, the longest paused first
};

}  // namespace assets
