#include "inventory/cosmetics/cosmetic_views.h"

#include <gmock/gmock.h>

#include "assets/avatars/avatar_image.h"
#include "assets/emotes/emote_asset_service.h"
#include "assets/images/image_downloader.h"
#include "assets/images/image_url_by_slug_provider.h"
#include "assets/loaders/asset_manager_service.h"
#include "engine/device/store.h"
#include "inventory/cosmetics/animation_vorn_view.h"
#include "inventory/cosmetics/asset_providers.h"
#include "inventory/cosmetics/cosmetic_spine.h"
#include "inventory/cosmetics/image_vorn_view.h"
#include "inventory/cosmetics/sticker_item_presenter.h"
#include "test/assets/assets_test.h"
#include "test/assets/packs.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using namespace inventory;
using foundation::ServiceLocator;

namespace {

struct CosmeticViewsTest : test::AssetsTest {
    CosmeticViewsTest() { SetCatalogues(); }
    /// Another key makes another link of the same file.
    void SetCatalogues(int key = 1) {
        ServiceLocator::Find<assets::StickerAssetService>().SetRemoteEntries(
            Json::Parse(R"({"stickers": [{"id": "cat", "content": {"url": "http://a.example/cat.zip"}}]})"));
        ServiceLocator::Find<assets::AvatarAssetService>().SetRemoteEntries(
            Json::Parse(fmt::format(R"({{"avatars": [{{"id": "queen", "icon": "http://a.example/queen_woman.png",
                             "content": {{"url": "http://a.example/queen.zip?key={}", "animation": "walk",
                                          "material": "GOLD"}}}}]}})",
                                    key)));
    }
    static std::string Pack(test::Files more = {}) {
        test::Files files{{"cat.json", test::kSkeleton}, {"cat.atlas", test::kAtlas}, {"cat.png", Png(8)}};
        files.insert(files.end(), more.begin(), more.end());
        return test::Zip(files);
    }
    static const assets::CosmeticVisual& Shown(engine::Graphic& host) { return CosmeticSlot::For(host).Shown(); }
    void WaitFor(engine::Graphic& host) {
        ASSERT_TRUE(RunUntil([&] { return !CosmeticSlot::For(host).IsLoading(); }, 120));
    }
    static Area WorldBox(SkeletonGraphic& spine, Area box) {
        const Affine toWorld = spine.GetNode().rect.ToWorld();
        const Vec2 corner = toWorld * Vec2{box.x, box.y};
        return {corner.x, corner.y, box.w * toWorld.a, box.h * toWorld.d};
    }
};

}  // namespace

TEST_F(CosmeticViewsTest, ABadPackIsRefusedAndTheDefaultStays) {
    const std::string good = Pack();
    const std::vector<std::pair<std::string, test::FakeHttp::Script>> packs{
        {"is damaged", {.body = good.substr(0, good.size() / 2)}},
        {"takes too much", {.body = Pack({{"filler", std::string(65u << 20, 'x')}})}},
        {"leads outside", {.body = Pack({{"../../outside.png", Png(2)}})}},
        {"leads outside", {.body = Pack({{"a\\..\\..\\outside.png", Png(2)}})}},
        {"Download failed", {.fault = HttpResponse::Fault::TooLarge}}};
    auto& body = Graphic<SkeletonGraphic>();
    int key = 0;  // what takes too much isn't downloaded again from the same link
    for (auto& [reason, response] : packs) {
        Restart();
        SetCatalogues(++key);
        log.clear();
        http.others = response;
        int failures = 0;
        AvatarFullBodyView::SetAvatarFullBody(body, "queen", {.onFailed = {&body, [&] { ++failures; }}});
        WaitFor(body);
        EXPECT_EQ(failures, 1) << reason;
        EXPECT_EQ(Shown(body).Id, "DefaultFemale") << reason;
        EXPECT_THAT(log,
                    testing::Contains(testing::AllOf(
                        testing::StartsWith("[CosmeticFallback] Avatar 'queen' (full body) is using fallback art."),
                        testing::HasSubstr(reason), testing::EndsWith("URL: http://a.example/queen.zip"))));
        std::error_code none;
        for (auto& file : std::filesystem::recursive_directory_iterator(Folders::Persistent().parent_path(), none))
            EXPECT_NE(file.path().filename(), "outside.png");
    }
    EXPECT_EQ(http.Last("GET", "/queen.zip").request.mostBytes, assets::OnlineAssetLoader::MaxFileBytes);

    auto& sticker = Graphic<Image>();
    StickerView::SetSticker(sticker, "cat");
    WaitFor(sticker);
    EXPECT_EQ(sticker.sprite.name, "sticker_default");

    // The server is mended.
    http.others = {.body = good};
    SetCatalogues(++key);
    Reconnect();
    WaitFor(body);
    EXPECT_EQ(Shown(body).Id, "queen");
    EXPECT_EQ(body.Playing(), "walk");
    EXPECT_TRUE(body.material);
}

