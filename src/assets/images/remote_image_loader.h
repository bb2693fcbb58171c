#pragma once
#include "assets/download/online_asset_loader.h"
#include "assets/images/remote_sprite_source.h"

namespace assets {

/// Pictures that are known by nothing but their address: banners, offers, what players wear. Each stays on the device,
/// so that it is there at once after a restart.
class RemoteImageLoader final : public engine::Object, public RemoteSpriteSource {
public:
    /// The game's own lane. Another one has its own folder and downloads, and waits for nobody.
    explicit RemoteImageLoader(std::string lane = "remote", std::string cacheFolder = "RemoteImageCache",
                               int downloadSlots = 4);

    engine::Sprite TryGetReady(const std::string& url) override;
    engine::Task<engine::Sprite> Load(const std::string& url) override;

    /// One form for all ways to write an address; empty for what is none of the web.
    static std::string Normalize(const std::string& url);
    static std::string Fingerprint(std::string_view link);

private:
    std::string Register(const std::string& url);  // gives the name of the asset
    static engine::Task<engine::Sprite> SpriteOf(engine::Task<OnlineAssetLoader::Asset> asset);
    std::string idPrefix_;
    engine::Own<DownloadQueue> queue_;
    engine::Own<OnlineAssetLoader> loader_;
};

}  // namespace assets
