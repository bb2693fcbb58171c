/*
 * Checks in what order and at what time cosmetics are fetched ahead of use. Most tests replace the
 * sources by fakes that note each request as kind, id and priority, so the order of the list is
 * the order of the calls. Background work goes through the catalogues after a delay, while Start
 * asks for the items a player owns. The last test keeps the real sources and watches the scripted
 * server instead.
 */
#include "assets/prefetch/cosmetic_prefetch.h"

#include <gmock/gmock.h>

#include "assets/kinds/sticker_asset_service.h"
#include "test/assets/assets_test.h"

using namespace assets;
using foundation::ServiceLocator;
using testing::ElementsAre;

namespace {

/// Each catalogue has the one item "x", and each fetch takes a second.
struct CosmeticPrefetchTest : test::AssetsTest {
    void UseFakeSources() {
        for (auto kind : engine::EnumAll<CosmeticKind>()) {
            // The request is noted before the throw, so a broken item still shows in the list.
            // This isn't a coroutine: the exception leaves the call itself and not a task.
            auto fetch = [this, kind](const std::string& id, DownloadPriority priority) {
                fetched.push_back(engine::EnumName(kind) + " " + id + " " + engine::EnumName(priority));
                if (id == "broken") throw std::runtime_error("no such item");
                return Wait(fetchSeconds);
            };
            // The catalogue is read when it is asked for, so a test may still change it after this
            // call.
            prefetch.SetSource(kind, {{&prefetch, [this] { return catalog; }}, {&prefetch, fetch}});
        }
    }
    // With zero seconds the task is finished without suspending, as for an item that is already
    // stored.
    static engine::Task<> Wait(double seconds) {
        if (seconds > 0) co_await engine::RealSeconds(seconds);
    }

    CosmeticPrefetch& StartWithPrefetching() {
        Restart(Prefetching::On);
        return ServiceLocator::Find<CosmeticPrefetch>();
    }

    // The restart replaces the services that the base class installed without prefetching, so the
    // reference must be taken after it.
    CosmeticPrefetch& prefetch = StartWithPrefetching();
    std::vector<std::string> catalog{"x"};
    std::vector<std::string> fetched;
    double fetchSeconds = 1;
};

}  // namespace

TEST_F(CosmeticPrefetchTest, OnlyTheNewestScheduleRunsAndInTheOrderOfUrgency) {
    UseFakeSources();
    prefetch.StartBackground(5);
    loop.Run(1);
    prefetch.StartBackground(5);
    // This is 5.5 s after the first call and 4.5 s after the second: the first schedule would have
    // begun at 5, the second is due at 6.
    loop.Run(4.5);
    EXPECT_TRUE(fetched.empty());
    loop.Run(1);
    EXPECT_EQ(fetched.size(), 3u);  // one for each worker
    loop.Run(10);
    EXPECT_THAT(fetched,
                ElementsAre("EmoteIcon x Icon", "EmoteCoupon x Icon", "Hand x Icon", "Emote x Icon", "SoundPack x Icon",
                            "AvatarIcon x Icon", "Sticker x Sticker", "AvatarFullBody x FullBody"));
}

TEST_F(CosmeticPrefetchTest, OfflineOnlyOwnedItemsAreAskedForAndEachOnce) {
    UseFakeSources();
    device.reach = engine::Device::Reach::None;
    prefetch.StartBackground(0);
    prefetch.Start("7", {"broken", "", "cat"});
    prefetch.Start("7", {"cat", "dog"});
    loop.Run(5);
    // The empty id is skipped, the broken one doesn't stop those after it, and the second Start
    // adds just "dog" because 7 and "cat" were asked for before.
    EXPECT_THAT(fetched, ElementsAre("AvatarIcon 7 Owned", "AvatarFullBody 7 Owned", "Sticker broken Owned",
                                     "Sticker cat Owned", "Sticker dog Owned"));
    fetched.clear();
    device.reach = engine::Device::Reach::Mobile;
    loop.Run(1.2);
    EXPECT_FALSE(fetched.empty());  // without the usual delay
}

TEST_F(CosmeticPrefetchTest, ALongCatalogueOfCachedItemsIsSpreadOverFrames) {
    UseFakeSources();
    catalog.assign(100, "x");
    fetchSeconds = 0;
    prefetch.StartBackground(0);
    loop.Frame();
    // No fetch suspends here, so without a limit per frame the workers would go through the whole
    // catalogue in one frame.
    EXPECT_LE(fetched.size(), 2u * CosmeticPrefetch::BackgroundWorkers * CosmeticPrefetch::ItemsPerFrame);
    loop.Run(1);
    // Eight kinds with 100 entries each. Repeated ids in a catalogue aren't merged.
    EXPECT_EQ(fetched.size(), 800u);
}

TEST_F(CosmeticPrefetchTest, ANewCatalogueIsDownloadedExceptWhatTheBuildHas) {
    http.On("GET", "/cat.png", {.body = Png(3)});
    auto& stickers = ServiceLocator::Find<StickerAssetService>();
    // Setting the entries is enough to schedule the downloads; the test doesn't start them itself.
    stickers.SetRemoteEntries(engine::Json::Parse(R"({"stickers": [
        {"id": "ghost", "content": {"url": "http://a.example/ghost.png"}},
        {"id": "cat", "content": {"url": "http://a.example/cat.png"}}]})"));
    loop.Run(4.5);
    EXPECT_TRUE(http.calls.empty());
    EXPECT_TRUE(RunUntil([&] { return bool(stickers.TryGetReady("cat")); }));
    EXPECT_EQ(http.calls.size(), 1u);
}
