/*
 * Checks what a match costs while discounts come and go, how the countdown to the end of a
 * discount behaves, and how the items of a package are looked up. The prices come from a list
 * fetched once and are then worked out from the clock, so moving the loop's time on is enough to
 * change them. The cases are built relative to the present second, which is why remaining times
 * are compared with a second of tolerance.
 */
#include "engine/kernel/clock.h"
#include "lobby/join/match_entry_discount_countdown_timer.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "seasons/liveops/match_type_data.h"
#include "test/support/net_test.h"

using namespace lobby;
using engine::Json;

namespace {

struct MatchTypesTest : test::NetTest {
    std::int64_t Now() { return engine::UnixSeconds(); }
    /// Slots of an hour each, by their percents, beginning `since` seconds ago; they come in another order.
    Json Type(const char* name, std::int64_t since, std::vector<int> percents) {
        Json slots = Json::Array();
        // Counts down, so {50, 20} is sent with index 1 before index 0. Code that trusts the order
        // of arrival instead of the index would give the wrong percentage.
        for (int i = int(percents.size()); i-- > 0;)
            slots.Add({{"duration_seconds", 3600}, {"discount_percent", percents[std::size_t(i)]}, {"index", i}});
        return {{"id", ++id},
                {"name", name},
                {"entry_cost", {{"amount", 25.0}}},
                {"god_entry_cost", {{"amount", 80}}},
                {"current_discount_window", {{"start_time_timestamp", Now() - since}, {"slots", slots}}}};
    }
    int id = 0;
    MatchTypeDataProviderService& types =
        foundation::ServiceLocator::Register(engine::Make<MatchTypeDataProviderService>());
};

// A slot includes its first second but not its last: after 3599 seconds the 50 percent have one
// second left, and at 3600 the 20 percent begin. A slot of 0 percent has an end but is no active
// discount.
TEST_F(MatchTypesTest, ThePriceFollowsTheClock) {
    struct {
        std::int64_t since;
        std::vector<int> percents;
        int percent;
        std::int64_t left;
    } cases[] = {{-1, {50}, 0, 0},
                 {0, {50}, 50, 3600},
                 {3599, {50, 20}, 50, 1},
                 {3600, {50, 20}, 20, 3600},
                 {5400, {20, 0}, 0, 1800},
                 {7200, {20, 30}, 0, 0},
                 {0, {}, 0, 0}};
    Json list = Json::Array();
    // The name is made before Type raises the id, so the names run from type0 to type6 and match
    // the positions in the table.
    for (auto& c : cases)
        list.Add(Type(("type" + std::to_string(id)).c_str(), c.since, c.percents));
    list.Add({{"id", 99}, {"name", "plain"}, {"current_discount_window", nullptr}, {"entry_cost", nullptr}});
    http.Once("GET", "/api/match/type/", list);
    EXPECT_TRUE(Await(types.RequestAndCache()));
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        auto discount = types.GetDiscount("type" + std::to_string(i));
        EXPECT_EQ(discount.DiscountPercent, cases[i].percent) << i;
        EXPECT_EQ(discount.IsActive(), cases[i].percent > 0) << i;
        if (cases[i].left) EXPECT_NEAR(double(discount.DiscountEndTimeUtc - Now()), double(cases[i].left), 1) << i;
    }
    // Half of 25 is 12.5, which becomes 12. The game master's price of 80 becomes 40, and a
    // missing price counts as zero.
    EXPECT_EQ(types.GetEntryCost("type1"), 12) << "halves go to the even neighbour";
    EXPECT_EQ(types.GetEntryCost("type1", true), 40);
    EXPECT_EQ(types.GetEntryCost("plain"), 0);
    EXPECT_EQ(types.GetByName("Type1"), nullptr);

    http.Once("GET", "/api/match/type/", Json::Object(), 500);
    EXPECT_FALSE(Await(types.RequestAndCache()));
    EXPECT_EQ(types.GetByName("plain")->Id, 99) << "the old list stays";
    EXPECT_FALSE(types.HaveDiscountsEnded());
    // An hour later the slot that halved the price of type1 is over, and the full 25 is due
    // without a new request.
    loop.Run(3600);
    EXPECT_TRUE(types.HaveDiscountsEnded());
    EXPECT_FALSE(types.GetDiscount("type1").IsActive());
    EXPECT_EQ(types.GetEntryCost("type1"), 25);
    types.Cache({MatchTypeListItemDto{.Name = "plain"}});
    EXPECT_TRUE(types.HaveDiscountsEnded()) << "a newer list tells nothing of them";
}

TEST_F(MatchTypesTest, TheRemainingTimeIsReadFromTheRight) {
    using Timer = MatchEntryDiscountCountdownTimer;
    // 3725 seconds are 1 hour, 2 minutes and 5 seconds, written with the seconds first. A full day
    // adds a fourth field.
    EXPECT_EQ(Timer::FormatRemainingTime(3725), "05 : 02 : 01");
    EXPECT_EQ(Timer::FormatRemainingTime(86400 + 3600 + 60 + 1), "1 : 01 : 01 : 01");
    EXPECT_EQ(Timer::FormatRemainingTime(0), "00 : 00 : 00");

    auto& timer = Add<Timer>();
    int ended = 0;
    auto count = [&] { ++ended; };
    // An end that has passed calls back at once, within StartCountdown.
    timer.StartCountdown(Now() - 5, {&timer, count});
    EXPECT_EQ(ended, 1);
    timer.StartCountdown(Now() + 5, {&timer, count});
    // Replaces the countdown before it. After 8 seconds the first would have fired; the single
    // call comes between 8 and 12.
    timer.StartCountdown(Now() + 10, {&timer, count});
    loop.Run(8);
    EXPECT_EQ(ended, 1);
    loop.Run(4);
    EXPECT_EQ(ended, 2);
    timer.StartCountdown(Now() + 5, {&timer, count});
    // A countdown whose node is switched off before its end does not call back.
    timer.GetNode().SetActive(false);
    loop.Run(8);
    EXPECT_EQ(ended, 2);
}

TEST_F(MatchTypesTest, APackageKnowsItsItems) {
    auto package = engine::FromJson<seasons::MatchPackage>(Json::Parse(
        R"({"id": 3, "name": "win",
            "items": [{"name": "a", "amount": 5, "currency": {"type": 1, "name": "cup", "priority": 2}}, {"amount": 7}]})"));
    ASSERT_EQ(package.packageItem.size(), 2u);
    // The search goes by the name of the currency, "cup", not by that of the item, "a". The second
    // item has no currency and must not disturb it.
    EXPECT_EQ(package.GetItemByCurrencyName("cup")->amount, 5);
    EXPECT_EQ(package.GetItemByCurrencyName("coin"), nullptr);
}

}  // namespace