TEST_F(CosmeticViewsTest, AStickerThatFailedComesWithoutATap) {
    http.On("GET", "/cat.zip", {.status = 503});
    auto& image = Graphic<Image>();
    StickerView::SetSticker(image, "cat");
    WaitFor(image);
    ASSERT_EQ(image.sprite.name, "sticker_default");
    http.On("GET", "/cat.zip", {.body = Pack()});
    EXPECT_TRUE(RunUntil([&] { return Shown(image).Id == "cat"; }, 30));
}

TEST_F(CosmeticViewsTest, WithoutTheNetworkWhatWasDownloadedBeforeShowsAtOnce) {
    const std::string banner = "http://a.example/banner.png";
    http.On("GET", "/cat.zip", {.body = Pack()});
    http.On("GET", "/queen_woman.png", {.body = Png(9)});
    http.On("GET", "/banner.png", {.body = Png(7)});
    Result(StickerView::Load("cat"));
    Result(assets::AvatarImage::LoadOrDefault("queen"));
    Result(assets::RemoteImage::Load(banner));

    device.reach = Device::Reach::None;
    http.calls.clear();
    Restart();
    SetCatalogues();
    ASSERT_TRUE(RunUntil([&] {  // the start of the game; these questions start no load
        auto& avatars = ServiceLocator::Find<assets::AvatarAssetService>();
        return StickerView::TryGetReady("cat") && assets::RemoteImage::TryGetReady(banner) &&
               avatars.TryGetReady(avatars.Key("queen", assets::AvatarPart::Icon));
    }));

    auto& image = Graphic<Image>();
    StickerView::SetSticker(image, "cat");
    EXPECT_EQ(Shown(image).Id, "cat");
    assets::AvatarImage::SetAvatarIcon(image, "queen");
    EXPECT_EQ(SizeOf(image.sprite), 9);
    EXPECT_TRUE(image.SwitchedOn());
    assets::RemoteImage::SetRemoteImage(image, banner);
    EXPECT_EQ(SizeOf(image.sprite), 7);
    EXPECT_EQ(image.render_alpha, 1);
    EXPECT_TRUE(http.calls.empty());
}

TEST_F(CosmeticViewsTest, ACurrencyMayBeAnEmotesCoupon) {
    /// Knows the emote "rose", and lends the stickers as its art.
    struct Emotes final : Object, foundation::Service, assets::EmoteArtSource {
        assets::CosmeticSource& Icons() override { return ServiceLocator::Find<assets::StickerAssetService>(); }
        assets::CosmeticSource& Coupons() override { return Icons(); }
        assets::CosmeticSource& Previews() override { return Icons(); }
        assets::CosmeticSource& Sendable() override { return Icons(); }
        bool IsKnown(const std::string& id) const override { return id == "rose"; }
        std::string EmoteOfCouponImageId(int imageId) const override { return imageId == 7 ? "rose" : ""; }
    };
    ServiceLocator::UnRegisterAll<assets::EmoteAssetService>();
    ServiceLocator::UnRegisterAll<assets::CosmeticService>();
    ServiceLocator::Register(Make<assets::StickerAssetService>());
    auto& image = Graphic<Image>();
    int failures = 0;
    HandPreviewView::SetHandPreview(image, "handItem_Default", {.onFailed = {&image, [&] { ++failures; }}});
    EXPECT_EQ(failures, 1);  // no such service
    EXPECT_FALSE(HandPreviewView::IsHand("handItem_Default"));

    ServiceLocator::Register(Make<Emotes>());
    for (auto [currency, shown] : {std::pair{" rose_EMOTE_COUPON ", "rose"},
                                   {"_emote_coupon", "coin"},
                                   {"rose", "coin"},
                                   {"tulip_emote_coupon", "coin"}}) {
        EmoteArt::SetCurrencyImage(image, currency, Sprite::Named("coin"));
        EXPECT_EQ(image.sprite.name, shown) << currency;
        EXPECT_TRUE(image.SwitchedOn());
    }
    EmoteArt::SetCouponImageById(image, 7, [](int) { return "vip_coupon"; }, nullptr);
    EXPECT_EQ(image.sprite.name, "rose");
    EmoteArt::SetCouponImageById(image, 8, nullptr, nullptr);
    EXPECT_FALSE(image.sprite);
}

TEST_F(CosmeticViewsTest, AnAnimationViewFitsAFrameOrTheWholeAnimation) {
    auto& view = Templates::Build<AnimationVornView>(*canvas);
    const Area frame = view.fitBounds->rect.WorldBounds();
    auto expectFitted = [&](Area box) {
        const Area drawn = WorldBox(*view.spine, box);
        EXPECT_NEAR(std::max(drawn.w / frame.w, drawn.h / frame.h), AnimationVornView::FitFill, 0.001);
        EXPECT_NEAR((drawn.Center() - frame.Center()).Length(), 0, 0.01);
    };
    view.ShowSticker("ghost", AnimationVornView::Frames::FirstOnly);
    Settle();
    EXPECT_EQ(view.spine->Time(), 0);
    expectFitted(view.spine->DrawnBounds());

    view.Play();
    Settle();
    EXPECT_GT(view.spine->Time(), 0);
    expectFitted(view.spine->AnimationBounds("animation"));

    view.spine->GetNode().rect.scale.x *= -1;
    view.Setup({.SkeletonDataAsset = SkeletonData::Named("hand"), .AnimationName = "vote"});
    view.Play();
    EXPECT_EQ(view.spine->Playing(), "vote");
    EXPECT_LT(view.spine->GetNode().rect.scale.x, 0);
}

