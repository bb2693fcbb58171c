/*
 * Serves assets by id from memory, then from the disk cache, then by download. GetAssetAsync ends
 * in Load, which files its result in loaded_ or failed_; Prefetch ends in the disk cache and
 * reaches memory only while the preload budget lasts. The stamp of the catalogue entry ties all of
 * these together, so a new version or link makes older copies and failures stop counting.
 * inFlight_ and prefetching_ let several callers for one id share one task. Disk reads of whole
 * files and decoding run on the background with copies of what they need, and the loader's maps
 * are touched outside of those lambdas.
 */
#include "assets/download/online_asset_loader.h"

#include "assets/download/download_file.h"
#include "engine/kernel/decode_budget.h"
#include "foundation/util/background.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

using Asset = OnlineAssetLoader::Asset;

/// How many preloads a picture that is needed now may find ahead of it on the background thread.
constexpr std::size_t kPreloadBatch = 16;
// When inFlight_ holds 40 loads, 40 / 16 makes the next one wait 2 frames; below 16 there is no
// wait.
constexpr std::size_t kLoadsStartedPerFrame = 16;

// Wraps a result that is already known, so that GetAssetAsync can return a task on every path.
engine::Task<Asset> Completed(Asset asset) { co_return asset; }

// A failure is an empty asset, not a null pointer: callers may read its fields at once and test it
// with `*asset`.
Asset NullAsset(const std::string& assetId, std::string reason = {}) {
    return std::make_shared<BaseAsset>(BaseAsset{.AssetId = assetId, .FailureReason = std::move(reason)});
}

// A set, because several attachments may share one texture, which must be counted only once.
std::set<std::shared_ptr<const engine::Texture>> TexturesOf(const BaseAsset& asset) {
    std::set<std::shared_ptr<const engine::Texture>> textures{asset.Sprite.texture};
    if (asset.SkeletonDataAsset)
        for (auto& skin : asset.SkeletonDataAsset->skins)
            for (auto& [slot, attachment] : skin.attachments)
                textures.insert(attachment.sprite.texture);
    // Pictures have no attachments and skeletons may have no sprite, and BytesOf follows each
    // pointer that is left.
    textures.erase(nullptr);
    return textures;
}

// Counts textures only; skeleton data and sounds are not part of the memory limit.
std::size_t BytesOf(const BaseAsset& asset) {
    std::size_t bytes = 0;
    for (auto& texture : TexturesOf(asset))
        bytes += texture->Bytes();
    return bytes;
}

/// Whether only the loader holds it.
bool IsUnused(const Asset& asset) {
    // One reference is the loader's own, in loaded_. A sprite or skeleton may have been copied out
    // of the asset and still be shown, so their counts matter as well; they are 0 when the asset
    // has none.
    return asset.use_count() == 1 && asset->Sprite.texture.use_count() <= 1 &&
           asset->SkeletonDataAsset.use_count() <= 1;
}

}  // namespace

// The catalogue

void OnlineAssetLoader::SetEntries(OnlineAssetEntries entries, UnlistedFiles unlisted) {
    // Nothing is removed from loaded_ here. TryGetLoaded passes over copies whose stamp no longer
    // fits.
    entries_ = std::move(entries);
    if (entries_.empty()) return;
    if (unlisted == UnlistedFiles::Delete) {
        std::set<std::string> keep;
        for (auto& [id, entry] : entries_)
            keep.insert(id);
        // The task owns its store and its copy of the ids, so it reads nothing of the loader while
        // it runs.
        foundation::Background::Run([store = Store(), keep] { store.Retain(keep); }).Forget();
    }
    Preload().Forget();
}

// The pointer leads into entries_, which SetEntries replaces, so copy the entry before awaiting
// anything.
const OnlineAssetEntry* OnlineAssetLoader::FindEntry(const std::string& assetId) const {
    auto found = entries_.find(assetId);
    return found == entries_.end() || found->second.Url.empty() ? nullptr : &found->second;
}

