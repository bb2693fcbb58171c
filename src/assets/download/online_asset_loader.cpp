#include "assets/download/online_asset_loader.h"

#include "assets/download/background.h"
#include "engine/link/http.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

using Asset = OnlineAssetLoader::Asset;

engine::Task<Asset> Answer(Asset asset) { co_return asset; }

Asset Missing(const std::string& assetId, std::string why = {}) {
    return std::make_shared<BaseAsset>(BaseAsset{.AssetId = assetId, .FailureReason = std::move(why)});
}

bool LooksLikeAsset(std::string_view bytes) {
    for (std::string_view start : {"GIF8", "PK\x03\x04", "\x89PNG", "\xFF\xD8\xFF", "RIFF"})
        if (bytes.starts_with(start)) return true;
    return false;
}

bool IsUnreachable(engine::HttpAnswer::Fault fault) {
    using F = engine::HttpAnswer::Fault;
    return fault != F::None && fault != F::TooLarge && fault != F::Cancelled && fault != F::Other;
}

}  // namespace

void OnlineAssetLoader::SetEntries(OnlineAssetEntries entries) {
    entries_ = std::move(entries);
    if (entries_.empty()) return;
    std::set<std::string> keep;
    for (auto& [id, entry] : entries_)
        keep.insert(id);
    Background::Run([store = FilePersistentAssetStore(cacheFolder_), keep] { store.Retain(keep); }).Forget();
}

const OnlineAssetEntry* OnlineAssetLoader::FindEntry(const std::string& assetId) const {
    auto found = entries_.find(assetId);
    return found == entries_.end() || found->second.Url.empty() ? nullptr : &found->second;
}

Asset OnlineAssetLoader::TryGetLoaded(const std::string& assetId) const {
    auto found = loaded_.find(assetId);
    if (found == loaded_.end()) return nullptr;
    auto* entry = FindEntry(assetId);
    return !entry || entry->Stamp() == found->second.stamp ? found->second.asset : nullptr;
}

const OnlineAssetLoader::Failure* OnlineAssetLoader::RecentFailure(const std::string& assetId,
                                                                   const OnlineAssetEntry& entry) const {
    auto found = failed_.find(assetId);
    const bool recent = found != failed_.end() && found->second.stamp == entry.Stamp() &&
                        engine::Loop::Get().real.now < found->second.at + RetryAfterFailure;
    return recent ? &found->second : nullptr;
}

engine::Task<Asset> OnlineAssetLoader::GetAssetAsync(const std::string& assetId) {
    if (auto loaded = TryGetLoaded(assetId)) return Answer(loaded);
    if (auto running = inFlight_.find(assetId); running != inFlight_.end()) return running->second;
    auto* entry = FindEntry(assetId);
    if (!entry) return Answer(Missing(assetId));
    if (auto running = prefetching_.find(assetId); running != prefetching_.end()) {
        Raise(assetId, *entry, DownloadPriority::Visible);
        return LoadAfter(running->second.task, assetId);
    }
    if (auto* failure = RecentFailure(assetId, *entry)) return Answer(failure->answer);
    auto load = Load(assetId, *entry);
    inFlight_.insert_or_assign(assetId, load);
    return load;
}

/// The file is on its way to the device already, and is taken from there.
engine::Task<Asset> OnlineAssetLoader::LoadAfter(engine::Task<> prefetch, std::string assetId) {
    co_await prefetch.Finished();
    auto load = GetAssetAsync(assetId);
    co_return co_await load;
}

void OnlineAssetLoader::Raise(const std::string& assetId, const OnlineAssetEntry& entry, DownloadPriority priority) {
    auto& known = prefetching_.at(assetId).priority;
    known = std::min(known, priority);  // also for its next try
    queue_->Promote(entry.Url, priority);
}

