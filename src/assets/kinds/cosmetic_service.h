#pragma once
#include "assets/download/online_asset_loader.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// One kind of what players wear and send. Art of the build comes first, then what the server's catalogue has:
///
///     auto& stickers = ServiceLocator::Find<StickerAssetService>();
///     CosmeticVisual now = stickers.TryGetReady("ghost");            // empty when it has to be loaded
///     CosmeticVisual ghost = co_await stickers.Load("ghost");        // empty when it can't be had
class CosmeticService : public engine::Object, public foundation::Service {
public:
    /// The entry of the server's configuration, or null.
    void SetRemoteEntries(const engine::Json& catalog);
    const std::vector<std::string>& CatalogIds() const { return catalogIds_; }
    engine::Event<> CatalogChanged;

    CosmeticVisual TryGetReady(const std::string& id) const;
    engine::Task<CosmeticVisual> Load(std::string id);
    engine::Task<> Prefetch(const std::string& id, DownloadPriority priority);
    /// Whether another try could bring it.
    bool CanRetry(const std::string& id) const { return !BuiltIn(id) && loader_->FindEntry(id); }
    void AllowRetry(const std::string& id) { loader_->AllowRetry(id); }

protected:
    struct Kind {
        std::string list;   // its name in the configuration
        std::string label;  // for the log
        std::string cacheFolder;
        std::string animation;  // that its figures usually play
        bool centersPictures = false;
    };
    explicit CosmeticService(Kind kind);

    virtual CosmeticVisual BuiltIn(const std::string& id) const = 0;
    /// Adds what one item of the catalogue offers; false leaves it out.
    virtual bool ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to);
    virtual void ForgetItems() {}
    const OnlineAssetEntry* FindEntry(const std::string& id) const { return loader_->FindEntry(id); }

private:
    CosmeticVisual ToVisual(const std::string& id, const BaseAsset& asset) const;
    void ReportFallback(const std::string& id, const std::string& reason);

    Kind kind_;
    engine::Own<OnlineAssetLoader> loader_;
    std::vector<std::string> catalogIds_;
    std::map<std::string, std::string> lastFailure_;  // each is logged once
};

}  // namespace assets
