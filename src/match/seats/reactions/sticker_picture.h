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

    /// Replaces the last one. `onBroken` is called when it can't be shown, which is logged once for each sticker;
    /// `onShown` may still follow, after a retry.
    void SetSticker(const std::string& stickerId, engine::Callback<void()> onBroken,
                    engine::Callback<void()> onShown = {});
    /// A moving one that nobody can see takes no time.
    void SetVisible(bool visible);

private:
    engine::Ref<engine::Image> stickerImage;
};

}  // namespace match
