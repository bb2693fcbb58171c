#include "engine/kernel/clock.h"
#include "foundation/application/account_lifetime.h"
#include "supporter/banner/supporter_asset_provider.h"
#include "supporter/model/banner_texts.h"
#include "supporter/model/support_banner_draft_handler.h"
#include "supporter/older/older_supporter_screens.h"
#include "supporter/server/mocked_requesters.h"
#include "supporter/server/support_banner_adapter.h"
#include "test/support/account_test.h"

using namespace engine;
using namespace supporter;
using namespace std::chrono_literals;

namespace {

class BannerModel : public test::AccountTest {
protected:
    BannerModel() { SignIn(7); }
    static BannerPtr BannerOf(const char* json) {
        return SupportBannerAdapter::ConvertToSupportBannerModel(FromJson<SupportBannerDto>(Json::Parse(json)));
    }
    static foundation::DateTime Before(foundation::TimeSpan span) {
        return foundation::DateTime(foundation::TimeSpan(UnixMillis())) - span;
    }
    static constexpr const char* kFull = R"({"id": 9, "message": "hi", "support_type": "gold", "reason": "reward",
        "approval_date": "2026-03-21T08:30:00+03:30", "telegram_link": "https://a.example/b", "rubika_link": " ",
        "player": {"id": 4, "profile_name": "Sara", "avatar": {"current": "3"}, "clan": {"tag": "wolf", "role": "owner"}},
        "reactions": {"a": 3, "b": 0, "c": 5}, "my_reaction": "a", "mention_type": "love",
        "mentioned_user": {"id": 5, "zolvane_id": "ZUV-5", "profile_name": "Nima", "avatar": {"current": "2"}},
        "reply_to": {"id": 8, "message": "first"}})";
};

TEST_F(BannerModel, HasAnAttributeOnlyForWhatWasSent) {
    const auto full = BannerOf(kFull);
    EXPECT_EQ(full->attributes.size(), std::variant_size_v<SupportBannerAttribute>);
    EXPECT_EQ(ToJson(full->ValueOf<SupportReactionsAttribute>().ReactionsData).Text(),
              R"([{"ReactionSlug":"c","Amount":5},{"ReactionSlug":"a","Amount":3}])");
    EXPECT_EQ(full->ValueOf<SupporterSocialMediaAttribute>().SocialsData.size(), 1u);
    EXPECT_EQ(full->ValueOf<RepliedSupportAttribute>().RepliedSupport->attributes.size(), 2u);

    EXPECT_EQ(BannerOf(R"({"id": 1, "message": "hi\n\n\n\n\nall"})")->ValueOf<SupportMottoAttribute>().Motto, "hi all");

    const auto bare = BannerOf(R"({"id": 1, "message": " ", "mention_type": "love", "approval_date": "soon",
                                   "player": {"id": 4, "avatar": {"current": "x"}}})");
    EXPECT_EQ(bare->attributes.size(), 3u);  // id, reactions, report
}

TEST_F(BannerModel, DraftsKeepEveryAttributeAndOneOfEachSupport) {
    using namespace SupportBannerDraftHandler;
    CacheSupportBannerData(BannerOf(R"({"id": 9, "message": "old"})"));
    CacheSupportBannerData(BannerOf(R"({"id": 2})"));
    CacheSupportBannerData(BannerOf(kFull));
    ASSERT_EQ(LoadCachedSupportBannerModels().size(), 2u);
    EXPECT_EQ(ToJson(LoadCachedSupportBannerModels().back()), ToJson(BannerOf(kFull)));
    EXPECT_EQ(ToJson(RetrieveSupportBannerFromCache(2))["attributes"][0].Text(),
              R"({"$type":"Features.AdvanceSupporter.Runtime.InterfaceAdapter.Model.Attributes.SupportIdAttribute, )"
              R"(AdvanceSupporter.Runtime.InterfaceAdapter","Id":2})");
    RemoveSupportBannerFromCache(2);
    EXPECT_FALSE(RetrieveSupportBannerFromCache(2));
    foundation::EndAccount();
    EXPECT_TRUE(RetrieveSupportBannerFromCache(9)) << "it waits until its player signs in again";

    for (const char* stored :
         {"", "{", "[null]", "[1]", R"([{"attributes": [{"$type": "System.Process, System"}]}])"}) {
        foundation::SetData<foundation::DraftedSupportBannersData>(std::string(stored));
        EXPECT_TRUE(LoadCachedSupportBannerModels().empty()) << stored;
    }
}

