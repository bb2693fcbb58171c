#pragma once
#include "assets/kinds/sticker_asset_service.h"
#include "inventory/cosmetics/cosmetic_slot.h"

/// How screens draw cosmetics. The graphic is an image or a skeleton graphic, whatever the art turns out to be:
///
///     inventory::StickerView::SetSticker(*icon, "ghost");
///     inventory::AvatarFullBodyView::SetAvatarFullBody(*figure, player.avatar, {.onFailed = {this, &Card::Hide}});
///
/// Cancel before putting other art into the graphic; AvatarImage and RemoteImage do so by themselves.
namespace inventory {

struct StickerOptions {
    engine::Callback<void(assets::CosmeticVisual)> onApplied;
    engine::Callback<void()> onFailed;
    bool centerInSlot = true;
    engine::Node* indicatorArea = nullptr;  // for the spinner and the retry icon; null is the graphic's own node
    bool placeholder = true;                // shows the default sticker after a failure
};

struct StickerView {
    static void SetSticker(engine::Graphic& graphic, const std::string& stickerId, StickerOptions options = {});
    static void CancelSticker(engine::Graphic& graphic) { assets::GraphicBorrower::Reclaim(graphic); }

    static assets::StickerKind KindOf(const std::string& stickerId);
    static bool IsSpine(const std::string& stickerId) { return KindOf(stickerId) == assets::StickerKind::Spine; }
    static bool IsOnline(const std::string& stickerId);
    /// Why a sticker of the build can't be drawn; nothing when it can, or comes from the catalogue.
    static std::optional<std::string> FaultOfBuiltIn(const std::string& stickerId);
    static std::vector<std::string> OnlineStickerIds();
    static assets::CosmeticVisual TryGetReady(const std::string& stickerId);
    static engine::Task<assets::CosmeticVisual> Load(std::string stickerId);
};

struct EmoteArt {
    static constexpr std::string_view CouponSuffix = "_emote_coupon";

    static void SetEmoteIcon(engine::Graphic& image, const std::string& emoteId, CosmeticCallbacks callbacks = {});
    static void SetSendableEmoteIcon(engine::Graphic& image, const std::string& emoteId,
                                     CosmeticCallbacks callbacks = {});
    static void SetEmoteCoupon(engine::Graphic& image, const std::string& emoteId, CosmeticCallbacks callbacks = {});
    static void SetEmotePreview(engine::Graphic& graphic, const std::string& emoteId, CosmeticCallbacks callbacks = {});
    static void CancelEmoteArt(engine::Graphic& graphic) { assets::GraphicBorrower::Reclaim(graphic); }

    static bool IsEmote(const std::string& emoteId);
    /// The emote of a currency such as "tomato_emote_coupon".
    static std::optional<std::string> TryGetCouponEmote(const std::string& currencyName);
    /// The art of an emote's coupon, or `fallback` for any other currency.
    static void SetCurrencyImage(engine::Image& image, const std::string& currencyName, const engine::Sprite& fallback);
    /// The same by the number of a coupon's picture. `keyOfId` gives its currency's name. Both functions may be empty.
    static void SetCouponImageById(engine::Image& image, int couponImageId,
                                   const std::function<std::string(int)>& keyOfId,
                                   const std::function<engine::Sprite()>& fallback);
};

struct HandPreviewView {
    static constexpr std::string_view HandIdPrefix = "handItem_";

    static void SetHandPreview(engine::Graphic& graphic, const std::string& handId, CosmeticCallbacks callbacks = {});
    static void CancelHandPreview(engine::Graphic& graphic) { assets::GraphicBorrower::Reclaim(graphic); }
    static bool IsHand(const std::string& handId);
};

struct AvatarFullBodyView {
    /// The default body of the avatar's gender stands there until its own has come.
    static void SetAvatarFullBody(engine::Graphic& graphic, const std::string& avatarId,
                                  CosmeticCallbacks callbacks = {});
    static void CancelAvatarFullBody(engine::Graphic& graphic) { assets::GraphicBorrower::Reclaim(graphic); }

    static assets::CosmeticVisual TryGetReady(const std::string& avatarId);
    static engine::Task<assets::CosmeticVisual> LoadOrPlaceholder(std::string avatarId);
};

}  // namespace inventory
