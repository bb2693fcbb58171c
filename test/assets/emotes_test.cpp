#include <gmock/gmock.h>

#include "assets/emotes/emote_asset_service.h"
#include "engine/kernel/resources.h"
#include "engine/motion/skeleton_graphic.h"
#include "engine/sound/sound.h"
#include "test/assets/assets_test.h"
#include "test/assets/packs.h"

using namespace assets;
using engine::Json;
using testing::ElementsAre;

namespace {

struct EmotesTest : test::AssetsTest {
    EmoteAssetService& Emotes() { return foundation::ServiceLocator::Find<EmoteAssetService>(); }
    void List(const std::string& emotes) { Emotes().SetRemoteEntries(Json::Parse("{\"emotes\": [" + emotes + "]}")); }
    EmoteRemoteEntry Parse(const std::string& fields) {
        return EmotesConfig::Parse(Json::Parse(R"({"emotes": [{"id": " pie ", )" + fields + "}]}")).at(0);
    }
    void ServePie(const std::string& sound) {
        const test::Files files{
            {"cat.json", test::kSkeleton}, {"cat.atlas", test::kAtlas}, {"cat.png", Png(8)}, {"hit.WAV", sound}};
        http.On("GET", "/pie.zip", {.body = test::Zip(files)});
        http.On("GET", "/pie.png", {.body = Png(5)});
    }
    static std::string Pie(const std::string& animations = "{}") {
        return R"({"id": "Pie", "icon": "http://a.example/pie.png",
                   "content": {"url": "http://a.example/pie.zip", "animations": )" +
               animations + "}}";
    }
};

}  // namespace

