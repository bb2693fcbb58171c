/*
 * Puts a sticker into an image and tells its owner whether that worked. The loading and drawing
 * are left to the inventory's StickerView, whose two callbacks are passed on to the caller. A
 * failure is first reported to a service that remembers the identifiers it has seen.
 */
#include "match/seats/reactions/sticker_picture.h"

#include "foundation/services/state_service.h"
#include "inventory/cosmetics/cosmetic_views.h"

using namespace engine;
using inventory::StickerView;

namespace match {
namespace {

/// Outlives the matches.
struct BrokenStickers final : foundation::StateService<BrokenStickers> {
    void Report(const std::string& stickerId) {
        // insert gives false in `second` for an identifier that is already in the set, so the same
        // sticker failing at ten seats is logged once.
        if (!reported.insert(stickerId).second) return;
        const bool moves = StickerView::KindOf(stickerId) == assets::StickerKind::Spine;
        const std::string asset = moves ? "<missing skeleton data>" : "<missing sprite>";
        // Has a value when the built-in sticker is at fault; without one the message blames the
        // online sticker.
        const auto fault = StickerView::FaultOfBuiltIn(stickerId);
        errorLog(fmt::format("Broken sticker in gameplay: identifier '{}', asset '{}'. {}", stickerId, asset,
                             fault.value_or("the online sticker could not be loaded")));
    }
    std::set<std::string> reported;
};

}  // namespace

const TypeOf<StickerPicture> StickerPicture::type{"Vorn.StickerPicture",
                                                  {Field("stickerImage", &StickerPicture::stickerImage)}};

bool StickerPicture::IsKnown(const std::string& stickerId) {
    return StickerView::KindOf(stickerId) != assets::StickerKind::Unknown;
}

void StickerPicture::SetSticker(const std::string& stickerId, Callback<void()> onBroken, Callback<void()> onShown) {
    auto onApplied = [onShown](const assets::CosmeticVisual&) { onShown(); };
    // Captures copies, because a failure can arrive after SetSticker has returned.
    auto onFailed = [stickerId, onBroken] {
        BrokenStickers::Get().Report(stickerId);
        onBroken();
    };
    StickerView::SetSticker(*stickerImage, stickerId,
                            {.onApplied = {this, onApplied}, .onFailed = {this, onFailed}, .placeholder = false});
}

// A still sticker has no skeleton, so nothing happens to it.
void StickerPicture::SetVisible(bool visible) {
    if (auto* skeleton = GetNode().FindBelow<SkeletonGraphic>()) skeleton->SetEnabled(visible);
}

}  // namespace match
