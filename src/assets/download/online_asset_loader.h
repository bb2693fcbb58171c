#pragma once
#include "assets/download/download_queue.h"
#include "assets/download/file_persistent_asset_store.h"
#include "assets/download/online_asset_assembler.h"

namespace assets {

/// Art that a server keeps, by its names in a catalogue: from memory, else from the device, else downloaded. What fails
/// is tried three times, and then not for half a minute.
class OnlineAssetLoader final : public engine::Object {
public:
    static constexpr double RequestTimeoutSeconds = 20, RetryAfterFailure = 30;
    static constexpr std::array<double, 2> DefaultRetryDelays{2, 6};
    static constexpr std::size_t MostBytes = 32u << 20;

    using Asset = std::shared_ptr<const BaseAsset>;

    /// `cacheFolder` is where files are kept on the device.
    OnlineAssetLoader(std::string cacheFolder, DownloadQueue& queue, OnlineAssetAssembler assembler = {})
        : cacheFolder_(std::move(cacheFolder)), queue_(&queue), assembler_(assembler) {}

    /// The catalogue. What others left on the device goes when there is one to compare with.
    void SetEntries(OnlineAssetEntries entries);
    void AddEntry(const std::string& assetId, OnlineAssetEntry entry) { entries_[assetId] = std::move(entry); }
    const OnlineAssetEntry* FindEntry(const std::string& assetId) const;

    /// What can be shown without waiting, or null.
    Asset TryGetLoaded(const std::string& assetId) const;
    /// Always an asset, if only with the reason for its failure.
    engine::Task<Asset> GetAssetAsync(const std::string& assetId);
    /// Brings the file to the device and leaves it there.
    engine::Task<> Prefetch(std::string assetId, DownloadPriority priority);

    /// Forgets failures, for a player who wants to try again now.
    void AllowRetry(const std::string& assetId) {
        failed_.erase(assetId);
        queue_->ResetFailFast();
    }
    void AllowRetryAll() {
        failed_.clear();
        queue_->ResetFailFast();
    }

private:
    struct Failure {
        std::string stamp;
        double at;
        Asset answer;
    };
    struct File {
        Bytes bytes;
        std::string fault;
    };
    const Failure* RecentFailure(const std::string& assetId, const OnlineAssetEntry& entry) const;
    engine::Task<Asset> Load(std::string assetId, OnlineAssetEntry entry);
    engine::Task<Asset> LoadAfter(engine::Task<> prefetch, std::string assetId);
    engine::Task<> DownloadToStore(std::string assetId, OnlineAssetEntry entry);
    void Raise(const std::string& assetId, const OnlineAssetEntry& entry, DownloadPriority priority);
    engine::Task<File> TryDownload(std::string assetId, std::string url, DownloadPriority priority);
    engine::Task<Bytes> Send(const std::string& url);

    std::string cacheFolder_;
    engine::Ref<DownloadQueue> queue_;
    OnlineAssetAssembler assembler_;
    OnlineAssetEntries entries_;
    struct Loaded {
        std::string stamp;
        Asset asset;
    };
    std::map<std::string, Loaded> loaded_;
    std::map<std::string, engine::Task<Asset>> inFlight_;
    struct Prefetching {
        engine::Task<> task;
        DownloadPriority priority;
    };
    std::map<std::string, Prefetching> prefetching_;
    std::map<std::string, Failure> failed_;
};

}  // namespace assets
