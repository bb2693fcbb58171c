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
            device.opens_intents = installed;
            StoreFunctionalityManager(store).RequestRatingFor("a.b");
            std::string tried;
            for (auto& i : device.intents)
                tried += i.action + " " + i.data + " " + i.package;
            EXPECT_EQ(tried, intent);
            EXPECT_EQ(device.links, installed || link.empty() ? std::vector<std::string>() : std::vector{link});
        }
    }
}

}  // namespace
}  // namespace foundation
