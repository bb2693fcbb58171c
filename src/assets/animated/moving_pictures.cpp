#include "assets/animated/moving_pictures.h"

#include "assets/animated/gif_picture.h"
#include "assets/animated/video_picture.h"
#include "engine/draw/moving_texture.h"
#include "engine/draw/picture_memory.h"
#include "engine/kernel/decode_budget.h"
#include "foundation/util/background.h"

namespace assets {
namespace {

double Now() { return engine::Loop::Get().real.now; }

/// The next frame, or a later one when that is overdue. Its seconds count from the time when the next one was due.
PictureFrame ReadFrame(FrameReader& reader, const std::string& name, double lateSeconds) {
    const engine::DecodeBudget budget;
    try {
        PictureFrame frame = reader.Next();
        for (int count = 1; count < MovingPictures::MaxCatchUp && frame.texture && frame.seconds < lateSeconds;
             ++count) {
            const PictureFrame later = reader.Next();
            if (!later.texture) break;
            frame = {later.texture, frame.seconds + later.seconds};
        }
        return frame;
    } catch (const std::exception& e) {
        foundation::Background::Warn("[MovingPictures] " + name + " won't play: " + e.what());
        return {};
    }
}

}  // namespace

struct MovingPictures::MovingPicture final : engine::FrameSource, std::enable_shared_from_this<MovingPicture> {
    enum class State { Paused, Playing, Finished };

    std::string name;
    bool isVideo = false;
    std::shared_ptr<FrameReader> reader;
    std::shared_ptr<void> memory;
    PictureFrame shown;
    State state = State::Paused;
    double lastDrawn = 0;
    double pausedAt = 0;

    bool IsOnScreen() const { return Now() < lastDrawn + PauseAfter; }

    std::shared_ptr<const engine::Texture> FrameToDraw() override {
        lastDrawn = Now();
        if (state == State::Paused)
            if (auto* pictures = foundation::ServiceLocator::TryFind<MovingPictures>())
                pictures->Start(shared_from_this());
        return shown.texture;
    }
};

std::optional<engine::Sprite> MovingPictures::TryCreate(const std::string& name, std::string_view bytes) {
    const bool isVideo = VideoPicture::IsMp4(bytes);
    if (!isVideo && !engine::GifDecoder::IsGif(bytes)) return std::nullopt;

    auto picture = std::make_shared<MovingPicture>();
    picture->name = name;
    picture->isVideo = isVideo;
    try {
        if (isVideo) {
            picture->reader = std::make_shared<VideoPicture>(std::string(bytes));
            picture->shown = picture->reader->Next();
            picture->reader->Release();
        } else {
            auto gif = std::make_shared<GifPicture>(std::string(bytes));
            picture->shown = gif->Next();
            if (gif->AtLastFrame()) return engine::Sprite::Of(FitToMemory(picture->shown.texture));
            picture->reader = gif;
        }
        constexpr std::size_t kCopies = 3;  // the first frame, the current one, and the decoder's
        picture->memory = engine::TryTakeMemory(kCopies * picture->shown.texture->Bytes());
        if (!picture->memory) return engine::Sprite::Of(FitToMemory(picture->shown.texture));
    } catch (const std::exception& e) {
        foundation::Background::Warn("[MovingPictures] " + name + (isVideo ? " is a video" : " is a GIF") +
                                     " that can't be shown: " + e.what());
        return engine::Sprite();
    }
    return engine::Sprite::Of(engine::MakeMovingTexture(picture->shown.texture, picture));
}

void MovingPictures::Start(const Picture& picture) {
    if (picture->isVideo) {
        if (playingVideos_ == MaxPlayingVideos) return;
        std::erase(pausedVideos_, picture);
        ++playingVideos_;
        if (OpenVideos() > MaxVideoPlayers) Release(pausedVideos_.front());
    }
    picture->state = MovingPicture::State::Playing;
    Play(picture).Forget();
}

engine::Task<> MovingPictures::Play(Picture picture) {
    co_await ShowFrames(picture);
    if (!picture->isVideo) co_return;
    --playingVideos_;
    pausedVideos_.push_back(picture);
    ReleaseWhenIdle(picture).Forget();
}

/// Until the picture has left the screen or ended.
engine::Task<> MovingPictures::ShowFrames(Picture picture) {
    double due = Now() + picture->shown.seconds;
    while (picture->IsOnScreen()) {
        const PictureFrame next =
            co_await foundation::Background::Run([reader = picture->reader, name = picture->name, late = Now() - due] {
                return ReadFrame(*reader, name, late);
            });
        if (!next.texture) {
            picture->state = MovingPicture::State::Finished;
            co_return;
        }
        if (due > Now()) co_await engine::RealSeconds(due - Now());
        picture->shown = next;
        // After a long stall it goes on from here, and doesn't race to make up for it.
        due = std::max(due + next.seconds, Now() - next.seconds);
    }
    picture->state = MovingPicture::State::Paused;
}

engine::Task<> MovingPictures::ReleaseWhenIdle(Picture video) {
    const double pausedAt = Now();
    video->pausedAt = pausedAt;
    co_await engine::RealSeconds(ReleaseAfter);
    if (video->pausedAt == pausedAt) Release(video);
}

/// Does nothing for a video that plays again, or is released already.
void MovingPictures::Release(Picture video) {
    if (std::erase(pausedVideos_, video) > 0)
        foundation::Background::Run([reader = video->reader] { reader->Release(); }).Forget();
}

}  // namespace assets
