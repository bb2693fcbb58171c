#pragma once
#include "assets/download/online_asset_loader.h"
#include "assets/images/remote_sprite_source.h"

namespace assets {

/// A lane of pictures that are known only by their URL: banners, offers, what players wear. Each lane has its own disk
/// cache and download queue, so it never waits for another.
class RemoteImageLoader final : public engine::Object, public RemoteSpriteSource {
public:
    /// The defaults are those of the shared lane, which RemoteImage uses.
    explicit RemoteImageLoader(std::string lane = "remote", std::string cacheFolder = "RemoteImageCache",
                               int downloadSlots = 4);

    engine::Sprite TryGetReady(const std::string& url) override;
    engine::Task<engine::Sprite> Load(const std::string& url) override;
    bool Contains(const std::string& url) override;
    void AllowRetry(const std::string& url) override { loader_->AllowRetry(Register(url)); }

    /// One form for all ways to write a URL; empty unless it is http or https.
    static std::string Normalize(const std::string& url);
    static std::string Fingerprint(std::string_view link);

private:
    std::string Register(const std::string& url);  // returns the asset id

    std::string idPrefix_;
    engine::Own<DownloadQueue> queue_;
    engine::Own<OnlineAssetLoader> loader_;
};

}  // namespace assets
