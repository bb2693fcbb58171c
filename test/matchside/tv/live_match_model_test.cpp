#include "foundation/util/utility.h"
#include "matchside/tv/older/reduv_od_get_matchs_request.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"
#include "test/support/net_test.h"

namespace matchside {
namespace {

using engine::Json;

struct LiveMatchModel : test::NetTest {
    static ReduvOdMatch Read(const std::string& text) { return engine::FromJson<ReduvOdMatch>(Json::Parse(text)); }
    static std::vector<int> IdsOf(const std::vector<ReduvOdPlayer>& players) {
        std::vector<int> ids;
        for (auto& player : players)
            ids.push_back(player.UserId);
        return ids;
    }
    static constexpr auto kPlayers = R"("players": [{"id": 1, "cup": 5, "xp": 9}, {"id": 2, "cup": 90, "xp": 99},
        {"id": 3, "cup": 7, "xp": 1}, {"id": 4, "cup": 5, "xp": 30}, {"id": 5, "cup": 1, "xp": 20}])";
};

TEST_F(LiveMatchModel, ReadsAgeTagsAndGameMaster) {
    for (auto [range, age] : {std::pair("1", 13), {" 2 ", 18}, {"3", 0}, {"x", 0}})
        EXPECT_EQ(Read(Json{{"age_range", range}}.Text()).MinimumAge, age) << range;
    EXPECT_TRUE(Read(R"({"match_tags": [{"tag_type": {"id": 2}}, {"tag_type": {"id": 1}}]})").IsVip);
    EXPECT_FALSE(Read(R"({"match_tags": [{"tag_type": {"id": 2}}, {}]})").IsVip);
    EXPECT_TRUE(Read(R"({"god": {}})").IsGodMatch());
    EXPECT_FALSE(Read(R"({"god": null})").IsGodMatch());
    const auto match = Read(std::string(R"({"god": {"id": 2},)") + kPlayers + "}");
    EXPECT_EQ(IdsOf(match.WithoutGod()), (std::vector{3, 1, 4, 5}));
}

TEST_F(LiveMatchModel, RoundsMinutesToTheEvenNeighbour) {
    const auto now = foundation::Utility::GetUtcTime(foundation::Utility::GetDateTimeUtc());
    for (auto [secondsAgo, minutes] : {std::pair(-500, 0), {29, 0}, {5370, 90}, {5430, 90}})
        EXPECT_EQ(MinutesSince(now - secondsAgo), minutes) << secondsAgo;
    EXPECT_FALSE(MinutesSince(std::numeric_limits<std::int64_t>::min()));
    EXPECT_EQ(ReduvOdLiveTexts::MinutesAgoLabel(0), "همین حالا");
    EXPECT_EQ(ReduvOdLiveTexts::MinutesAgoLabel(59), "۵۹ دقیقه پیش");
    EXPECT_EQ(ReduvOdLiveTexts::MinutesAgoLabel(179), "۲ ساعت پیش");
}

TEST_F(LiveMatchModel, AnOlderRowRanksByExperienceWithoutTheOwner) {
    const auto item = engine::FromJson<ReduvOdItemDto>(
        Json::Parse(std::string(R"({"group": {"name": "g"}, "owner": {"id": 2},)") + kPlayers + "}"));
    EXPECT_EQ(item.GameType, ReduvOdGameType::Group);
    EXPECT_EQ(IdsOf(item.Players), (std::vector{4, 5, 1}));
    EXPECT_EQ(item.TotalCup, 18);
    EXPECT_EQ(item.Time, 1);
}

TEST_F(LiveMatchModel, TheConfigurationFallsBack) {
    using Config = ReduvOdVipRemoteConfigCache;
    for (auto [json, size, active] : {std::tuple(R"({"list_page_size": 250, "isActive": false})", 100, false),
                                      {R"({"list_page_size": 0})", 20, true},
                                      {R"({"list_page_size": 40})", 40, true},
                                      {R"({"list_page_size": "many", "isActive": false})", 20, false},
                                      {"no json", 20, true}}) {
        Config::SetRawJson(json);
        EXPECT_EQ(Config::GetListPageSize(20), size) << json;
        EXPECT_EQ(Config::IsActive(true), active) << json;
    }
}

}  // namespace
}  // namespace matchside
