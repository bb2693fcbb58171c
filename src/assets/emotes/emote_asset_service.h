#pragma once
#include "assets/download/online_asset_loader.h"
#include "assets/emotes/bundled_emotes.h"
#include "assets/emotes/emotes_config.h"
#include "assets/kinds/cosmetic_source.h"

namespace assets {

/// What players throw at each other: each emote's animation, icon and coupon. An emote of the build wins over the
/// catalogue's. Ids match in any letter case.
///
///     auto& emotes = ServiceLocator::Find<EmoteAssetService>();
///     Emote now = emotes.TryGetReady("cake");      // null when it has to be downloaded
///     Emote cake = co_await emotes.Load("cake");   // null when it can't be had
class EmoteAssetService final : public engine::Object, public foundation::Service, public EmoteArtSource {
public:
    EmoteAssetService();
    ~EmoteAssetService() override;

    /// The entry of the server's configuration, or null.
    void SetRemoteEntries(const engine::Json& catalog);
    void Reapply();
    /// The catalogue's emotes that have something to download.
    const std::vector<std::string>& CatalogIds() const { return onlineIds_; }
    engine::Event<> CatalogChanged;

    bool IsKnown(const std::string& id) const override { return bundled_.Find(id) || FindEntry(id); }
    std::string EmoteOfCouponImageId(int imageId) const override;
    EmoteMotion MotionOf(const std::string& id) const;

    Emote TryGetReady(const std::string& id);
    /// Also waits for the emote's hit sound.
    engine::Task<Emote> Load(std::string id);
    engine::Event<const EmoteDefinition&> HitSoundArrived;

    engine::Sprite ReadyIcon(const std::string& id) const;
    engine::Task<engine::Sprite> LoadIcon(const std::string& id);
    engine::Sprite IconSilhouette() const;

    engine::Task<> Prefetch(const std::string& id, DownloadPriority priority);
    engine::Task<> PrefetchIcon(const std::string& id, DownloadPriority priority);
    engine::Task<> PrefetchCoupon(const std::string& id, DownloadPriority priority);
    void AllowRetry(const std::string& id);
    /// Whether the animation can be downloaded at all.
    bool CanRetry(const std::string& id) const;

    CosmeticSource& Icons() override;
    CosmeticSource& Coupons() override;
    /// The animation, playing its hit.
    CosmeticSource& Previews() override;
    /// The icon, but only once the animation is there too.
    CosmeticSource& Sendable() override;

private:
    class PictureSource;
    class PreviewSource;
    class SendableSource;

    struct DecodedEmote {
        OnlineAssetLoader::Asset source;
        std::shared_ptr<EmoteDefinition> emote;
        engine::Task<> sound;
    };

    const EmoteRemoteEntry* FindEntry(const std::string& id) const;
    const BundledEmote* FindBundledDefinition(const std::string& id) const;
    /// The loader's key for one of an emote's files; empty when the catalogue has no link for it.
    std::string LinkKey(const std::string& prefix, const std::string& id) const;

    /// Null when the asset is no skeleton, or the catalogue has dropped the emote.
    const DecodedEmote* Decode(const std::string& id, const OnlineAssetLoader::Asset& asset);
    EmoteDefinition FromSpine(const EmoteRemoteEntry& entry, const BaseAsset& spine);
    std::string FindAnimation(const EmoteDefinition& emote, const std::string& role, const std::string& name);
    engine::Task<> DecodeSound(std::shared_ptr<EmoteDefinition> emote, OnlineAssetLoader::Asset spine);

    BundledEmotes bundled_;
    engine::Own<OnlineAssetLoader> online_;
    std::vector<EmoteRemoteEntry> entries_;
    std::vector<std::string> onlineIds_;
    std::map<std::string, DecodedEmote> decoded_;  // by the catalogue's id
    std::set<std::string> warned_;

    engine::Own<PictureSource> icons_;
    engine::Own<PictureSource> coupons_;
    engine::Own<PreviewSource> previews_;
    engine::Own<SendableSource> sendable_;
};

}  // namespace assets