engine::Task<Asset> OnlineAssetLoader::Load(std::string assetId, OnlineAssetEntry entry) {
    const std::string stamp = entry.Stamp();
    const FilePersistentAssetStore store(cacheFolder_);
    auto stored = Background::Run([store, assetId, entry, assembler = assembler_] {
        auto bytes = store.TryRead(assetId, entry.Stamp());
        return std::make_shared<const BaseAsset>(bytes ? assembler.Assemble(assetId, *bytes, entry.Kind) : BaseAsset());
    });
    Asset asset = co_await stored;

    std::string why;
    for (std::size_t attempt = 0; !*asset; ++attempt) {
        auto download = TryDownload(assetId, entry.Url, DownloadPriority::Visible);
        const File file = co_await download;
        if (file.bytes) {
            auto assembled = Background::Run([store, bytes = file.bytes, assetId, entry, assembler = assembler_] {
                auto made = std::make_shared<const BaseAsset>(assembler.Assemble(assetId, *bytes, entry.Kind));
                if (*made) store.Write(assetId, entry.Stamp(), *bytes);
                return made;
            });
            asset = co_await assembled;
            if (*asset) break;
        }
        if (std::string reason = file.bytes ? asset->FailureReason : file.fault; !reason.empty()) why = reason;
        if (attempt == DefaultRetryDelays.size()) break;
        co_await engine::RealSeconds(DefaultRetryDelays[attempt]);
    }

    inFlight_.erase(assetId);
    if (*asset) {
        failed_.erase(assetId);
        loaded_[assetId] = {stamp, asset};
        co_return asset;
    }
    if (why.empty())
        why = queue_->IsFailingFast() ? "Download skipped while the asset server was unreachable."
                                      : "The server returned no asset data.";
    asset = Missing(assetId, why);
    failed_[assetId] = {stamp, engine::Loop::Get().real.now, asset};
    co_return asset;
}

engine::Task<> OnlineAssetLoader::Prefetch(std::string assetId, DownloadPriority priority) {
    if (auto running = inFlight_.find(assetId); running != inFlight_.end()) {
        auto load = running->second;
        co_await load.Finished();
        co_return;
    }
    auto* entry = FindEntry(assetId);
    if (!entry || TryGetLoaded(assetId) || RecentFailure(assetId, *entry)) co_return;
    if (prefetching_.contains(assetId))
        Raise(assetId, *entry, priority);
    else
        prefetching_.insert_or_assign(assetId, Prefetching{DownloadToStore(assetId, *entry), priority});
    auto prefetch = prefetching_.at(assetId).task;
    co_await prefetch.Finished();
}

engine::Task<> OnlineAssetLoader::DownloadToStore(std::string assetId, OnlineAssetEntry entry) {
    const FilePersistentAssetStore store(cacheFolder_);
    auto known = Background::Run([store, assetId, stamp = entry.Stamp()] { return store.Contains(assetId, stamp); });
    bool done = co_await known;
    for (std::size_t attempt = 0; !done; ++attempt) {
        auto download = TryDownload(assetId, entry.Url, prefetching_.at(assetId).priority);
        const File file = co_await download;
        done = file.bytes && LooksLikeAsset(*file.bytes);
        if (done) {
            auto written = Background::Run(
                [store, bytes = file.bytes, assetId, stamp = entry.Stamp()] { store.Write(assetId, stamp, *bytes); });
            co_await written;
        } else if (attempt == DefaultRetryDelays.size()) {
            foundation::LogWarning("[OnlineAssetLoader] prefetch gave up on " + assetId + " (" + entry.Url + ")");
            break;
        } else {
            co_await engine::RealSeconds(DefaultRetryDelays[attempt]);
        }
    }
    prefetching_.erase(assetId);
}

engine::Task<OnlineAssetLoader::File> OnlineAssetLoader::TryDownload(std::string assetId, std::string url,
                                                                     DownloadPriority priority) {
    try {
        auto download = queue_->Enqueue(url, priority, {this, [this, url] { return Send(url); }});
        co_return File{co_await download, ""};
    } catch (const std::exception& e) {
        foundation::LogWarning("[OnlineAssetLoader] Download failed for '" + assetId + "' (" + url + "): " + e.what());
        co_return File{nullptr, std::string("Download failed: ") + e.what()};
    }
}

engine::Task<Bytes> OnlineAssetLoader::Send(const std::string& url) {
    engine::Completion<Bytes> done;
    engine::HttpPort::Get().Send({.url = url, .timeout = RequestTimeoutSeconds, .most_bytes = MostBytes},
                                 {this, [done](const engine::HttpAnswer& answer) {
                                      const std::string why = answer.message.empty()
                                                                  ? "status " + std::to_string(answer.status)
                                                                  : answer.message;
                                      if (answer.Ok())
                                          done.Set(Bytes(std::make_shared<const std::string>(answer.body)));
                                      else if (IsUnreachable(answer.fault))
                                          done.Fail(std::make_exception_ptr(DownloadUnreachableException(why)));
                                      else
                                          done.Fail(std::make_exception_ptr(std::runtime_error(why)));
                                  }});
    return done.Result();
}

}  // namespace assets