TEST_F(BannerModel, WritesTimesCountsAndLinks) {
    const std::pair<foundation::TimeSpan, const char*> times[] = {
        {-1h, "لحظاتی پیش"},        {340s, "5 دقیقه پیش"},
        {2h, "2 ساعت پیش"},         {135min, "2 ساعت و 15 دقیقه پیش"},
        {72h + 20min, "3 روز پیش"}, {1097h, "1 ماه و 15 روز پیش"},
        {1440h, "2 ماه پیش"}};
    for (auto& [span, text] : times)
        EXPECT_EQ(RelativeTimeHelper::ToRelativeTime(Before(span)), text);
    const std::pair<int, const char*> counts[] = {{999, "999"},       {1000, "1k"},      {1550, "1.5k"},
                                                  {999999, "999.9k"}, {2340000, "2.3M"}, {999999999, "1000M"}};
    for (auto& [amount, text] : counts)
        EXPECT_EQ(FormatAmount(amount), text);
    EXPECT_EQ(RelativeTimeHelper::TrimWithEllipsis("سلام دنیا", 4), "سلام...");
    EXPECT_EQ(BuildSocialLink(SocialMediaType::Telegram, " @@sara "), "https://t.me/sara");
    EXPECT_EQ(BuildSocialLink(SocialMediaType::Telegram, "a b/../c?d"), "https://t.me/a%20b%2F..%2Fc%3Fd");
    EXPECT_EQ(SupporterSingleRowController::ParseTime(foundation::FormatDateTime(Before(48h + 5min))),
              "2 روز و 5 دقیقه پیش. ");
}

TEST_F(BannerModel, RequestsSayOnlyWhatIsGiven) {
    http.On("GET", "/api/advance_supporter/", Json::Parse(R"({"next": null, "results": [null, {"id": 1}]})"));
    const auto page = Await(SupportBannersPageDataGetterRequester::Request(SupportBannerSection::MatchMaking, 2));
    EXPECT_EQ(http.calls.back().query, "page=2&&tier_gte=2");
    EXPECT_EQ(page.Results->size(), 1u);
    EXPECT_FALSE(page.HasNext);

    http.On("POST", "/api/advance_supporter/unused/3/submit_supporter/", Json::Object());
    EXPECT_TRUE(
        Await(SubmitSupporterRequester::Request({.SupportId = "3", .TelegramLink = " ", .MentionedUser = "ZUV-1"})));
    EXPECT_EQ(http.calls.back().Body().Text(), R"({"message":"","visible":true})");
}

TEST_F(BannerModel, TheBaseDataTakesTheFirstOfASlugAndOnlyWhatWasSent) {
    const auto types = FromJson<std::vector<SupportTypeDto>>(
        Json::Parse(R"([{"slug": "plain"}, {"slug": "gold", "tier": 3}, {"slug": "gold", "tier": 1}])"));
    const auto configuration =
        FromJson<SupportConfigRootDto>(Json::Parse(R"({"supporter_max_duration": 90.5, "config": {
        "Infos": [{"description": "d"}, {"support_type": "gold", "image_url": "u"}, {}],
        "delay_between_main_menu_page_supports_rotation": 1, "delay_between_matchmaking_page_supports_rotation": 2}})"));
    EXPECT_EQ(BaseData().GetDelayBetweenMainMenuPageSupportsRotation(), 5);
    BaseData().Initialize(types, {}, {}, configuration);
    EXPECT_EQ(BaseData().RetrieveSupporterTypeTier("gold"), 3);
    EXPECT_EQ(BaseData().RetrieveSupporterTypeTier("plain"), 0);
    EXPECT_EQ(BaseData().GetSupportMaxDuration(), 90s);
    auto& tiers = BaseData().GetSupportInfoModels();
    ASSERT_EQ(tiers.size(), 3u);
    EXPECT_FALSE(tiers[0].GetAttribute<SupportInfoBannerTypeAttribute>());
    EXPECT_EQ(tiers[1].ValueOf<SupportInfoBannerTypeAttribute>().ImageUrl, "u");
    EXPECT_TRUE(tiers[2].attributes.empty());
}

TEST_F(BannerModel, SampleTiersNeedNoServer) {
    const auto types = Await(MockedSupportTypeDataGetterRequester::RequestToGetSupportTypes());
    EXPECT_EQ(types->at(1).slug, "vip-supporter");
    EXPECT_TRUE(types->at(1).theme->CompactStyle);
    EXPECT_EQ(Await(MockedSupportMentionTypeDataGetterRequester::RequestToGetSupportMentionTypes())->at(0).slug,
              "heart");
    EXPECT_TRUE(http.calls.empty());
}

TEST_F(BannerModel, OlderServiceKeepsTheLastUnusedPackage) {
    auto& manager = Service<SupporterManager>();
    const Json packages =
        Json::Parse(R"([{"id": 1}, {"id": 2, "player": {"clan": {"tag": "a"}}}, {"id": 3, "used": true}])");
    http.On("GET", "/api/player/support_package/", packages);
    http.On("GET", "/api/player/4/support_package", packages);
    ASSERT_TRUE(Await(manager.GetSelfSupporterPackageFromServer()));
    const auto& own = manager.GetSelfSupporterShownRowData().thisPlayerSupporterSingleRowData;
    EXPECT_EQ(own.packageId, 2);
    EXPECT_FALSE(own.ClanDigstedDto);  // clans are off
    ASSERT_TRUE(Await(manager.GetSpecificSupporterRowDataFromServer(4)));
    EXPECT_EQ(manager.GetSpecificSupporterShownRowData().supporterRowDatas.at(1).packageId, -1);
}

}  // namespace
