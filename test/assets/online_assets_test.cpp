#include <fstream>

#include "assets/download/cosmetic_network.h"
#include "assets/download/online_asset_loader.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/kinds/sticker_asset_service.h"
#include "engine/device/store.h"
#include "foundation/util/log.h"
#include "test/assets/assets_test.h"
#include "test/assets/packs.h"
#include "test/support/slow_decoding.h"

using namespace assets;
using test::Files;
using test::kAtlas;
using test::kSkeleton;
using test::Zip;
namespace fs = std::filesystem;

namespace {

struct OnlineAssetsTest : test::AssetsTest {
    OnlineAssetsTest() { NewLoader(); }
    void NewLoader(std::size_t mostUnusedBytes = OnlineAssetLoader::MostUnusedBytes) {
        loader =
            engine::Make<OnlineAssetLoader>("TestCache", foundation::ServiceLocator::Find<CosmeticNetwork>().Queue(),
                                            OnlineAssetAssembler(), mostUnusedBytes);
    }
    OnlineAssetLoader::Asset Get(const std::string& id) { return Result(loader->GetAssetAsync(id)); }
    fs::path Cache() const { return engine::Folders::Persistent() / "TestCache"; }
    std::set<std::string> Kept() const {
        std::set<std::string> names;
        std::error_code none;
        for (auto& file : fs::recursive_directory_iterator(engine::Folders::Persistent(), none))
            if (file.is_regular_file()) names.insert(fs::relative(file.path(), engine::Folders::Persistent()));
        return names;
    }
    engine::Own<OnlineAssetLoader> loader;
};

}  // namespace

TEST_F(OnlineAssetsTest, AFileStaysUntilItsVersionOrTheCatalogueChanges) {
    http.On("GET", "/a.png", {.body = Png(3)});
    http.On("GET", "/b.png", {.body = Png(5)});
    const OnlineAssetEntry a{.Url = "http://a.example/a.png", .Version = "1"}, b{.Url = "http://a.example/b.png"};
    loader->SetEntries({{"a", a}, {"b", b}});
    EXPECT_EQ(SizeOf(Get("a")->Sprite), 3);
    auto prefetch = loader->Prefetch("b", DownloadPriority::Icon);
    Result(loader->GetAssetAsync("b"));
    ASSERT_TRUE(RunUntil([&] { return prefetch.Done(); }));
    EXPECT_EQ(http.calls.size(), 2u);  // one for each

    NewLoader();
    loader->SetEntries({{"a", {.Url = a.Url, .Version = "2"}}});
    http.On("GET", "/a.png", {.body = Png(4)});
    EXPECT_EQ(SizeOf(Get("a")->Sprite), 4);
    ASSERT_TRUE(RunUntil([&] { return !fs::exists(Cache() / "b.bin"); }));
    EXPECT_EQ(Kept(), (std::set<std::string>{"TestCache/a.bin", "TestCache/a.src"}));
    EXPECT_EQ(Get("b")->FailureReason, "");  // not in the catalogue: nothing to say

    // A file that broke on the device is downloaded anew, whatever it claims to be since
    for (std::string broken : {"broken", "GIF89a\xFF\xFF\xFF\xFF..."}) {
        std::ofstream(Cache() / "a.bin") << broken;
        NewLoader();
        loader->SetEntries({{"a", {.Url = a.Url, .Version = "2"}}});
        EXPECT_EQ(SizeOf(Get("a")->Sprite), 4) << broken;
    }

    // So is one whose decoding ended the program
    std::ofstream(Cache() / "a.decoding") << "";
    NewLoader();
    loader->AddEntry("a", {.Url = a.Url, .Version = "2"});
    http.On("GET", "/a.png", {.body = Png(6)});
    EXPECT_EQ(SizeOf(Get("a")->Sprite), 6);
    EXPECT_EQ(Kept(), (std::set<std::string>{"TestCache/a.bin", "TestCache/a.src"}));
}