TEST_F(EmotesTest, AMalformedValueIsLoggedAndTheEmoteStays) {
    log.clear();
    EXPECT_EQ(Parse(R"("motion": {"Move": "3.5", "STAY": 0, "rotate": "yes", "zAxis": 1})").Motion,
              (EmoteMotion{3.5, 4, false, true}));
    EXPECT_EQ(Parse(R"("motion": 3)").Motion, EmoteMotion());
    EXPECT_EQ(Parse(R"("couponImageId": " 12 ")").CouponImageId, 12);
    EXPECT_EQ(Parse(R"("couponImageId": 4.5)").CouponImageId, std::nullopt);
    EXPECT_EQ(Parse(R"("content": {"url": "http://a.example/pie.png"})").Url, "");
    EXPECT_EQ(Parse(R"("content": {"animations": {" HIT ": "smash", "idle": "x", "pre": 3}})").HitAnimation, "smash");
    EXPECT_THAT(log,
                ElementsAre("[EmotesConfig] pie: motion \"stay\" is not a positive number of seconds; 4 used",
                            "[EmotesConfig] pie: motion \"rotate\" is not true or false; False used",
                            "[EmotesConfig] pie: \"motion\" is not an object; default motion used",
                            "[EmotesConfig] pie: \"couponImageId\" is not a whole number; ignored",
                            "[EmotesConfig] pie: an emote must be a Spine zip, not a picture; its content is ignored",
                            "[EmotesConfig] pie: unknown animation \"idle\" ignored",
                            "[EmotesConfig] pie: animation for \"pre\" is not a name; ignored"));
}

TEST_F(EmotesTest, TheLastOfAnIdCountsAndAnEmoteWithoutLinksIsOnlyKnown) {
    List(R"({"id": "a", "icon": "http://a.example/old.png"}, {"id": "bare", "couponImageId": 7, "motion": {"move": 9}},
            {"id": "A", "coupon": "http://a.example/a.png", "couponImageId": 7}, {"icon": "http://a.example/x.png"})");
    EXPECT_THAT(Emotes().CatalogIds(), ElementsAre("A"));
    EXPECT_FALSE(Emotes().Icons().CanRetry("a"));
    EXPECT_TRUE(Emotes().Coupons().CanRetry("a"));
    EXPECT_TRUE(Emotes().IsKnown(" BARE "));
    EXPECT_FALSE(Emotes().IsKnown(""));
    EXPECT_EQ(Emotes().MotionOf("bare").MoveSeconds, 9);
    EXPECT_EQ(Emotes().EmoteOfCouponImageId(7), "bare");
    EXPECT_FALSE(Result(Emotes().Load("bare")));
    EXPECT_TRUE(http.calls.empty());
}

TEST_F(EmotesTest, ADownloadedEmoteComesWithItsSoundAndIsThereAfterARestart) {
    ServePie(engine::Resources::Text("sounds/emote_splat.wav"));
    List(Pie(R"({"hit": "like", "throw": "fly"})"));
    EXPECT_FALSE(Emotes().TryGetReady("pie"));
    const Emote pie = Result(Emotes().Load("pie"));
    ASSERT_TRUE(pie);
    EXPECT_EQ(pie->HitAnimation, "LIKE");
    EXPECT_EQ(pie->ThrowAnimation, "");
    EXPECT_EQ(engine::Sound::Length(pie->HitSound), engine::Sound::Length("emote_splat"));
    EXPECT_EQ(Emotes().TryGetReady("PIE"), pie);
    Emotes().Reapply();
    EXPECT_TRUE(Emotes().TryGetReady("pie"));
    EXPECT_EQ(TimesLogged("Pie: the throw animation \"fly\" is not in the skeleton"), 1);

    EXPECT_FALSE(Emotes().Sendable().TryGetReady("pie"));  // its icon is still missing
    EXPECT_EQ(SizeOf(Result(Emotes().Sendable().Load("pie")).Sprite), 5);

    Restart();
    List(Pie());
    ASSERT_TRUE(RunUntil([&] { return bool(Emotes().Sendable().TryGetReady("pie")); }));
    EXPECT_EQ(Emotes().Previews().TryGetReady("pie").Animation, "walk");
    EXPECT_EQ(http.calls.size(), 2u);
}

TEST_F(EmotesTest, AFailedDownloadCanBeRetriedAndABrokenSoundOnlyLeavesItSilent) {
    http.others = {.status = 404};
    List(Pie());
    EXPECT_FALSE(Result(Emotes().Sendable().Load("pie")));
    ServePie("not a sound");
    EXPECT_FALSE(Result(Emotes().Load("pie")));
    Emotes().AllowRetry("pie");
    const Emote pie = Result(Emotes().Load("pie"));
    ASSERT_TRUE(pie);
    EXPECT_EQ(pie->HitSound, "");
    EXPECT_TRUE(RunUntil([&] { return TimesLogged("could not decode emote_spine_Pie's sound") == 1; }));
}

TEST_F(EmotesTest, AnEmoteOfTheBuildIsNeverDownloaded) {
    List(R"({"id": "Egg", "icon": "http://a.example/e.png", "coupon": "http://a.example/c.png",
             "content": {"url": "http://a.example/e.zip"}, "motion": {"move": 9}})");
    Result(Emotes().Prefetch("egg", DownloadPriority::Icon));
    Result(Emotes().PrefetchIcon("egg", DownloadPriority::Icon));
    Result(Emotes().PrefetchCoupon("egg", DownloadPriority::Icon));
    EXPECT_TRUE(Result(Emotes().Load("Egg"))->IsBundled);
    EXPECT_NE(Emotes().MotionOf("egg").MoveSeconds, 9);
    EXPECT_TRUE(http.calls.empty());
}

TEST_F(EmotesTest, EveryEmoteOfTheBuildHasItsArtAndSound) {
    const BundledEmotes bundled;
    ASSERT_GE(bundled.All().size(), 8u);
    double y = 800;
    for (auto& config : bundled.All()) {
        SCOPED_TRACE(config.Id());
        const Emote emote = Emotes().TryGetReady(config.Id());
        EXPECT_EQ(emote->Skeleton->Problem(), "");
        EXPECT_GT(engine::Sound::Length(emote->HitSound), 0);
        EXPECT_TRUE(Emotes().ReadyIcon(config.Id()));

        auto& coupon = Graphic<engine::Image>();
        coupon.sprite = Emotes().Coupons().TryGetReady(config.Id()).Sprite;
        EXPECT_TRUE(coupon.sprite);
        double x = -430;
        coupon.GetNode().rect.position = {x, y};
        for (double time : {0.0, 0.25, 0.7, 1.3}) {
            auto& figure = Graphic<engine::SkeletonGraphic>();
            figure.SetData(emote->Skeleton);
            EXPECT_TRUE(figure.Play(emote->HitAnimation, false));
            figure.SetTime(time);
            figure.time_scale = 0;
            x += 210;
            figure.GetNode().rect.position = {x, y};
            figure.GetNode().rect.scale = {0.6, 0.6};
        }
        y -= 230;
    }
    Picture("emotes");
}
