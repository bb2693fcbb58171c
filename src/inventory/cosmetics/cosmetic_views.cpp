/*
 * Turns calls from screens into requests to the cosmetic slot of a graphic, and answers questions
 * about stickers, emotes, hands and full bodies. The source of the art is looked up in the service
 * locator at the time of the call and goes to the slot with the id and the callbacks. Currency
 * pictures that belong to no known emote take a fallback sprite instead. Loads that a caller
 * awaits go past the slot and turn a failure into an empty visual or a placeholder.
 */
#include "inventory/cosmetics/cosmetic_views.h"

#include "assets/images/remote_image.h"
#include "assets/kinds/avatar_asset_service.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/loaders/local_asset_loader.h"
#include "engine/kernel/strings.h"
#include "inventory/cosmetics/animation_vorn_view.h"

using namespace engine;
using assets::CosmeticSource;
using assets::CosmeticVisual;
using assets::EmoteArtSource;
using foundation::ServiceLocator;

namespace inventory {
namespace {

// A source whose service is not installed is null.

assets::StickerAssetService* Stickers() { return ServiceLocator::TryFind<assets::StickerAssetService>(); }
EmoteArtSource* Emotes() { return ServiceLocator::TryFind<EmoteArtSource>(); }

CosmeticSource* HandPreviews() {
    auto* hands = ServiceLocator::TryFind<assets::HandAssetService>();
    return hands ? &hands->Previews() : nullptr;
}

CosmeticSource* FullBodies() {
    auto* avatars = ServiceLocator::TryFind<assets::AvatarAssetService>();
    return avatars ? &avatars->FullBodies() : nullptr;
}

// Goes through the slot even with a null source, so the graphic's earlier request is replaced in
// that case too.
void Show(Graphic& graphic, CosmeticSource* source, const std::string& id, CosmeticCallbacks callbacks) {
    CosmeticSlot::For(graphic).Show({.source = source, .id = id, .callbacks = std::move(callbacks)});
}

// `art` is the EmoteArtSource method that returns the wanted form of the art; it is called only
// when the service is found.
void ShowEmote(Graphic& graphic, CosmeticSource& (EmoteArtSource::*art)(), const std::string& emoteId,
               CosmeticCallbacks callbacks) {
    Show(graphic, Emotes() ? &(Emotes()->*art)() : nullptr, Trimmed(emoteId), std::move(callbacks));
}

// Takes the id by value because the coroutine still needs it after its caller has moved on.
// Exceptions are logged and end here, so awaiting code gets an empty visual for a missing source,
// an empty id and a failed load alike.
Task<CosmeticVisual> LoadOrNothing(Ref<CosmeticSource> source, std::string id) {
    if (!source || id.empty()) co_return CosmeticVisual();
    try {
        co_return co_await source->Load(id);
    } catch (...) {
        LogException("loading a cosmetic");
        co_return CosmeticVisual();
    }
}

}  // namespace

// Stickers

void StickerView::SetSticker(Graphic& graphic, const std::string& stickerId, StickerOptions options) {
    auto& slot = CosmeticSlot::For(graphic);
    // Set before Show, so that the new request finds its area in place. A null is passed on too,
    // which clears the area an earlier call left on this slot.
    slot.SetIndicatorArea(options.indicatorArea);
    slot.Show({.source = Stickers(),
               .id = stickerId,
               .callbacks = {options.onApplied, options.onFailed},
               .centerSticker = options.centerInSlot,
               .placeholder = options.placeholder});
}

assets::StickerKind StickerView::KindOf(const std::string& stickerId) {
    return Stickers() ? Stickers()->KindOf(stickerId) : assets::StickerKind::Unknown;
}

bool StickerView::IsOnline(const std::string& stickerId) { return Stickers() && Stickers()->IsOnline(stickerId); }

std::optional<std::string> StickerView::FaultOfBuiltIn(const std::string& stickerId) {
    using enum assets::AssetKind;
    auto* art = foundation::ServiceLocator::TryFind<assets::LocalAssetLoader>();
    // An id outside the build's own sticker list is no fault, so it leaves before the loader is
    // asked for the asset.
    if (!art || std::ranges::count(art->IdsOfType(Sticker), stickerId) == 0) return std::nullopt;
    try {
        const assets::BaseAsset asset = art->GetAssetOfType(Sticker, stickerId);
        if (!asset) return "Sticker asset has no sprite or skeleton animation assigned.";
        // Art without a skeleton needs no further check; a skeleton must also prove buildable.
        if (!asset.SkeletonDataAsset) return std::nullopt;
        return AnimationVornView::WhyCannotBuildSkeleton(asset.SkeletonDataAsset.get());
    } catch (const std::exception& error) {
        return error.what();
    }
}

std::vector<std::string> StickerView::OnlineStickerIds() {
    return Stickers() ? Stickers()->CatalogIds() : std::vector<std::string>();
}

CosmeticVisual StickerView::TryGetReady(const std::string& stickerId) {
    return Stickers() ? Stickers()->TryGetReady(stickerId) : CosmeticVisual();
}

Task<CosmeticVisual> StickerView::Load(std::string stickerId) { return LoadOrNothing(Stickers(), stickerId); }

// Emotes

void EmoteArt::SetEmoteIcon(Graphic& image, const std::string& emoteId, CosmeticCallbacks callbacks) {
    ShowEmote(image, &EmoteArtSource::Icons, emoteId, std::move(callbacks));
}

void EmoteArt::SetSendableEmoteIcon(Graphic& image, const std::string& emoteId, CosmeticCallbacks callbacks) {
    ShowEmote(image, &EmoteArtSource::Sendable, emoteId, std::move(callbacks));
}

void EmoteArt::SetEmoteCoupon(Graphic& image, const std::string& emoteId, CosmeticCallbacks callbacks) {
    ShowEmote(image, &EmoteArtSource::Coupons, emoteId, std::move(callbacks));
}

void EmoteArt::SetEmotePreview(Graphic& graphic, const std::string& emoteId, CosmeticCallbacks callbacks) {
    ShowEmote(graphic, &EmoteArtSource::Previews, emoteId, std::move(callbacks));
}

bool EmoteArt::IsEmote(const std::string& emoteId) {
    const std::string id = Trimmed(emoteId);
    return !id.empty() && Emotes() && Emotes()->IsKnown(id);
}

std::optional<std::string> EmoteArt::TryGetCouponEmote(const std::string& currencyName) {
    const std::string name = Trimmed(currencyName);
    // The suffix is compared without regard to case but cut from the original text, which keeps
    // the emote's own case: "Tomato_Emote_Coupon" has 19 characters, loses 13 and gives "Tomato".
    // The suffix alone leaves an empty id, which IsEmote turns down.
    if (!Lower(name).ends_with(CouponSuffix)) return std::nullopt;
    const std::string emoteId = name.substr(0, name.size() - CouponSuffix.size());
    return IsEmote(emoteId) ? std::optional(emoteId) : std::nullopt;
}

void EmoteArt::SetCurrencyImage(Image& image, const std::string& currencyName, const Sprite& fallback) {
    if (auto emoteId = TryGetCouponEmote(currencyName))
        SetEmoteCoupon(image, *emoteId);
    else
        assets::RemoteImage::SetSpriteNow(image, fallback);
}

void EmoteArt::SetCouponImageById(Image& image, int couponImageId, const std::function<std::string(int)>& keyOfId,
                                  const std::function<Sprite()>& fallback) {
    // The currency's name goes first; the number is looked up only when the name leads to no known
    // emote.
    std::string emoteId = keyOfId ? TryGetCouponEmote(keyOfId(couponImageId)).value_or("") : "";
    if (emoteId.empty() && Emotes()) emoteId = Emotes()->EmoteOfCouponImageId(couponImageId);
    // Checks the id found by number too, which has not been through IsEmote yet. Without the emote
    // service the id is empty here, so the fallback is drawn.
    if (IsEmote(emoteId))
        SetEmoteCoupon(image, emoteId);
    else
        assets::RemoteImage::SetSpriteNow(image, fallback ? fallback() : Sprite());
}

// Hands

void HandPreviewView::SetHandPreview(Graphic& graphic, const std::string& handId, CosmeticCallbacks callbacks) {
    Show(graphic, HandPreviews(), handId, std::move(callbacks));
}

bool HandPreviewView::IsHand(const std::string& handId) {
    CosmeticSource* hands = HandPreviews();
    if (!hands) return false;
    // An id without the prefix still counts as a hand when the source can retry it or has its art
    // ready.
    return Lower(handId).starts_with(Lower(HandIdPrefix)) || hands->CanRetry(handId) || hands->TryGetReady(handId);
}

// Full bodies

void AvatarFullBodyView::SetAvatarFullBody(Graphic& graphic, const std::string& avatarId, CosmeticCallbacks callbacks) {
    Show(graphic, FullBodies(), avatarId, std::move(callbacks));
}

CosmeticVisual AvatarFullBodyView::TryGetReady(const std::string& avatarId) {
    return FullBodies() ? FullBodies()->TryGetReady(avatarId) : CosmeticVisual();
}

Task<CosmeticVisual> AvatarFullBodyView::LoadOrPlaceholder(std::string avatarId) {
    const CosmeticVisual body = co_await LoadOrNothing(FullBodies(), avatarId);
    // The source is looked up again after the wait, not kept across it; without one the body goes
    // back as it is, even if empty.
    co_return body || !FullBodies() ? body : FullBodies()->PlaceholderFor(avatarId);
}

}  // namespace inventory