TEST_F(CosmeticViewsTest, APickerSendsOwnedStickersAndPointsToTheShopForOthers) {
    ServiceLocator::Register(Make<ui::ToastController>());
    std::vector<std::string> sent;
    for (auto [id, isOwned, toast] : {std::tuple{"rose", true, ""},
                                      {"ghost", true, ""},
                                      {"wink", false, "از فروشگاه بگیر"},
                                      {"ghost", false, "از فروشگاه بخر"}}) {
        const auto sticker = OnlineStickerAsset(id, 0, isOwned);
        auto& item = StickerItemPresenter::Create(*canvas, sticker);
        item.Setup(sticker, {&item, [&](std::string tapped) { sent.push_back(tapped); }});
        Settle();
        EXPECT_EQ(item.GetNode().FindBelow<CosmeticSlot>()->GetNode().Find<engine::Graphic>()->color == kWhite,
                  isOwned);
        Pointer::Tap(item.GetNode());
        EXPECT_TRUE(isOwned || Shows(toast)) << id;
        item.GetNode().Destroy();
    }
    EXPECT_THAT(sent, testing::ElementsAre("rose", "ghost"));
}

TEST_F(CosmeticViewsTest, TheInventoryAsksEachProviderInTurn) {
    using Wanted = AssetProvider::Wanted;
    http.On("GET", "/chair.png", {.body = Png(6)});
    assets::ImageUrlBySlugProvider::AddRange(
        {{"chair", "http://a.example/chair.png"}, {"stool", "ftp://a.example/stool.png"}});
    auto provider = CompositedAssetProvider::Over(
        Make<LocalAssetProvider>(std::vector<AssetPair>{{"STOOL", Sprite::Named("gem")}, {"throne", ChairVornAsset()}},
                                 std::vector<DefaultAssetPair>{{4, Sprite::Named("gift")}}));
    auto spriteOf = [&](const char* id) { return std::get<Sprite>(Result(provider->Load(id, Wanted::Sprite))); };

    EXPECT_EQ(spriteOf("coin").name, "coin");
    EXPECT_EQ(SizeOf(spriteOf("chair")), 6);
    EXPECT_EQ(spriteOf("stool").name, "gem");  // past the remote provider's failure
    EXPECT_EQ(std::get<HandPreviewRef>(Result(provider->Load("HANDITEM_new", Wanted::Anything))).HandId,
              "HANDITEM_new");
    EXPECT_EQ(std::get<Sprite>(Result(provider->LoadDefault(4, Wanted::Sprite))).name, "gift");
    EXPECT_THROW(spriteOf("throne"), std::runtime_error);
    EXPECT_THROW(Result(provider->LoadDefault(5, Wanted::Sprite)), std::runtime_error);
}

TEST_F(CosmeticViewsTest, AllKindsAndStatesSideBySide) {
    http.On("GET", "/queen.zip", {.delay = 15});
    http.On("GET", "/cat.zip", {.status = 404});
    Templates::Build("Background", *canvas);
    int placed = 0;
    auto place = [&](Node& node) {
        node.rect.SetSize({190, 300});
        node.rect.position = {(placed % 5 - 2) * 210.0, 760 - placed / 5 * 330.0};
        ++placed;
    };
    auto image = [&]() -> Image& {
        auto& added = Graphic<Image>();
        added.keep_aspect = true;
        place(added.GetNode());
        return added;
    };
    for (auto id : {"1", "2", "3", "4", "5", "8", "12", "18", "20", "23", "", "queen"})
        AvatarFullBodyView::SetAvatarFullBody(image(), id);
    for (auto id : {"handItem_Default", "handItem_Golden", "handItem_Dark"})
        HandPreviewView::SetHandPreview(image(), id);
    for (auto id : {"ghost", "laugh", "cat"})
        StickerView::SetSticker(image(), id);
    auto& waiting = Templates::Build<ImageVornView>(*canvas);
    place(waiting.GetNode());
    waiting.ShowLoading();
    for (auto id : {"ghost", "wink"})
        for (bool isOwned : {true, false}) {
            auto& item = StickerItemPresenter::Create(*canvas, OnlineStickerAsset(id, 0, isOwned));
            place(item.GetNode());
            item.Setup(OnlineStickerAsset(id, 0, isOwned), {});
        }
    ASSERT_TRUE(RunUntil([&] { return TimesLogged("Sticker 'cat' is using fallback art") > 0; }, 60));
    Picture("cosmetic_views");
    for (auto* slot : canvas->FindAll<CosmeticSlot>())
        EXPECT_TRUE(slot->Shown());
    EXPECT_NE(waiting.loadingIcon->rect.rotation, 0);
}