TEST_F(OnlineAssetsTest, AFigureWithoutItsPictureIsNeitherStoredNorAnEnd) {
    const std::string twoPages = std::string(kAtlas) + "\nhat.png\nsize: 8,8\nhat\n  xy: 0, 0\n  size: 8, 8\n";
    const Files files{{"cat.json", "{}"}, {"cat.atlas", twoPages}};
    http.On("GET", "/cat.zip", {.body = Zip(files)});
    loader->AddEntry("cat", {.Url = "http://a.example/cat.zip"});
    EXPECT_NE(Get("cat")->FailureReason, "");
    EXPECT_EQ(Kept(), std::set<std::string>{});
}

TEST_F(OnlineAssetsTest, NamesOfTheServerNeverLeaveTheFolder) {
    http.others = {.body = Png(3)};
    OnlineAssetEntries entries;
    for (std::string id :
         std::vector<std::string>{"../../outside", "/etc/hosts", "..", "a/b", "a\\b", std::string("nul\0l", 5), "گل"})
        entries[id] = {.Url = "http://a.example/x.png?" + std::to_string(entries.size())};
    entries[std::string(5000, 'x')] = {.Url = "http://a.example/long.png"};
    loader->SetEntries(entries);
    for (auto& [id, entry] : entries)
        EXPECT_EQ(SizeOf(Get(id)->Sprite), 3) << id;
    for (auto& file : Kept())
        EXPECT_TRUE(file.starts_with("TestCache/") && file.find('/', 10) == file.npos) << file;
}

TEST_F(OnlineAssetsTest, WithAFullDiskPicturesStillShow) {
    http.On("GET", "/a.png", {.body = Png(3)});
    loader->AddEntry("a", {.Url = "http://a.example/a.png"});
    fs::create_directories(Cache());
    fs::create_symlink("/dev/full", Cache() / "a.bin.part");
    EXPECT_EQ(SizeOf(Get("a")->Sprite), 3);
    ASSERT_TRUE(RunUntil([&] { return !log.empty(); }));
    EXPECT_NE(log.back().find("could not cache a"), std::string::npos) << log.back();
    EXPECT_EQ(Kept(), std::set<std::string>{});
}

TEST_F(OnlineAssetsTest, PacksHoldFiguresOrPictures) {
    const std::string png = Png(8), skeleton = kSkeleton, atlas = kAtlas;
    const Files figure{{"cat.json", skeleton}, {"cat.atlas", atlas}, {"cat.png", png}};
    auto with = [&](std::string manifest, Files files) {
        files.emplace_back("manifest.json", std::move(manifest));
        return files;
    };
    const std::string parts =
        R"("spine": {"skeleton": "cat.json", "atlas": "cat.atlas", "textures": ["cat.png"], "startingAnimation": "walk"}})";
    struct Case {
        const char* name;
        Files files;
        OnlineContentKind hint;
        const char* result;
    };
    for (
        auto& [name, files, hint, result] : std::vector<Case>{
            {"figure",
             {{"a/x.json", skeleton}, {"a/x.atlas", atlas}, {"a/cat.png", png}, {"a/._b.png", ""}, {"hit.ogg", "-"}},
             {},
             "figure hit.ogg"},
            {"figure with a manifest", with(R"({"render": "spine", )" + parts, figure), {}, "figure walk"},
            {"both",
             with(R"({"render": "composite", "sprite": "cat.png", )" + parts, figure),
             {},
             "picture figure walk"},
            {"keys in another case",
             with(
                 R"({"Render": "spine", "SPINE": {"Skeleton": "cat.json", "Atlas": "cat.atlas", "Textures": ["cat.png"]}, "Sound": "x/b.ogg"})",
                 {figure[0], figure[1], figure[2], {"a.ogg", "-"}, {"b.ogg", "-"}}),
             {},
             "figure b.ogg"},
            {"a broken picture that the atlas doesn't name",
             {figure[0], figure[1], figure[2], {"a.png", "broken"}},
             {},
             "figure"},
            {"a bad manifest", with("{", figure), {}, "figure"},
            {"a manifest without its files", with(R"({"render": "sprite", "sprite": "a.png"})", figure), {}, "nothing"},
            {"a picture", {{"b.png", png}}, OnlineContentKind::Spine, "picture"},
            {"a figure wanted as a picture", figure, OnlineContentKind::Picture, "picture"},
            {"two pictures", {{"a.png", png}, {"b.png", png}}, {}, "nothing"},
            {"nothing", {}, {}, "nothing"}}) {
        const BaseAsset asset = OnlineAssetAssembler().Assemble("cat", Zip(files), hint);
        std::string found;
        for (auto& part :
             {std::string(asset.Sprite ? "picture" : ""), std::string(asset.SkeletonDataAsset ? "figure" : ""),
              asset.ManifestAnimation, asset.SoundFileName})
            if (!part.empty()) found += (found.empty() ? "" : " ") + part;
        EXPECT_EQ(found.empty() ? "nothing" : found, result) << name << ": " << asset.FailureReason;
        EXPECT_EQ(bool(asset), asset.FailureReason.empty()) << name;
    }
    std::string bomb = Zip({{"a.png", std::string(70u << 20, 'x')}});
    EXPECT_LT(bomb.size(), 1u << 20);
    EXPECT_NE(OnlineAssetAssembler().Assemble("bomb", bomb, {}).FailureReason.find("too large"), std::string::npos);
}

