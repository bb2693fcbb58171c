#pragma once
#include "assets/kinds/sticker_asset_service.h"
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"

namespace match {

/// Fills its node with a sticker, a still or a moving one of whatever size. One that has to be loaded is a spinner
/// meanwhile.
class StickerPicture final : public engine::Component {
public:
    static const engine::TypeOf<StickerPicture> type;
    /// The build or the server's catalogue has it.
    static bool IsKnown(const std::string& stickerId);

    /// Replaces the current sticker. If it can't be shown, calls `onBroken` and logs that once for each sticker.
    void SetSticker(const std::string& stickerId, engine::Callback<void()> onBroken);
    /// Pauses the animation while it is out of sight.
    void SetVisible(bool visible) { stickerSpine->SetEnabled(visible); }

private:
    engine::Task<> Load(std::string stickerId, engine::Callback<void()> onBroken);
    void Draw(const std::string& stickerId, const assets::CosmeticVisual& sticker,
              const engine::Callback<void()>& onBroken);
    void FitAnimation(const std::string& animation);
    engine::Ref<engine::Image> stickerImage;
    engine::Ref<engine::SkeletonGraphic> stickerSpine;
    engine::Ref<engine::Node> loading;
    std::optional<engine::Task<>> load_;
};

}  // namespace match
