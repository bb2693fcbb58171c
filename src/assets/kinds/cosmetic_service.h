#pragma once
#include "assets/download/online_asset_loader.h"
#include "assets/kinds/cosmetic_fallback_log.h"
#include "assets/kinds/cosmetic_source.h"

namespace assets {

/// One kind of what players wear and send. Art of the build comes first, then what the server's catalogue has:
///
///     auto& stickers = ServiceLocator::Find<StickerAssetService>();
///     CosmeticVisual now = stickers.TryGetReady("ghost");            // empty when it has to be loaded
///     CosmeticVisual ghost = co_await stickers.Load("ghost");        // empty when it can't be had
class CosmeticService : public engine::Object, public foundation::Service, public CosmeticSource {
public:
    /// The entry of the server's configuration, or null.
    void SetRemoteEntries(const engine::Json& catalog);
    /// Reads the last catalogue again.
    void Reapply();
    const std::vector<std::string>& CatalogIds() const { return catalogIds_; }
    engine::Event<> CatalogChanged;

    CosmeticVisual TryGetReady(const std::string& id) const override;
    engine::Task<CosmeticVisual> Load(std::string id) override;
    bool CanRetry(const std::string& id) const override { return loader_->FindEntry(id) && !BuiltIn(id); }
    void AllowRetry(const std::string& id) override { loader_->AllowRetry(id); }
    engine::Task<> Prefetch(const std::string& id, DownloadPriority priority);

protected:
    struct Kind {
        std::string list;   // its name in the configuration
        std::string label;  // for the log
        std::string cacheFolder;
        std::string animation;  // that its skeletons play by default
        bool allAreStickers = false;
        std::string logTag = "Cosmetics";
        std::string artwork = "artwork";  // what a download may lack, for the log
    };
    explicit CosmeticService(Kind kind);

    virtual CosmeticVisual BuiltIn(const std::string& id) const = 0;
    /// False skips an item of the catalogue, so that an earlier one with its id stays.
    virtual bool Accepts(const engine::Json& /*item*/, const std::string& /*id*/) const { return true; }
    /// Adds the links of one item, and says whether it has any. Called once for each id.
    virtual bool ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to);
    virtual void ForgetItems() {}
    virtual CosmeticVisual ToVisual(const std::string& id, const BaseAsset& asset) const;
    /// How the log names it.
    virtual std::string LabelOf(const std::string& id) const { return kind_.label + " '" + id + "'"; }

    virtual std::string ArtworkOf(const std::string& /*id*/) const { return kind_.artwork; }

    const OnlineAssetEntry* FindEntry(const std::string& id) const { return loader_->FindEntry(id); }
    OnlineAssetLoader& Loader() const { return *loader_; }

private:
    void ReportFallback(const std::string& id, const std::string& reason);

    Kind kind_;
    engine::Own<OnlineAssetLoader> loader_;
    engine::Json catalog_;
    std::vector<std::string> catalogIds_;
    mutable SpineAnimationChain animationChain_;
    CosmeticFallbackLog fallbackLog_;
};

}  // namespace assets
