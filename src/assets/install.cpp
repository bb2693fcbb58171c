/*
 * Registers the asset services and wires them to the server's configuration and to prefetching. A
 * configuration reader passes each catalogue its own field when a configuration is read. For the
 * cosmetics, a prefetch source pairs a function that lists catalogue ids with one that fetches an
 * id, and CosmeticPrefetch watches the catalogue's change event. A service has to be registered
 * before ServiceLocator::Find asks for it, which fixes much of the order here.
 */
#include "assets/install.h"

#include "assets/animated/moving_pictures.h"
#include "assets/download/cosmetic_network.h"
#include "assets/emotes/emote_asset_service.h"
#include "assets/images/remote_image_loader.h"
#include "assets/kinds/avatar_asset_service.h"
#include "assets/kinds/cosmetic_materials.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/kinds/sticker_asset_service.h"
#include "assets/loaders/asset_manager_service.h"
#include "assets/loaders/local_asset_loader.h"
#include "assets/loaders/online_asset_service.h"
#include "assets/prefetch/cosmetic_prefetch.h"
#include "assets/sound_packs/sound_pack_playback.h"
#include "engine/draw/prepared_pictures.h"
#include "foundation/application/feature_setup.h"

namespace assets {

using namespace foundation;

namespace {

void InstallLoaders() {
    AddServices<LocalAssetLoader, OnlineAssetService>();
    auto& online = ServiceLocator::Find<OnlineAssetService>();
    // AssetManagerService is built by hand because it takes the two loaders, which must be
    // registered by now.
    ServiceLocator::Register(engine::Make<AssetManagerService>(ServiceLocator::Find<LocalAssetLoader>(), online));
    AddConfigurationReader(
        {&online, [&online](const CommonConfigDto& config) { online.SetLinks(config.OnlineAssetLinks); }});
}

void InstallRemoteImages() { AddServices<RemoteImageLoader>(); }

/// Adds a service that gets its catalogue from the server's configuration.
template <class T> T& AddCatalogue(engine::Json CommonConfigDto::* entries) {
    AddServices<T>();
    // A pointer, so that the reader below copies the address: [=] on a reference would copy the
    // service itself. The reader runs after this function has returned, so it can't refer to
    // locals.
    T* service = &ServiceLocator::Find<T>();
    AddConfigurationReader(
        {service, [=](const CommonConfigDto& config) { service->SetRemoteEntries(config.*entries); }});
    return *service;
}

// The default arguments pick T::Prefetch. A service with several artworks passes another method
// instead, as the emotes do for icons and coupons.
template <class T, class Prefetch = decltype(&T::Prefetch)>
CosmeticPrefetchSource PrefetchSourceOf(T& service, Prefetch prefetch = &T::Prefetch) {
    return {.catalogIds = {&service, &T::CatalogIds}, .prefetch = {&service, prefetch}};
}

CosmeticPrefetchSource PrefetchSourceOf(AvatarAssetService& avatars, AvatarPart part) {
    // Both avatar sources list the same ids, and `part` decides which key is fetched: "fox" with
    // Icon gives "avatar_icon_fox" if no replacement applies. It is captured by value because the
    // callback outlives this call.
    auto prefetch = [&avatars, part](const std::string& id, DownloadPriority priority) {
        return avatars.Prefetch(AvatarAssetService::Key(id, part), priority);
    };
    return {.catalogIds = {&avatars, &CosmeticService::CatalogIds}, .prefetch = {&avatars, prefetch}};
}

// The pack id is a copy because the coroutine can outlive the reference that the calling lambda
// got.
engine::Task<> PrefetchSoundPack(SoundPackService& soundPacks, std::string packId, DownloadPriority priority) {
    co_await soundPacks.Prefetch(packId, priority);
}

/// Only the pack "default", which every match uses. The service itself fetches the selected one.
CosmeticPrefetchSource PrefetchSourceOf(SoundPackService& soundPacks) {
    // Muting and the catalogue are checked when the ids are asked for, not at installation, so
    // later changes count. As a plain function, this overload wins over the template for
    // SoundPackService.
    auto ids = [&soundPacks]() -> std::vector<std::string> {
        if (SoundPackService::IsMuted() || !soundPacks.FindEntry(SoundPackIds::Default)) return {};
        return {SoundPackIds::Default};
    };
    auto prefetch = [&soundPacks](const std::string& id, DownloadPriority priority) {
        return PrefetchSoundPack(soundPacks, id, priority);
    };
    return {.catalogIds = {&soundPacks, ids}, .prefetch = {&soundPacks, prefetch}};
}

/// A new player chooses among all of them before anything else.
void PrepareBuiltInAvatars() {
    std::vector<std::string> pictures;
    // The loop just collects sprite names, which then go to PreparePictures in one call.
    for (auto& asset : DynamicAsset::All())
        if (asset.kind == AssetKind::Avatar) pictures.push_back(asset.definition["sprite"].String());
    engine::PreparePictures(pictures);
}

void InstallCosmetics() {
    PrepareBuiltInAvatars();
    // CosmeticPrefetch comes before the catalogues because each one below hands it a source and an
    // event.
    AddServices<CosmeticNetwork, CosmeticMaterials, CosmeticPrefetch>();
    auto& prefetch = ServiceLocator::Find<CosmeticPrefetch>();

    auto& avatars = AddCatalogue<AvatarAssetService>(&CommonConfigDto::AvatarEntries);
    prefetch.SetSource(CosmeticKind::AvatarIcon, PrefetchSourceOf(avatars, AvatarPart::Icon));
    prefetch.SetSource(CosmeticKind::AvatarFullBody, PrefetchSourceOf(avatars, AvatarPart::FullBody));
    // One watch covers both avatar parts, since they come from the same catalogue.
    prefetch.Watch(avatars.CatalogChanged);

    auto& stickers = AddCatalogue<StickerAssetService>(&CommonConfigDto::StickerEntries);
    prefetch.SetSource(CosmeticKind::Sticker, PrefetchSourceOf(stickers));
    prefetch.Watch(stickers.CatalogChanged);

    auto& hands = AddCatalogue<HandAssetService>(&CommonConfigDto::HandEntries);
    prefetch.SetSource(CosmeticKind::Hand, PrefetchSourceOf(hands));
    prefetch.Watch(hands.CatalogChanged);

    auto& emotes = AddCatalogue<EmoteAssetService>(&CommonConfigDto::EmoteEntries);
    // Three kinds share the emote catalogue and its ids; they differ in the method that fetches
    // the artwork.
    prefetch.SetSource(CosmeticKind::Emote, PrefetchSourceOf(emotes));
    prefetch.SetSource(CosmeticKind::EmoteIcon, PrefetchSourceOf(emotes, &EmoteAssetService::PrefetchIcon));
    prefetch.SetSource(CosmeticKind::EmoteCoupon, PrefetchSourceOf(emotes, &EmoteAssetService::PrefetchCoupon));
    prefetch.Watch(emotes.CatalogChanged);

    auto& soundPacks = AddCatalogue<SoundPackService>(&CommonConfigDto::SoundPackEntries);
    AddServices<SoundPackPlayback>();
    prefetch.SetSource(CosmeticKind::SoundPack, PrefetchSourceOf(soundPacks));
    prefetch.Watch(soundPacks.CatalogChanged);
}

}  // namespace

void Install() {
    AddServices<MovingPictures>();
    InstallLoaders();
    InstallRemoteImages();
    InstallCosmetics();
}

}  // namespace assets