/// Without a link in the catalogue any copy will do.
bool OnlineAssetLoader::IsCurrent(const std::string& assetId, const std::string& stamp) const {
    auto* entry = FindEntry(assetId);
    // Version "3" gives the stamp "v3|" and the link, so a change of either makes the copy stale.
    return !entry || entry->Stamp() == stamp;
}

// Memory and disk

Asset OnlineAssetLoader::TryGetLoaded(const std::string& assetId) const {
    auto found = loaded_.find(assetId);
    if (found == loaded_.end() || !IsCurrent(assetId, found->second.stamp)) return nullptr;
    // A higher number means asked for later, which is the order ForgetUnused goes by. Checks such
    // as IsCached pass through here and count as asking, too.
    found->second.asked = ++asked_;
    return found->second.asset;
}

/// What was only preloaded goes first, then what was asked for long ago.
void OnlineAssetLoader::ForgetUnused() {
    std::size_t bytes = 0;
    std::vector<std::tuple<std::uint64_t, std::filesystem::file_time_type, std::string>> unused;
    for (auto& [id, loaded] : loaded_) {
        // Art in use is neither dropped nor counted against the limit.
        if (!IsUnused(loaded.asset)) continue;
        bytes += BytesOf(*loaded.asset);
        unused.emplace_back(loaded.asked, loaded.lastUsed, id);
    }
    // Sorts by `asked` first. Preloaded assets have 0 there, so they lead, and among them the file
    // with the oldest use.
    std::ranges::sort(unused);
    for (auto& [asked, lastUsed, id] : unused) {
        // With a limit of 16 MB and unused art of 10, 5 and 4 MB in this order, the first goes,
        // and the 9 MB left may stay.
        if (bytes <= mostUnusedBytes_) return;
        // The node is taken out whole, which keeps the asset alive until its bytes are subtracted.
        const auto old = loaded_.extract(id);
        bytes -= BytesOf(*old.mapped().asset);
    }
}

// Includes stale copies. While the caller holds the list, its assets count as used and are not
// forgotten.
std::vector<Asset> OnlineAssetLoader::AllLoaded() const {
    std::vector<Asset> all;
    for (auto& [id, loaded] : loaded_)
        all.push_back(loaded.asset);
    return all;
}

engine::Task<> OnlineAssetLoader::Preload() {
    const std::vector<Stored> files = co_await foundation::Background::Run([store = Store()] { return store.List(); });
    std::vector<engine::Task<>> batch;
    // The budget is spent in the order of the list. A file too large for the rest is passed over,
    // and a smaller one after it may still fit.
    for (auto& file : files) {
        batch.push_back(PreloadFile(file));
        if (batch.size() < kPreloadBatch) continue;
        co_await engine::WhenAll(std::exchange(batch, {}));
    }
    // Waits for the remainder: 40 started files make batches of 16, 16 and 8.
    co_await engine::WhenAll(std::move(batch));
}

engine::Task<> OnlineAssetLoader::PreloadFile(Stored file) {
    // The budget is taken before the read, so a file that doesn't fit costs no disk access.
    if (TakePreloadBudget(file)) KeepPreloaded(file, co_await ReadFromStore(file.name, file.stamp));
}

bool OnlineAssetLoader::TakePreloadBudget(const Stored& file) {
    if (!IsCurrent(file.name, file.stamp) || TryGetLoaded(file.name)) return false;
    // Counts file sizes, not decoded bytes. With 5 of the 6 MB taken, a file of 2 MB is turned
    // down, and one of 1 MB just fits.
    if (preloadedBytes_ + file.size > PreloadBudgetBytes) return false;
    // The pair stays recorded even if the file proves broken or is forgotten later, so it is not
    // preloaded again. A new stamp makes a new pair. Spent budget is not given back either.
    if (!preloaded_.emplace(file.name, file.stamp).second) return false;
    preloadedBytes_ += file.size;
    return true;
}