TEST_F(OnlineAssetsTest, OnlyThePicturesOfTheAtlasAreDecodedEachOnce) {
    std::string names;
    for (int i = 0; i < 100; ++i)
        names += R"("cat.png", "hat.png", )";
    const std::string manifest =
        R"({"render": "spine", "spine": {"skeleton": "cat.json", "atlas": "cat.atlas", "textures": [)" + names +
        R"("cat.png"]}})";
    const std::string pack = Zip({{"cat.json", kSkeleton},
                                  {"cat.atlas", kAtlas},
                                  {"cat.png", Png(8)},
                                  {"hat.png", Png(8)},
                                  {"manifest.json", manifest}});
    const auto nextId = [] { return engine::Texture::FromPixels(1, 1, {0})->Id(); };
    const std::uint64_t before = nextId();
    EXPECT_TRUE(OnlineAssetAssembler().Assemble("cat", pack, {}).SkeletonDataAsset);
    EXPECT_EQ(nextId() - before, 2u) << "one picture, and the one that counts";
}

TEST_F(OnlineAssetsTest, WhatTakesTooMuchIsNotDownloadedAgainForADay) {
    std::string huge = Png(3);
    huge.replace(16, 8, std::string("\0\0\x7F\0\0\0\x7F\0", 8));  // 32512 pixels wide and high
    http.On("GET", "/huge.png", {.body = huge});
    http.On("GET", "/long.png", {.fault = engine::HttpResponse::Fault::TooLarge});
    http.On("GET", "/wide.png", {.body = std::string("GIF89a\x01\x08\x01\x08\0\0\0;", 14)});  // 2049 x 2049
    const auto now = fs::file_time_type::clock::now();
    const auto startAgain = [&] {
        for (std::string id : {"huge", "long", "wide"}) {  // what this run has marked is an earlier run's
            const fs::path mark = Cache() / (id + ".refused");
            if (fs::exists(mark) && std::chrono::abs(fs::last_write_time(mark) - now) < std::chrono::minutes(30))
                fs::last_write_time(mark, now - std::chrono::hours(1));
        }
        NewLoader();
        for (std::string id : {"huge", "long", "wide"}) {
            loader->AddEntry(id, {.Url = "http://a.example/" + id + ".png"});
            EXPECT_FALSE(*Get(id));
            auto prefetch = loader->Prefetch(id, DownloadPriority::Icon);
            ASSERT_TRUE(RunUntil([&] { return prefetch.Done(); }, 60));
        }
    };
    startAgain();
    EXPECT_EQ(http.calls.size(), 6u) << "two for each";
    startAgain();
    EXPECT_EQ(http.calls.size(), 9u) << "both may have been one damaged copy";
    const double before = loop.real.now;
    startAgain();
    EXPECT_EQ(http.calls.size(), 9u);
    EXPECT_LT(loop.real.now - before, OnlineAssetLoader::DefaultRetryDelays[0]) << "nothing is tried again";

    for (int hours : {25, 1, -25}) {  // also when the clock was wrong that day
        fs::last_write_time(Cache() / "huge.refused", now - std::chrono::hours(hours));
        startAgain();
    }
    EXPECT_EQ(http.calls.size(), 14u);

    http.On("GET", "/huge.png", {.body = Png(3)});
    loader->AddEntry("huge", {.Url = "http://a.example/huge.png", .Version = "2"});
    EXPECT_EQ(SizeOf(Get("huge")->Sprite), 3);
}

