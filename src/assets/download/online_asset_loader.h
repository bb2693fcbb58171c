#pragma once
#include "assets/download/download_queue.h"
#include "assets/download/file_persistent_asset_store.h"
#include "assets/download/online_asset_assembler.h"

namespace assets {

/// Loads the assets of one catalogue: from memory, else from the disk cache, else by download. A download is tried
/// three times, and after that not for half a minute. The disk is read and files are decoded in the background.
class OnlineAssetLoader final : public engine::Object {
public:
    static constexpr double RequestTimeoutSeconds = 20;
    static constexpr double RetryAfterFailure = 30;
    static constexpr std::array<double, 2> DefaultRetryDelays{2, 6};
    static constexpr std::size_t MaxFileBytes = 32u << 20;
    /// The files that are decoded ahead of need may be this large together. The rest waits for its first use.
    static constexpr std::uintmax_t PreloadBudgetBytes = 6u << 20;

    /// Art that nothing shows may take so many bytes of memory. The rest is decoded again on its next use.
    static constexpr std::size_t MostUnusedBytes = 16u << 20;

    using Asset = std::shared_ptr<const BaseAsset>;

    OnlineAssetLoader(std::string cacheFolder, DownloadQueue& queue, OnlineAssetAssembler assembler = {},
                      std::size_t mostUnusedBytes = MostUnusedBytes)
        : cacheFolder_(std::move(cacheFolder)),
          queue_(&queue),
          assembler_(assembler),
          mostUnusedBytes_(mostUnusedBytes) {}

    enum class UnlistedFiles { Delete, Keep };
    /// Replaces the catalogue and preloads its cached files. An empty catalogue deletes nothing.
    void SetEntries(OnlineAssetEntries entries, UnlistedFiles unlisted = UnlistedFiles::Delete);
    void AddEntry(const std::string& assetId, OnlineAssetEntry entry) { entries_[assetId] = std::move(entry); }
    /// Null when the catalogue has no link for it.
    const OnlineAssetEntry* FindEntry(const std::string& assetId) const;

    /// Brings the newest files of the disk cache into memory, so that they show without a placeholder.
    engine::Task<> Preload();
    /// What is in memory and current, or null.
    Asset TryGetLoaded(const std::string& assetId) const;
    /// In memory or in the disk cache. Looks at the disk on the calling thread.
    bool IsCached(const std::string& assetId) const;
    std::vector<Asset> AllLoaded() const;
    /// Never null: after a failure an empty asset with the reason.
    engine::Task<Asset> GetAssetAsync(const std::string& assetId);
    /// Brings the file into the disk cache, and into memory while the preload budget lasts.
    engine::Task<> Prefetch(std::string assetId, DownloadPriority priority);

    /// Forgets failures, so that the next load downloads at once.
    void AllowRetry(const std::string& assetId);
    void AllowRetryAll();

private:
    using Stored = FilePersistentAssetStore::Stored;
    struct LoadedAsset {
        std::string stamp;
        Asset asset;
        std::uint64_t asked = 0;                     // as the counter was then
        std::filesystem::file_time_type lastUsed{};  // before it was preloaded
    };
    struct FailedLink {
        std::string stamp;
        double at;
        Asset result;
    };
    struct RunningPrefetch {
        engine::Task<> task;
        DownloadPriority priority;
    };
    struct Download {
        Bytes bytes;
        std::string error;
        bool isRefused = false;  // it will take too much the next time, too
    };

    FilePersistentAssetStore Store() const { return FilePersistentAssetStore(cacheFolder_); }
    bool IsCurrent(const std::string& assetId, const std::string& stamp) const;
    void ForgetUnused();
    const FailedLink* FindRecentFailure(const std::string& assetId, const OnlineAssetEntry& entry) const;

    engine::Task<Asset> Load(std::string assetId, OnlineAssetEntry entry);
    engine::Task<Asset> LoadAfter(engine::Task<> prefetch, std::string assetId);
    engine::Task<Asset> ReadFromStore(const std::string& assetId, const std::string& stamp);
    engine::Task<Asset> DownloadAndCache(std::string assetId, OnlineAssetEntry entry);
    engine::Task<Asset> AssembleAndStore(const std::string& assetId, const OnlineAssetEntry& entry, Bytes bytes);
    engine::Task<> PreloadFile(Stored file);
    bool TakePreloadBudget(const Stored& file);
    void KeepPreloaded(const Stored& file, const Asset& asset);

    void RaisePrefetch(const std::string& assetId, const OnlineAssetEntry& entry, DownloadPriority priority);
    engine::Task<> RunPrefetch(std::string assetId, OnlineAssetEntry entry);
    engine::Task<> DownloadToStore(std::string assetId, OnlineAssetEntry entry);

    engine::Task<Download> TryDownload(std::string assetId, std::string url, DownloadPriority priority);
    engine::Task<Bytes> Send(const std::string& url);

    std::string cacheFolder_;
    engine::Ref<DownloadQueue> queue_;
    OnlineAssetAssembler assembler_;
    OnlineAssetEntries entries_;
    std::size_t mostUnusedBytes_;
    mutable std::map<std::string, LoadedAsset> loaded_;
    mutable std::uint64_t asked_ = 0;
    std::map<std::string, engine::Task<Asset>> inFlight_;
    std::map<std::string, RunningPrefetch> prefetching_;
    std::map<std::string, FailedLink> failed_;
    std::set<std::pair<std::string, std::string>> preloaded_;  // id and stamp, each tried once
    std::uintmax_t preloadedBytes_ = 0;
};

}  // namespace assets