void OnlineAssetLoader::KeepPreloaded(const Stored& file, const Asset& asset) {
    // A regular load may have finished during the read; its copy, with its `asked` number, stays.
    if (!*asset || TryGetLoaded(file.name)) return;
    loaded_[file.name] = {.stamp = file.stamp, .asset = asset, .lastUsed = file.lastUsed};
    ForgetUnused();
}

/// An empty asset when the cache has no such file, or a broken one. What takes too much is not refused for that: it
/// didn't when it was stored, so it may have been damaged since.
engine::Task<Asset> OnlineAssetLoader::ReadFromStore(const std::string& assetId, const std::string& stamp) {
    // The hint is looked up here because the background lambda must not read entries_.
    auto* entry = FindEntry(assetId);
    const auto hint = entry ? entry->Kind : OnlineContentKind::Unknown;
    return foundation::Background::Run([store = Store(), assembler = assembler_, assetId, stamp, hint] {
        // Remains the result if the store never calls back with bytes.
        Asset asset = NullAsset(assetId);
        store.Decode(assetId, stamp, [&](const std::string& bytes) {
            asset = std::make_shared<const BaseAsset>(assembler.Assemble(assetId, bytes, hint));
            return bool(*asset);
        });
        return asset;
    });
}

// Loading

engine::Task<Asset> OnlineAssetLoader::GetAssetAsync(const std::string& assetId) {
    // Goes from the cheapest answer to the dearest: memory, a running load, a running prefetch, a
    // recent failure, and only then a new load.
    if (assetId.empty()) return Completed(NullAsset(assetId));
    if (auto loaded = TryGetLoaded(assetId)) return Completed(loaded);
    if (auto running = inFlight_.find(assetId); running != inFlight_.end()) return running->second;

    // Without a link the entry stays blank, and Load then tries the disk alone.
    const OnlineAssetEntry entry = FindEntry(assetId) ? *FindEntry(assetId) : OnlineAssetEntry();
    // Joins the prefetch instead of downloading the same file twice, and makes it as urgent as a
    // load.
    if (auto running = prefetching_.find(assetId); running != prefetching_.end()) {
        RaisePrefetch(assetId, entry, DownloadPriority::Visible);
        return LoadAfter(running->second.task, assetId);
    }
    if (auto* failure = FindRecentFailure(assetId, entry)) return Completed(failure->result);
    auto load = Load(assetId, entry);
    inFlight_.insert_or_assign(assetId, load);
    return load;
}

engine::Task<Asset> OnlineAssetLoader::LoadAfter(engine::Task<> prefetch, std::string assetId) {
    // RunPrefetch takes itself out of prefetching_ before it ends, so the call below goes on to
    // memory or disk instead of waiting for it again.
    co_await prefetch.Finished();
    co_return co_await GetAssetAsync(assetId);
}

engine::Task<Asset> OnlineAssetLoader::Load(std::string assetId, OnlineAssetEntry entry) {
    // Behind many others it would only wait, so its start is left to a frame that has less to do.
    for (std::size_t frames = inFlight_.size() / kLoadsStartedPerFrame; frames > 0; --frames)
        co_await engine::NextFrame();
    Asset asset = co_await ReadFromStore(assetId, entry.Stamp());
    if (!*asset && !entry.Url.empty()) {
        asset = co_await DownloadAndCache(assetId, entry);
    }
    // Nothing is awaited from here until the result is in loaded_ or failed_, so no other caller
    // finds the id missing from all the maps and loads it again.
    inFlight_.erase(assetId);
    if (*asset) {
        failed_.erase(assetId);
        // Filed under the stamp the load began with. If the catalogue has changed since, the copy
        // is stale at once and the next request loads anew.
        loaded_[assetId] = {entry.Stamp(), asset, ++asked_};
        // The local `asset` is a second reference, so this load can't drop its own result.
        ForgetUnused();
    } else {
        failed_[assetId] = {entry.Stamp(), engine::Loop::Get().real.now, asset};
    }
    co_return asset;
}