TEST_F(OnlineAssetsTest, APictureThatOnlySeemsTooLargeIsDownloadedAgain) {
    std::string damaged = Png(3);
    damaged[17] ^= 0x01;  // one bit of its width: 65539 pixels
    http.Once("GET", "/a.png", {.body = damaged});
    http.On("GET", "/a.png", {.body = Png(3)});
    loader->AddEntry("a", {.Url = "http://a.example/a.png"});
    EXPECT_EQ(SizeOf(Get("a")->Sprite), 3);
}

TEST_F(OnlineAssetsTest, APackThatTakesLongForNothingIsRefused) {
    Files files;
    for (int i = 0; i < 100; ++i)
        files.emplace_back(std::to_string(i), "");
    const test::SlowDecoding slow;
    EXPECT_THAT(OnlineAssetAssembler().Assemble("a", Zip(files), {}).FailureReason, testing::HasSubstr("too long"));
}

TEST_F(OnlineAssetsTest, AStickerIsMovedToTheMiddle) {
    std::vector<std::uint32_t> pixels(100);
    pixels[0] = 0xFFFFFFFF;
    const BaseAsset sticker = OnlineAssetAssembler{.allAreStickers = true}.Assemble(
        "s", engine::Texture::FromPixels(10, 10, pixels)->Png(), {});
    EXPECT_EQ(sticker.Sprite.texture->Pixels()[4 * 10 + 4], 0xFFFFFFFF);
    EXPECT_EQ(sticker.Sprite.texture->Pixels()[0], 0u);
}

