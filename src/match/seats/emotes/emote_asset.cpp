#include "match/seats/emotes/emote_asset.h"

#include "assets/emotes/emote_asset_service.h"
#include "assets/images/picture_sign.h"
#include "engine/kernel/strings.h"

using namespace engine;
using assets::EmoteAssetService;
using foundation::ServiceLocator;

namespace match {

const TypeOf<EmoteIcon> EmoteIcon::type{"Vorn.EmoteIcon", {}};

std::optional<EmoteAsset> EmoteAssetContainer::GetAsset(const std::string& id) {
    auto& emotes = ServiceLocator::Find<EmoteAssetService>();
    const std::string name = Trimmed(id);
    if (name.empty() || !emotes.IsKnown(name)) return std::nullopt;
    if (assets::Emote ready = emotes.TryGetReady(name)) return EmoteAsset{ready->Id, ready->Motion, ready};
    if (emotes.CanRetry(name)) emotes.AllowRetry(name);
    emotes.Load(name).Forget();
    emotes.PrefetchIcon(name, assets::DownloadPriority::Visible).Forget();
    return EmoteAsset{name, emotes.MotionOf(name), nullptr};
}

void EmoteIcon::Show(const std::string& emoteId) {
    shownEmoteId_ = emoteId;
    auto* emotes = ServiceLocator::TryFind<EmoteAssetService>();
    if (!emotes || emoteId.empty()) return;
    if (const Sprite ready = emotes->ReadyIcon(emoteId)) return SetIcon(ready);

    GetNode().FindOrAdd<Image>().sprite = emotes->IconSilhouette();
    assets::RetryBadge::Of(GetNode()).Show();
    if (emotes->CanRetry(emoteId)) emotes->AllowRetry(emoteId);
    SwapWhenLoaded(emoteId).Forget();
}

Task<> EmoteIcon::SwapWhenLoaded(std::string emoteId) {
    const Sprite icon = co_await ServiceLocator::Find<EmoteAssetService>().LoadIcon(emoteId);
    if (icon && shownEmoteId_ == emoteId) SetIcon(icon);
}

void EmoteIcon::SetIcon(const Sprite& icon) {
    GetNode().FindOrAdd<Image>().sprite = icon;
    if (auto* badge = GetNode().FindBelow<assets::RetryBadge>()) badge->Hide();
}

}  // namespace match
