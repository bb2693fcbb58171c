#include "net/cache/feature_version_container_service.h"

#include "engine/device/store.h"
#include "test/support/net_test.h"

using namespace net;
using engine::Json;
using engine::Preferences;
using enum FeatureConfigType;

namespace {

struct FeatureVersionCache : test::NetTest {
    FeatureVersionCache() { cache.Initialize({{CommonConfig, 12}}); }
    using Names = std::vector<std::string>;
    engine::Own<FeatureVersionContainerService> owner = engine::Make<FeatureVersionContainerService>();
    FeatureVersionContainerService& cache = *owner;
};

TEST_F(FeatureVersionCache, KeepsOneCopyForTheCurrentVersion) {
    EXPECT_TRUE(cache.IsCachedFeatureConfigDeprecated(CommonConfig));
    cache.CacheFeatureConfig(CommonConfig, Names{"a"});
    Preferences::Reload();
    EXPECT_FALSE(cache.IsCachedFeatureConfigDeprecated(CommonConfig));
    EXPECT_EQ(cache.GetLastCachedFeatureConfigData<Names>(CommonConfig), Names{"a"});
    EXPECT_EQ(Preferences::Text("CommonConfig/versionId=12"), R"(["a"])") << "the keys must outlast this build";
    EXPECT_EQ(Preferences::Text("CachedFeatureConfigVersions"), R"({"CommonConfig":12})");

    cache.Initialize({{CommonConfig, 13}});
    EXPECT_TRUE(cache.IsCachedFeatureConfigDeprecated(CommonConfig));
    EXPECT_EQ(cache.GetLastCachedFeatureConfigData<Names>(CommonConfig), std::nullopt);
    cache.CacheFeatureConfig(CommonConfig, Names{"b"});
    EXPECT_EQ(cache.GetLastCachedFeatureConfigData<Names>(CommonConfig), Names{"b"});
    EXPECT_FALSE(Preferences::Has("CommonConfig/versionId=12")) << "old copies must not pile up";

    cache.ResetCachedVersions();
    EXPECT_TRUE(cache.IsCachedFeatureConfigDeprecated(CommonConfig));
}

TEST_F(FeatureVersionCache, WithoutTheServersVersionNothingIsStored) {
    cache.CacheFeatureConfig(ShopSections, Names{"a"});
    EXPECT_TRUE(cache.IsCachedFeatureConfigDeprecated(ShopSections));
    EXPECT_EQ(cache.GetLastCachedFeatureConfigData<Names>(ShopSections), std::nullopt);
    EXPECT_FALSE(Preferences::Has("CachedFeatureConfigVersions"));
}

TEST_F(FeatureVersionCache, SurvivesSpoiltFiles) {
    Preferences::Set("CachedFeatureConfigVersions", "{broken");
    EXPECT_TRUE(cache.IsCachedFeatureConfigDeprecated(CommonConfig));
    cache.CacheFeatureConfig(CommonConfig, Names{"a"});
    EXPECT_FALSE(cache.IsCachedFeatureConfigDeprecated(CommonConfig));
    Preferences::Set("CommonConfig/versionId=12", "[broken");
    EXPECT_EQ(cache.GetLastCachedFeatureConfigData<Names>(CommonConfig), std::nullopt);
}

TEST_F(FeatureVersionCache, AnEntryOfTheServersListThatCantBeReadIsLeftOut) {
    auto entry = [](const char* slug, int version) {
        return Json{{"feature_slug", slug}, {"feature_name", "x"}, {"version", version}};
    };
    auto ask = [&](Json answer, int status = 200) {
        http.On("GET", "/api/common/feature-version/", answer, status);
        return Await(RequestToGetFeatureVersions());
    };
    EXPECT_EQ(ask(Json::Array(
                  {entry("commonconfig", 3), entry("unknown", 1), entry("ShopSections", 2), entry("CommonConfig", 4)})),
              (FeatureVersions{{CommonConfig, 4}, {ShopSections, 2}}));
    EXPECT_EQ(http.calls.back().Header("Authorization"), "");
    Json incomplete{{"feature_slug", "ShopSections"}, {"feature_name", "x"}};
    EXPECT_EQ(ask(Json::Array({entry("CommonConfig", 4), incomplete})), (FeatureVersions{{CommonConfig, 4}}));
    EXPECT_EQ(TakeErrors().size(), 1U);
    EXPECT_EQ(ask(Json(), 500), std::nullopt);
}

}  // namespace