engine::Task<Asset> OnlineAssetLoader::DownloadAndCache(std::string assetId, OnlineAssetEntry entry) {
    std::string reason;
    // Two delays make three attempts: at once, 2 seconds after the first failure and 6 after the
    // second.
    for (std::size_t attempt = 0; attempt <= DefaultRetryDelays.size(); ++attempt) {
        if (attempt > 0) co_await engine::RealSeconds(DefaultRetryDelays[attempt - 1]);
        const Download download = co_await TryDownload(assetId, entry.Url, DownloadPriority::Visible);
        if (!download.error.empty()) reason = download.error;
        if (download.isRefused) break;
        if (!download.bytes) continue;

        const Asset asset = co_await AssembleAndStore(assetId, entry, download.bytes);
        if (*asset) co_return asset;
        // Bytes that make no asset count as a failed attempt and are downloaded again.
        reason = asset->FailureReason;
    }
    if (reason.empty())
        reason = queue_->IsFailingFast() ? "Download skipped while the asset server was unreachable."
                                         : "The server returned no asset data.";
    co_return NullAsset(assetId, reason);
}

engine::Task<Asset> OnlineAssetLoader::AssembleAndStore(const std::string& assetId, const OnlineAssetEntry& entry,
                                                        Bytes bytes) {
    return foundation::Background::Run([store = Store(), assembler = assembler_, assetId, entry, bytes] {
        // Created before Assemble and asked after it, so that it covers the decoding.
        const engine::DecodeBudget budget;
        auto asset = std::make_shared<const BaseAsset>(assembler.Assemble(assetId, *bytes, entry.Kind));
        // Written only once it has proved to decode, so a broken download doesn't enter the cache.
        if (*asset) store.Write(assetId, entry.Stamp(), *bytes);
        // Refused under its stamp, so a new version or link gets another chance.
        if (budget.IsExceeded()) store.Refuse(assetId, entry.Stamp());
        return asset;
    });
}

// Failures

const OnlineAssetLoader::FailedLink* OnlineAssetLoader::FindRecentFailure(const std::string& assetId,
                                                                          const OnlineAssetEntry& entry) const {
    auto found = failed_.find(assetId);
    if (found == failed_.end() || found->second.stamp != entry.Stamp()) return nullptr;
    // A failure at second 100 is returned again until second 130. The pointer leads into failed_
    // and lasts only until that changes.
    return engine::Loop::Get().real.now < found->second.at + RetryAfterFailure ? &found->second : nullptr;
}

// The queue can skip downloads on its own account, so forgetting the failure alone might not lead
// to a new request.
void OnlineAssetLoader::AllowRetry(const std::string& assetId) {
    failed_.erase(assetId);
    queue_->ResetFailFast();
}

void OnlineAssetLoader::AllowRetryAll() {
    failed_.clear();
    queue_->ResetFailFast();
}

// Prefetching

engine::Task<> OnlineAssetLoader::Prefetch(std::string assetId, DownloadPriority priority) {
    // A running load stores the file itself, so waiting for it is enough.
    if (auto running = inFlight_.find(assetId); running != inFlight_.end()) {
        co_await running->second.Finished();
        co_return;
    }
    auto* entry = FindEntry(assetId);
    // An id without a link ends here, which lets callers pass an empty one when there is nothing
    // to fetch.
    if (!entry || TryGetLoaded(assetId) || FindRecentFailure(assetId, *entry)) co_return;
    if (prefetching_.contains(assetId))
        RaisePrefetch(assetId, *entry, priority);
    else
        prefetching_.insert_or_assign(assetId, RunningPrefetch{RunPrefetch(assetId, *entry), priority});
    co_await prefetching_.at(assetId).task.Finished();
}

void OnlineAssetLoader::RaisePrefetch(const std::string& assetId, const OnlineAssetEntry& entry,
                                      DownloadPriority priority) {
    auto& current = prefetching_.at(assetId).priority;
    // The lower value wins, so a less urgent call doesn't take back an urgent one.
    current = std::min(current, priority);  // counts for its next attempt too
    queue_->Promote(entry.Url, priority);
}

