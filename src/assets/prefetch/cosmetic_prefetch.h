#pragma once
#include "assets/download/download_queue.h"
#include "foundation/services/service_locator.h"

namespace assets {

enum class CosmeticKind { AvatarIcon, AvatarFullBody, Sticker, Hand, Emote, EmoteIcon, EmoteCoupon, SoundPack };

/// What the prefetcher needs of one kind of cosmetic.
struct CosmeticPrefetchSource {
    engine::Callback<std::vector<std::string>()> catalogIds;
    /// Done when the item is cached or has failed.
    engine::Callback<engine::Task<>(std::string id, DownloadPriority)> prefetch;
};

/// Downloads cosmetics before anybody looks at them: first the player's own, then in the background every catalogue.
class CosmeticPrefetch final : public engine::Object, public foundation::Service {
public:
    static constexpr int OwnedWorkers = 2;
    static constexpr int BackgroundWorkers = 3;
    static constexpr int ItemsPerFrame = 20;  // that a worker finds cached before it yields
    static constexpr double BackgroundPrefetchDelay = 5;

    /// The background pass starts again when the network returns, and when the cosmetics' server does.
    CosmeticPrefetch();

    /// A kind without a source is skipped.
    void SetSource(CosmeticKind kind, CosmeticPrefetchSource source) { sources_[kind] = std::move(source); }
    /// Schedules a background pass whenever that catalogue changes.
    void Watch(engine::Event<>& catalogChanged);

    /// Fetches what the player owns, each item once in a run.
    void Start(const std::string& avatarId, const std::vector<std::string>& stickerIds);
    /// Replaces any earlier background pass.
    void StartBackground(double delaySeconds);

private:
    struct Item {
        CosmeticKind kind;
        std::string id;
        DownloadPriority priority;
    };
    enum class Worker { OwnedOnly, AllLanes };

    void QueueOwned(CosmeticKind kind, const std::string& id);
    engine::Task<> RunBackgroundAfter(double delaySeconds);
    void DropBackground();
    void StartWorkers();
    engine::Task<> Work(Worker worker);
    std::optional<Item> TakeNext(Worker worker);
    engine::Task<> Fetch(Item item);

    std::map<CosmeticKind, CosmeticPrefetchSource> sources_;
    std::set<std::pair<CosmeticKind, std::string>> requested_;
    std::map<DownloadPriority, std::deque<Item>> lanes_;
    std::map<Worker, int> running_;
    engine::Lifetime schedule_{this};
};

}  // namespace assets
