#pragma once
#include "assets/images/image_binding.h"
#include "assets/kinds/avatar_asset_service.h"
#include "engine/view/graphics.h"

namespace assets {

Gender GetGender(const std::string& avatarId);

/// The one way to show a player's portrait:
///
///     assets::AvatarImage::SetAvatarIcon(*portrait, player.avatar);
///
/// A silhouette shows while it loads and after a failure. A failed one is retried on a tap, and when the network
/// returns. `onApplied` gets each picture that is put there, the silhouette too.
struct AvatarImage {
    using Applied = ImageBinding::Applied;
    static void SetAvatarIcon(engine::Image& image, const std::string& avatarId, Applied onApplied = {}) {
        Show(image, avatarId, AvatarPart::Icon, std::move(onApplied));
    }
    static void Show(engine::Image& image, const std::string& avatarId, AvatarPart part, Applied onApplied = {});
    static void Cancel(engine::Image& image);

    /// For callers that need a sprite.
    static engine::Sprite GetDefault(const std::string& avatarId, AvatarPart part = AvatarPart::Icon);
    static engine::Sprite GetReadyOrDefault(const std::string& avatarId, AvatarPart part = AvatarPart::Icon);
    static engine::Task<engine::Sprite> LoadOrDefault(std::string avatarId, AvatarPart part = AvatarPart::Icon);
    static void Prefetch(const std::string& avatarId, AvatarPart part = AvatarPart::Icon) {
        LoadOrDefault(avatarId, part).Forget();
    }

private:
    static engine::Sprite TryGetReady(const std::string& avatarId, AvatarPart part);
    static engine::Task<engine::Sprite> Load(std::string avatarId, AvatarPart part);
};

}  // namespace assets
