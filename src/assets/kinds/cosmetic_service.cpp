/*
 * Serves one kind of cosmetic from bundled art first and from downloads second. SetRemoteEntries
 * stores the catalogue, and Reapply turns it into the loader's entries and the list of ids that
 * the lookups work on. TryGetReady answers at once, while Load may wait for a download and logs
 * why there is no art. Subclasses supply the bundled art and may change how items are read and
 * drawn.
 */
#include "assets/kinds/cosmetic_service.h"

#include "assets/download/cosmetic_network.h"

namespace assets {

CosmeticService::CosmeticService(Kind kind) : kind_(std::move(kind)) {
    auto& network = foundation::ServiceLocator::Find<CosmeticNetwork>();
    loader_ = engine::Make<OnlineAssetLoader>(kind_.cacheFolder, network.Queue(),
                                              OnlineAssetAssembler{.allAreStickers = kind_.allAreStickers});
    network.Returned.Add(this, [this] { loader_->AllowRetryAll(); });
}

void CosmeticService::SetRemoteEntries(const engine::Json& catalog) {
    catalog_ = catalog;
    Reapply();
}

void CosmeticService::Reapply() {
    // Of the items with one id the last counts, in its own place.
    std::vector<std::pair<std::string, const engine::Json*>> items;
    const engine::Json& list = catalog_[kind_.list];
    for (std::size_t i = 0; list.IsList() && i < list.Size(); ++i) {
        const std::string id = CosmeticCatalogJson::Clean(list[i]["id"]);
        if (id.empty() || !Accepts(list[i], id)) continue;
        // Items a, b, a leave b, a. Rejected items were skipped above, so they can't push out an
        // earlier one.
        std::erase_if(items, [&](auto& earlier) { return earlier.first == id; });
        items.emplace_back(id, &list[i]);
    }

    // Must come before the loop: an override of ReadItem may store data by id, as the hands do
    // with their gestures, and this clears it.
    ForgetItems();
    catalogIds_.clear();
    OnlineAssetEntries entries;
    for (auto& [id, item] : items)
        if (ReadItem(*item, id, entries)) catalogIds_.push_back(id);
    loader_->SetEntries(std::move(entries));
    // Raised last, so that listeners find the new ids and entries in place.
    CatalogChanged.Raise();
}

bool CosmeticService::ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) {
    auto entry = CosmeticCatalogJson::ReadContent(item, id, kind_.logTag);
    if (entry.Url.empty()) return false;
    to[id] = std::move(entry);
    return true;
}

CosmeticVisual CosmeticService::ToVisual(const std::string& id, const BaseAsset& asset) const {
    CosmeticVisual visual = CosmeticVisual::Of(asset);
    auto* entry = FindEntry(id);
    if (visual.IsSpine())
        visual.Animation = animationChain_.Pick(asset, entry ? entry->Animation : "", kind_.animation);
    return visual;
}

CosmeticVisual CosmeticService::TryGetReady(const std::string& id) const {
    if (auto visual = BuiltIn(id)) return visual;
    auto loaded = FindEntry(id) ? loader_->TryGetLoaded(id) : nullptr;
    return loaded ? ToVisual(id, *loaded) : CosmeticVisual();
}

// The id is taken by value so that it lives in the coroutine while the download is awaited; a
// reference could dangle.
engine::Task<CosmeticVisual> CosmeticService::Load(std::string id) {
    constexpr std::size_t kLongestId = 256;
    if (id.empty() || id.size() > kLongestId) co_return CosmeticVisual();
    if (auto ready = TryGetReady(id)) {
        fallbackLog_.Clear(id);
        co_return ready;
    }
    if (!FindEntry(id)) {
        ReportFallback(id, CosmeticFallbackLog::NoArtOrLink);
        co_return CosmeticVisual();
    }
    const auto asset = co_await loader_->GetAssetAsync(id);
    // Art can load and still give no visual, such as a picture for a hand. The log then blames the
    // artwork; otherwise it passes on the loader's reason.
    const CosmeticVisual visual = ToVisual(id, *asset);
    if (visual)
        fallbackLog_.Clear(id);
    else
        ReportFallback(id, *asset ? "The downloaded asset has no usable " + ArtworkOf(id) + "." : asset->FailureReason);
    co_return visual;
}

engine::Task<> CosmeticService::Prefetch(const std::string& id, DownloadPriority priority) {
    return loader_->Prefetch(CanRetry(id) ? id : std::string(), priority);
}

void CosmeticService::ReportFallback(const std::string& id, const std::string& reason) {
    auto* entry = FindEntry(id);
    fallbackLog_.Report(id, LabelOf(id), reason, entry ? entry->Url : "");
}

}  // namespace assets
