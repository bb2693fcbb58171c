/*
 * Checks how rating and page requests reach a store: first as an intent for the store's own app,
 * then as a web link when no app takes it. A RecordingDevice stands in for the phone; its
 * opensIntents switch decides whether the intent succeeds, and its lists show what was tried.
 */
#include "foundation/application/store_functionality_manager.h"

#include "test/support/game_test.h"
#include "test/support/recording_device.h"

namespace foundation {
namespace {

struct Stores : test::GameTest {};

TEST_F(Stores, OpenInTheirOwnAppOrOnTheWeb) {
    struct Case {
        MarketType store;
        std::string intent, link;
    };
    for (auto& [store, intent, link] : std::vector<Case>{
             {MarketType::Bazaar, "android.intent.action.EDIT bazaar://details?id=a.b com.farsitel.bazaar",
              "https://cafebazaar.ir/app/a.b"},
             {MarketType::MYKET, "android.intent.action.VIEW myket://comment?id=a.b ir.mservices.market",
              "https://myket.ir/app/a.b"},
             {MarketType::Website, "", ""},
             {MarketType::Fallback, "", ""}}) {
        SCOPED_TRACE(GetStoreKey(store));
        for (bool installed : {true, false}) {
            test::RecordingDevice device;
            device.opensIntents = installed;
            // The intent is tried whether or not the app is installed. The web link follows only
            // when the intent fails and the store has a link, so Website and Fallback leave both
            // lists empty.
            StoreFunctionalityManager(store).RequestRatingFor("a.b");
            std::string tried;
            for (auto& i : device.intents)
                tried += i.action + " " + i.data + " " + i.package;
            EXPECT_EQ(tried, intent);
            EXPECT_EQ(device.links, installed || link.empty() ? std::vector<std::string>() : std::vector{link});
        }
    }
}

TEST_F(Stores, TheAppStoreKnowsTheGameByItsNumber) {
    test::RecordingDevice device;
    device.opensIntents = false;
    AppStoreFunctionalityManager store("77");
    const std::string page = "https://apps.apple.com/app/id" + store.GameURL();
    // With an empty number the comparisons below would still match and prove nothing, so the test
    // stops here.
    ASSERT_NE(store.GameURL(), "");
    store.RequestRating();
    store.RequestVisitPage(store.StoreBaseURL());
    store.RequestVisitDeveloperPage();
    // Three requests leave a single intent but three links, because the refused intent falls back
    // to the web page.
    ASSERT_EQ(device.intents.size(), 1u);
    EXPECT_EQ(device.intents[0].data, "itms-apps://apps.apple.com/app/id" + store.GameURL());
    EXPECT_EQ(device.links, (std::vector<std::string>{page, page, "https://apps.apple.com/developer/id77"}));
}

}  // namespace
}  // namespace foundation
