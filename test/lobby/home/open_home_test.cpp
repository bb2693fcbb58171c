#include "test/support/home_test.h"

// What the server changes while the home page is open.
namespace {

using OpenHome = test::HomeTest;

TEST_F(OpenHome, ADiscountThatBeginsOrEndsMeanwhileIsSeen) {
    constexpr double kLongestDelay = 5 * 60 + 10;
    constexpr auto kDiscount = "server_authoritative.discount";
    ComeHome();
    EXPECT_FALSE(Shows("۵۰٪"));
    server.Change("match_types.json", kDiscount, {{"percent", 50}, {"every_minutes", 60}, {"lasts_minutes", 60}});
    test::RunFor(kLongestDelay, 0.25);
    EXPECT_TRUE(Shows("۵۰٪"));
    Picture("home_golden_hour");
    server.Change("match_types.json", kDiscount, nullptr);
    test::RunFor(kLongestDelay, 0.25);
    EXPECT_FALSE(Shows("۵۰٪"));
}

}  // namespace
