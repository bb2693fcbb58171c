#include "match/seats/reactions/sticker_picture.h"

#include <set>

#include "engine/kernel/type.h"

using namespace engine;

namespace match {

const TypeOf<StickerPicture> StickerPicture::type{
    "Vorn.StickerPicture",
    {Field("stickerImage", &StickerPicture::stickerImage), Field("stickerSpine", &StickerPicture::stickerSpine),
     Field("loading", &StickerPicture::loading)}};

static assets::StickerAssetService& Stickers() {
    return foundation::ServiceLocator::Find<assets::StickerAssetService>();
}

static void ReportBroken(const std::string& stickerId, const std::string& reason) {
    static std::set<std::string> reportedBrokenStickers;  // in all matches
    if (reportedBrokenStickers.insert(stickerId).second)
        error_log("Broken sticker in gameplay: identifier '" + stickerId + "'. " + reason);
}

bool StickerPicture::IsKnown(const std::string& stickerId) {
    return Stickers().KindOf(stickerId) != assets::StickerKind::Unknown;
}

void StickerPicture::SetSticker(const std::string& stickerId, Callback<void()> onBroken) {
    if (load_) load_->Stop();
    stickerImage->GetNode().SetActive(false);
    stickerSpine->Clear();
    if (const auto ready = Stickers().TryGetReady(stickerId))
        Draw(stickerId, ready, onBroken);
    else
        load_ = Load(stickerId, std::move(onBroken));
}

Task<> StickerPicture::Load(std::string stickerId, Callback<void()> onBroken) {
    loading->SetActive(true);
    auto load = Stickers().Load(stickerId);
    const auto sticker = co_await load;
    Draw(stickerId, sticker, onBroken);
}

void StickerPicture::Draw(const std::string& stickerId, const assets::CosmeticVisual& sticker,
                          const Callback<void()>& onBroken) {
    loading->SetActive(false);
    if (sticker.IsSpine()) {
        stickerSpine->SetData(sticker.SkeletonDataAsset);
        if (stickerSpine->Play(sticker.Animation)) return FitAnimation(sticker.Animation);
        stickerSpine->Clear();
    } else if (sticker) {
        stickerImage->sprite = sticker.Sprite;
        return stickerImage->GetNode().SetActive(true);
    }
    ReportBroken(stickerId, sticker ? "animation '" + sticker.Animation + "' does not exist"
                                    : "the online sticker could not be loaded");
    onBroken();
}

void StickerPicture::FitAnimation(const std::string& animation) {
    const Area poses = stickerSpine->AnimationBounds(animation);
    if (poses.w <= 0 || poses.h <= 0) return;
    const Vec2 room = GetNode().rect.Size();
    const double scale = std::min(room.x / poses.w, room.y / poses.h);
    stickerSpine->GetNode().rect.scale = {scale, scale};
    stickerSpine->GetNode().rect.position = poses.Center() * -scale;
}

}  // namespace match
