#include "assets/kinds/cosmetic_service.h"

#include "assets/download/cosmetic_network.h"
#include "foundation/util/log.h"

namespace assets {

CosmeticService::CosmeticService(Kind kind) : kind_(std::move(kind)) {
    auto& network = foundation::ServiceLocator::Find<CosmeticNetwork>();
    loader_ = engine::Make<OnlineAssetLoader>(kind_.cacheFolder, network.Queue(),
                                              OnlineAssetAssembler{kind_.centersPictures});
    network.Returned.Add(this, [this] { loader_->AllowRetryAll(); });
}

void CosmeticService::SetRemoteEntries(const engine::Json& catalog) {
    OnlineAssetEntries entries;
    catalogIds_.clear();
    ForgetItems();
    const engine::Json& items = catalog[kind_.list];
    for (std::size_t i = 0; items.IsList() && i < items.Size(); ++i) {
        const std::string id = CosmeticCatalogJson::Clean(items[i]["id"]);
        if (id.empty()) continue;
        std::erase(catalogIds_, id);  // the last one of a name counts
        if (ReadItem(items[i], id, entries)) catalogIds_.push_back(id);
    }
    loader_->SetEntries(std::move(entries));
    CatalogChanged.Raise();
}

bool CosmeticService::ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) {
    auto entry = CosmeticCatalogJson::ReadContent(item, id);
    if (entry.Url.empty()) return false;
    to[id] = std::move(entry);
    return true;
}

CosmeticVisual CosmeticService::ToVisual(const std::string& id, const BaseAsset& asset) const {
    CosmeticVisual visual{id, asset.Sprite, asset.SkeletonDataAsset, ""};
    auto* entry = loader_->FindEntry(id);
    if (visual.IsSpine())
        visual.Animation = SpineAnimationChain::Pick(*visual.SkeletonDataAsset, entry ? entry->Animation : "",
                                                     asset.ManifestAnimation, kind_.animation);
    return visual;
}

CosmeticVisual CosmeticService::TryGetReady(const std::string& id) const {
    if (auto visual = BuiltIn(id)) return visual;
    auto loaded = loader_->TryGetLoaded(id);
    return loaded ? ToVisual(id, *loaded) : CosmeticVisual();
}

engine::Task<CosmeticVisual> CosmeticService::Load(std::string id) {
    if (auto ready = TryGetReady(id)) co_return ready;
    if (id.empty()) co_return CosmeticVisual();
    if (!loader_->FindEntry(id)) ReportFallback(id, "No bundled art or catalog URL for this item.");
    auto load = loader_->GetAssetAsync(id);
    const auto asset = co_await load;
    if (*asset)
        lastFailure_.erase(id);
    else if (!asset->FailureReason.empty())
        ReportFallback(id, asset->FailureReason);
    co_return ToVisual(id, *asset);
}

engine::Task<> CosmeticService::Prefetch(const std::string& id, DownloadPriority priority) {
    return loader_->Prefetch(CanRetry(id) ? id : std::string(), priority);
}

void CosmeticService::ReportFallback(const std::string& id, const std::string& reason) {
    auto& last = lastFailure_[id];
    if (last == reason) return;
    last = reason;
    foundation::LogWarning("[CosmeticFallback] " + kind_.label + " '" + id + "' is using fallback art. " + reason);
}

}  // namespace assets