TEST_F(OnlineAssetsTest, StickersAndHandsOfTheCatalogueJoinThoseOfTheBuild) {
    const std::string pack = Zip({{"cat.json", kSkeleton}, {"cat.atlas", kAtlas}, {"cat.png", Png(8)}});
    http.On("GET", "/cat.zip", {.body = pack});
    auto& stickers = foundation::ServiceLocator::Find<StickerAssetService>();
    stickers.SetRemoteEntries(engine::Json::Parse(R"({"stickers": [
        {"id": "cat", "content": {"type": "gif", "url": "http://a.example/cat.ZIP?x"}},
        {"id": "ghost", "content": {"url": "http://a.example/ghost.png"}},
        {"id": "cat", "content": {"url": "http://a.example/cat.zip"}}, {"id": "no link"}]})"));
    int changes = 0;
    stickers.CatalogChanged.Add(&stickers, [&] { ++changes; });
    stickers.Reapply();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(stickers.CatalogIds(), (std::vector<std::string>{"ghost", "cat"}));
    EXPECT_EQ(stickers.AllIds().back(), "cat");
    EXPECT_EQ(std::ranges::count(stickers.AllIds(), "ghost"), 1);
    EXPECT_EQ(stickers.KindOf("cat"), StickerKind::Spine);
    EXPECT_EQ(stickers.KindOf("laugh"), StickerKind::Picture);
    EXPECT_EQ(stickers.KindOf("dog"), StickerKind::Unknown);
    EXPECT_FALSE(stickers.TryGetReady("cat"));
    EXPECT_EQ(Result(stickers.Load("cat")).Animation, "animation");
    EXPECT_TRUE(stickers.TryGetReady("cat").IsSpine());

    log.clear();
    for (int i = 0; i < 2; ++i)
        EXPECT_FALSE(Result(stickers.Load("dog")));
    EXPECT_EQ(
        log,
        std::vector<std::string>{
            "[CosmeticFallback] Sticker 'dog' is using fallback art. No bundled art or catalog URL for this item."});

    auto& hands = foundation::ServiceLocator::Find<HandAssetService>();
    hands.SetRemoteEntries(engine::Json::Parse(
        R"({"hands": [{"id": "paw", "content": {"url": "http://a.example/cat.zip", "animations": {"VOTE": "walk", "like": 5}}},
        {"id": "flat", "content": {"url": "http://a.example/flat.png"}}]})"));
    EXPECT_EQ(hands.CatalogIds(), std::vector<std::string>{"paw"});
    EXPECT_EQ(hands.GetReadyOrDefault("paw").Id, HandAssetService::DefaultId);  // and begins to load
    ASSERT_TRUE(RunUntil([&] { return hands.GetReadyOrDefault("paw").Id == "paw"; }));
    const auto paw = hands.GetReadyOrDefault("paw");
    std::string names;
    for (auto gesture : {HandGesture::Like, HandGesture::Dislike, HandGesture::Vote, HandGesture::Challenge})
        names += hands.GetAnimationName(paw, gesture) + " ";
    EXPECT_EQ(names, "LIKE walk walk Challange ");
}