bool OnlineAssetLoader::IsCached(const std::string& assetId) const {
    const OnlineAssetEntry* entry = FindEntry(assetId);
    // Memory is asked first, which spares the look at the disk. Without a link the answer is no,
    // even if some copy is loaded.
    return entry && (TryGetLoaded(assetId) || Store().Contains(assetId, entry->Stamp()));
}

engine::Task<> OnlineAssetLoader::RunPrefetch(std::string assetId, OnlineAssetEntry entry) {
    const bool isStored = co_await foundation::Background::Run(
        [store = Store(), assetId, entry] { return store.Contains(assetId, entry.Stamp()); });
    if (!isStored) co_await DownloadToStore(assetId, entry);
    // Must be read before the erase below, which removes the priority with its entry.
    const bool isWaitedFor = prefetching_.at(assetId).priority == DownloadPriority::Visible;
    // Must come before GetAssetAsync, which would otherwise find this prefetch and wait for it
    // while it waits in turn.
    prefetching_.erase(assetId);
    if (isStored && isWaitedFor) co_await GetAssetAsync(assetId);  // into memory, for the next time
}

engine::Task<> OnlineAssetLoader::DownloadToStore(std::string assetId, OnlineAssetEntry entry) {
    for (std::size_t attempt = 0; attempt <= DefaultRetryDelays.size(); ++attempt) {
        if (attempt > 0) co_await engine::RealSeconds(DefaultRetryDelays[attempt - 1]);
        // The priority is read anew for each attempt, as RaisePrefetch may have changed it during
        // the delay.
        const Download download = co_await TryDownload(assetId, entry.Url, prefetching_.at(assetId).priority);
        if (download.isRefused) break;
        if (!download.bytes) continue;
        const Asset asset = co_await AssembleAndStore(assetId, entry, download.bytes);
        if (!*asset) continue;

        const auto now = std::filesystem::file_time_type::clock::now();
        const Stored file{.name = assetId, .stamp = entry.Stamp(), .size = download.bytes->size(), .lastUsed = now};
        // The file is on disk by now; the budget only decides whether the decoded asset also stays
        // in memory.
        if (TakePreloadBudget(file)) KeepPreloaded(file, asset);
        co_return;
    }
    // Nothing goes into failed_, so a GetAssetAsync that waited for this prefetch goes on to a
    // load of its own.
    foundation::LogWarning("[OnlineAssetLoader] prefetch gave up on {} ({})", assetId, entry.Url);
}

// Requests

engine::Task<OnlineAssetLoader::Download> OnlineAssetLoader::TryDownload(std::string assetId, std::string url,
                                                                         DownloadPriority priority) {
    const std::string stamp = FindEntry(assetId) ? FindEntry(assetId)->Stamp() : "";
    // Asked before queueing, so a refused file causes no request.
    if (Store().IsRefused(assetId, stamp))
        co_return Download{.error = "It takes too much to download or decode.", .isRefused = true};
    // Exceptions become an error text here, so the retry loops see a failed attempt and go on.
    try {
        auto request = queue_->Enqueue(url, priority, {this, [this, url] { return Send(url); }});
        co_return Download{.bytes = co_await request};
    } catch (const std::exception& e) {
        // Going over a limit would happen again with the same file, so it is refused for good
        // under this stamp, and the retries end.
        if (dynamic_cast<const engine::OverBudget*>(&e)) Store().Refuse(assetId, stamp);
        foundation::LogWarning("[OnlineAssetLoader] Download failed for '{}' ({}): {}", assetId, url, e.what());
        co_return Download{.error = std::string("Download failed: ") + e.what(),
                           .isRefused = Store().IsRefused(assetId, stamp)};
    }
}

engine::Task<Bytes> OnlineAssetLoader::Send(const std::string& url) {
    return DownloadFile(*this, url, RequestTimeoutSeconds, MaxFileBytes);
}

}  // namespace assets
