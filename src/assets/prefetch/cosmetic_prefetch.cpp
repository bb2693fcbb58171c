/*
 * Fills lanes of cosmetics by download priority and lets a few workers empty them. Start queues
 * the player's own items, while a background pass queues whole catalogues after a delay and
 * replaces whatever the previous pass had left waiting. Some workers take owned items alone, so a
 * long background pass can't hold these up. Workers end when they find nothing, so whatever adds
 * items must call StartWorkers afterwards.
 */
#include "assets/prefetch/cosmetic_prefetch.h"

#include "assets/download/cosmetic_network.h"

namespace assets {
namespace {

/// What a background pass queues, in order.
constexpr std::pair<CosmeticKind, DownloadPriority> kBackgroundPass[] = {
    {CosmeticKind::EmoteIcon, DownloadPriority::Icon},  {CosmeticKind::EmoteCoupon, DownloadPriority::Icon},
    {CosmeticKind::Hand, DownloadPriority::Icon},       {CosmeticKind::Emote, DownloadPriority::Icon},
    {CosmeticKind::SoundPack, DownloadPriority::Icon},  {CosmeticKind::AvatarIcon, DownloadPriority::Icon},
    {CosmeticKind::Sticker, DownloadPriority::Sticker}, {CosmeticKind::AvatarFullBody, DownloadPriority::FullBody},
};

CosmeticNetwork& Network() { return foundation::ServiceLocator::Find<CosmeticNetwork>(); }

}  // namespace

CosmeticPrefetch::CosmeticPrefetch() {
    Network().Returned.Add(this, [this] { StartBackground(0); });
    Watch(Network().Queue().Recovered);
}

void CosmeticPrefetch::Watch(engine::Event<>& catalogChanged) {
    catalogChanged.Add(this, [this] { StartBackground(BackgroundPrefetchDelay); });
}

void CosmeticPrefetch::Start(const std::string& avatarId, const std::vector<std::string>& stickerIds) {
    QueueOwned(CosmeticKind::AvatarIcon, avatarId);
    QueueOwned(CosmeticKind::AvatarFullBody, avatarId);
    for (auto& id : stickerIds)
        QueueOwned(CosmeticKind::Sticker, id);
    StartWorkers();
}

// requested_ is never cleared, so an item that failed isn't queued here again. Empty ids are
// dropped.
void CosmeticPrefetch::QueueOwned(CosmeticKind kind, const std::string& id) {
    if (id.empty() || !requested_.emplace(kind, id).second) return;
    lanes_[DownloadPriority::Owned].push_back({kind, id, DownloadPriority::Owned});
}

void CosmeticPrefetch::StartBackground(double delaySeconds) {
    // Ends a pass that is still waiting for its delay, and then clears what an earlier one queued.
    // Without both steps, items would be queued twice. Fetches that already run go on, as they
    // don't depend on schedule_.
    schedule_.End();
    DropBackground();
    RunBackgroundAfter(delaySeconds).StopWith(schedule_);
}

engine::Task<> CosmeticPrefetch::RunBackgroundAfter(double delaySeconds) {
    // Even a delay of 0 waits for the frame's timers: by then every service has heard that the network is back.
    co_await engine::RealSeconds(delaySeconds);
    for (auto [kind, priority] : kBackgroundPass) {
        if (!sources_[kind].catalogIds.Alive()) continue;
        for (auto& id : sources_[kind].catalogIds())
            lanes_[priority].push_back({kind, id, priority});
    }
    StartWorkers();
}

void CosmeticPrefetch::DropBackground() {
    std::erase_if(lanes_, [](auto& lane) { return lane.first != DownloadPriority::Owned; });
}

/// A worker that finds nothing to do ends at once.
void CosmeticPrefetch::StartWorkers() {
    // The loop starts at the number of workers that still run, so repeated calls top them up to
    // the limit: with 1 of 2 running, one more starts.
    for (int i = running_[Worker::OwnedOnly]; i < OwnedWorkers; ++i)
        Work(Worker::OwnedOnly).Forget();
    for (int i = running_[Worker::AllLanes]; i < BackgroundWorkers; ++i)
        Work(Worker::AllLanes).Forget();
}

engine::Task<> CosmeticPrefetch::Work(Worker worker) {
    ++running_[worker];
    int doneAtOnce = 0;
    while (auto item = TakeNext(worker)) {
        auto fetch = Fetch(*item);
        // An item that is done at once, being cached for example, costs no wait, so a long run of
        // them would hold up the frame. After 20 in a row the worker lets a frame pass, and a real
        // wait resets the count.
        if (!fetch.Done()) {
            doneAtOnce = 0;
            co_await fetch;
        } else if (++doneAtOnce == ItemsPerFrame) {
            doneAtOnce = 0;
            co_await engine::NextFrame();
        }
    }
    // Reached even after failed items because Fetch lets no exception out. Otherwise the count
    // would stay too high and StartWorkers would start too few.
    --running_[worker];
}

std::optional<CosmeticPrefetch::Item> CosmeticPrefetch::TakeNext(Worker worker) {
    // Offline, the background items are thrown away, since the return of the network starts a new
    // pass. Owned items stay in their lane for the other workers.
    if (worker == Worker::AllLanes && Network().IsOffline()) {
        DropBackground();
        return std::nullopt;
    }
    // The map visits the lanes in the order of the DownloadPriority values, and within a lane the
    // oldest item goes first.
    for (auto& [priority, lane] : lanes_) {
        if (lane.empty() || (worker == Worker::OwnedOnly && priority != DownloadPriority::Owned)) continue;
        Item item = std::move(lane.front());
        lane.pop_front();
        return item;
    }
    return std::nullopt;
}

engine::Task<> CosmeticPrefetch::Fetch(Item item) {
    try {
        co_await sources_[item.kind].prefetch(item.id, item.priority);
    } catch (...) {
        // Nobody waits for the item; the next pass or its first use tries again.
    }
}

}  // namespace assets