TEST_F(OnlineAssetsTest, OfRepeatedIdsTheLastCountsUnlessItIsSkipped) {
    auto& stickers = foundation::ServiceLocator::Find<StickerAssetService>();
    stickers.SetRemoteEntries(engine::Json::Parse(
        R"({"stickers": [{"id": "cat", "content": {"url": "http://a.example/cat.png"}}, {"id": "cat"}]})"));
    EXPECT_FALSE(stickers.IsOnline("cat"));

    http.On("GET", "/paw.zip", {.body = Zip({{"cat.json", kSkeleton}, {"cat.atlas", kAtlas}, {"cat.png", Png(8)}})});
    auto& hands = foundation::ServiceLocator::Find<HandAssetService>();
    hands.SetRemoteEntries(engine::Json::Parse(R"({"hands": [
        {"id": "paw", "content": {"url": "http://a.example/paw.zip",
                                  "animations": {" dislike ": "animation", "2": "LIKE", "Like": "Walk", "wave": "walk"}}},
        {"id": "paw", "content": {"url": "http://a.example/paw.png"}}]})"));
    const auto paw = Result(hands.Load("paw"));
    ASSERT_TRUE(paw.IsSpine());
    EXPECT_EQ(hands.GetAnimationName(paw, HandGesture::Dislike), "animation");
    EXPECT_EQ(hands.GetAnimationName(paw, HandGesture::Vote), "LIKE");
    EXPECT_EQ(hands.GetAnimationName(paw, HandGesture::Like), "LIKE");  // by its alias: there is no "Walk"
    EXPECT_EQ(TimesLogged("the catalog names animation \"Walk\" for Like"), 1);
    EXPECT_EQ(TimesLogged("[HandsConfig] paw: unknown gesture \"wave\" ignored"), 1);
}

TEST_F(OnlineAssetsTest, OverItsCapAStoreDropsTheLeastRecentlyUsedFiles) {
    const FilePersistentAssetStore store("Capped", 100);
    store.Write("a", "1", std::string(40, 'a'));
    store.Write("b", "", std::string(40, 'b'));
    fs::last_write_time(engine::Folders::Persistent() / "Capped/b.bin",
                        fs::file_time_type::clock::now() - std::chrono::hours(1));
    fs::last_write_time(engine::Folders::Persistent() / "Capped/a.src",
                        fs::file_time_type::clock::now() - std::chrono::hours(2));
    EXPECT_FALSE(store.TryRead("b", "1"));
    EXPECT_TRUE(store.TryRead("a", ""));  // any copy; now it is the newer one
    store.Write("c", "1", std::string(50, 'c'));
    EXPECT_EQ(Kept(), (std::set<std::string>{"Capped/a.bin", "Capped/a.src", "Capped/c.bin", "Capped/c.src"}));
    store.Write("d", "1", std::string(150, 'd'));
    EXPECT_EQ(store.TotalBytes(), 150u);
}

TEST_F(OnlineAssetsTest, APrefetchStoresOnlyWhatCanBeShown) {
    http.On("GET", "/a.mp4", {.body = std::string("\0\0\0\x18", 4) + "ftypisom"});
    http.On("GET", "/b.png", {.body = "<html>"});
    http.On("GET", "/c.png", {.body = Png(3)});
    loader->SetEntries({{"a", {.Url = "http://a.example/a.mp4"}},
                        {"b", {.Url = "http://a.example/b.png"}},
                        {"c", {.Url = "http://a.example/c.png"}}});
    for (auto id : {"a", "b", "c"}) {
        auto prefetch = loader->Prefetch(id, DownloadPriority::Icon);
        ASSERT_TRUE(RunUntil([&] { return prefetch.Done(); }, 60));
    }
    EXPECT_EQ(http.Count("GET", "/a.mp4"), 3u);
    EXPECT_EQ(http.Count("GET", "/b.png"), 3u);
    EXPECT_EQ(Kept(), (std::set<std::string>{"TestCache/c.bin", "TestCache/c.src"}));
    EXPECT_TRUE(loader->TryGetLoaded("c"));  // its first use shows no placeholder
}

TEST_F(OnlineAssetsTest, ArtThatNothingShowsIsForgottenAndDecodedAgain) {
    NewLoader(3 * 3 * 4);  // room for one of these pictures
    OnlineAssetEntries entries;
    for (std::string id : {"shown", "old", "new", "last"}) {
        http.On("GET", "/" + id + ".png", {.body = Png(3)});
        entries[id] = {.Url = "http://a.example/" + id + ".png"};
    }
    loader->SetEntries(entries);
    const engine::Sprite shown = Get("shown")->Sprite;
    for (auto id : {"old", "new", "last"})
        Get(id);
    EXPECT_EQ(loader->TryGetLoaded("shown")->Sprite, shown);
    EXPECT_FALSE(loader->TryGetLoaded("old"));
    EXPECT_EQ(SizeOf(Get("old")->Sprite), 3);
    EXPECT_EQ(http.Count("GET", "/old.png"), 1u);
}

TEST_F(OnlineAssetsTest, ThePreloadKeepsWhatWasUsedLast) {
    const std::vector<std::string> newestFirst{"a", "b", "c"};
    const auto addEntries = [&] {
        for (auto& id : newestFirst)
            loader->AddEntry(id, {.Url = "http://a.example/" + id + ".png"});
    };
    addEntries();
    auto lastUsed = fs::file_time_type::clock::now();
    for (auto& id : newestFirst) {
        http.On("GET", "/" + id + ".png", {.body = Png(3)});
        Get(id);
        fs::last_write_time(Cache() / (id + ".src"), lastUsed -= std::chrono::hours(1));
    }
    NewLoader(3 * 3 * 4);  // room for one of them
    addEntries();
    auto preload = loader->Preload();
    ASSERT_TRUE(RunUntil([&] { return preload.Done(); }));
    loop.Frame();
    http.On("GET", "/new.png", {.body = Png(3)});
    loader->AddEntry("new", {.Url = "http://a.example/new.png"});
    Get("new");
    EXPECT_TRUE(loader->TryGetLoaded("a"));
    EXPECT_FALSE(loader->TryGetLoaded("b") || loader->TryGetLoaded("c"));
}
