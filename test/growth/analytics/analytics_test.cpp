/*
 * Checks how raised game events become calls to the analytics services. The fixture installs the
 * analytics, listens to the services and keeps each call, so nothing has to leave the machine.
 * Tests either use the mapping that comes with the build or replace it through Map, raise an
 * event, and compare the calls as text or look into their arguments. Order matters throughout,
 * because handlers run in the order of their configuration.
 */
#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/analytics_services.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/feature_setup.h"
#include "foundation/services/game_events.h"
#include "growth/analytics/analytics_event_manager.h"
#include "growth/analytics/install_analytics.h"
#include "growth/analytics/server_side_flurry_data_collector.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "test/support/net_test.h"

using namespace analytics;
using namespace foundation;
using engine::Json;
using Lines = std::vector<std::string>;

namespace {

struct Analytics : test::NetTest {
    Analytics() {
        AddBuildSettings<ApplicationMetaDataConfig>("application");
        AddServices<ApplicationMetaDataContainer, inventory::InventoryWalletContainer>();
        growth::InstallAnalytics();
        // From here each call is copied into the list, including any made before a test maps its
        // own handlers.
        ServiceLocator::Find<AnalyticsServices>().called.Add(&world, [this](auto& call) { calls.push_back(call); });
    }

    /// Takes the calls, each as "Service Operation {arguments}" without the quotes.
    Lines Take() {
        Lines lines;
        // The list is emptied while it is read, so the next Take holds only newer calls.
        for (const auto& call : std::exchange(calls, {})) {
            lines.push_back(engine::EnumName(call.service) + " " + call.operation + " " + call.arguments.Text());
            // Without the quotes the expected lines can be written as plain text.
            std::erase(lines.back(), '"');
        }
        return lines;
    }
    static growth::BaseAnalyticsEventHandlerConfig Handler(const GameEvent& event, const Json& fields) {
        auto config = engine::FromJson<growth::BaseAnalyticsEventHandlerConfig>(fields);
        // The handler is tied to the event by its full name; an event with another name passes it
        // by.
        config.triggeringGameEvent = event.FullName();
        return config;
    }
    static void Map(const growth::AnalyticsEventManager::Configs& configs) {
        ServiceLocator::Find<growth::AnalyticsEventManager>().SetConfigs(configs, {});
    }

    std::vector<AnalyticsCall> calls;
};

TEST_F(Analytics, EachKindOfHandlerMakesItsCall) {
    const auto check = [&](const std::string& kind, const GameEvent& event, const std::string& expected) {
        // One set of ids serves every kind, each with its own value, so a handler that picks the
        // wrong field shows up in the expected text.
        Map({Handler(event, {{"kind", kind + "Config"},
                             {"eventName", "N"},
                             {"adjustEventID", "adj"},
                             {"adTraceEventID", "adt"},
                             {"metrixEventID", "met"},
                             {"readyEventID", "ready"},
                             {"completeEventID", "done"},
                             {"cartType", "cart"}})});
        Raise(event);
        EXPECT_EQ(engine::Join(Take(), "\n"), expected) << kind;
    };
    const auto ad = [](AdStatus status) { return GameShopGemAdEvent(status); };
    const SpecialOfferPurchaseSuccess purchase(25000, "sku", "token");

    check("AdjustNormalEvent", MatchWin(), "Adjust Event {token:adj}");
    check("AdjustAdEvent", ad(AdStatus::Ready), "Adjust Event {token:ready}");
    // A click has no id of its own in the fields, yet the call is still made, with an empty token.
    check("AdjustAdEvent", ad(AdStatus::Click), "Adjust Event {token:}");
    // The token comes from the purchase and not from the configured adj. The price is divided by
    // 10000, so 25000 becomes 2.5.
    check("AdjustShopEvent", purchase, "Adjust Event {token:token,revenue:2.5,currency:USD}");
    // A purchase whose token is the bare word event_id is treated like one without a token:
    // nothing is sent.
    check("AdjustShopEvent", ShopPurchaseSuccessEvent(1, "sku", "event_id"), "");
    check("AdjustShopEvent", ShopPurchaseSuccessEvent(1, "sku"), "");
    check("AdjustShopEvent", MatchWin(), "");
    check("AdTraceNormalEvent", MatchWin(), "AdTrace Event {token:adt}");
    check("AdTraceAdEvent", ad(AdStatus::Complete), "AdTrace Event {token:done}");
    // Unlike the Adjust handler above, this one uses the configured id and sends the price
    // unscaled.
    check("AdTraceShopEvent", purchase, "AdTrace Event {token:adt,revenue:25000.0,currency:Toman}");
    check("FirebaseNamedEvent", MatchWin(), "Firebase Event {name:N,parameters:{}}");
    check("FirebaseSimpleEvent", MatchWin(), "");
    // An ad that was broken off still counts as shown, while one that is merely ready sends
    // nothing to Firebase.
    check("FirebaseAdEvent", ad(AdStatus::Incomplete),
          "Firebase Event {name:ad_impression,parameters:{ad_status:shown,ad_place:ShopGemAd}}");
    check("FirebaseAdEvent", ad(AdStatus::Ready), "");
    // The event's step is appended to the configured name, and the value appears only when the
    // event carries one.
    check("GameAnalyticsDesign", FtueFunnelEvent("10_MatchFound", 12.5),
          "GameAnalytics DesignEvent {name:N:10_MatchFound,value:12.5}");
    check("GameAnalyticsDesign", FtueFunnelEvent("10_MatchFound"), "GameAnalytics DesignEvent {name:N:10_MatchFound}");
    check("GameAnalyticsResourceEvent",
          ResourceChangedEvent(ResourceFlow::Sink, ResourceCurrencyType::Gem, 5, "Shop", "x"),
          "GameAnalytics ResourceEvent {flow:Sink,currency:Gem,amount:5.0,itemType:Shop,itemId:x}");
    // 49999 is sent as 4900: what lies below a full thousand is cut off, leaving 49, which is then
    // multiplied by 100. The last argument marks the first purchase.
    check("GameAnalyticsShopEvent", ShopPurchaseSuccessEvent(49999, "sku", "", true),
          "GameAnalytics BusinessEvent {currency:USD,amount:4900,itemType:FirstPurchase,itemId:sku,cartType:cart}");
    check("GameAnalyticsAdEvent", ad(AdStatus::Incomplete),
          "GameAnalytics AdEvent {action:Show,type:RewardedVideo,network:Adivery,placement:ShopGemAd}");
    check("MetrixNormalEvent", MatchWin(), "Metrix Event {slug:met}");
    check("MetrixAdEvent", ad(AdStatus::Complete), "Metrix Event {slug:done}");
    check("MetrixAdEvent", ad(AdStatus::Ready), "");
    check("MetrixAdEvent", ad(AdStatus::Incomplete), "");
    check("MetrixShopEvent", purchase, "Metrix Revenue {slug:met,amount:25000.0}");
    // The shared fields hold no eventID, and this handler stays silent.
    check("FlurryEvent", MatchWin(), "");
}

TEST_F(Analytics, TheBuildsMappingSendsAPurchaseToFiveServices) {
    ServiceLocator::Find<inventory::InventoryWalletContainer>().InitializeCurrencies({{1, "coin", 70}});
    SetData<CupCount>(9);
    // Map isn't called here, so the handlers that came with the build answer the purchase.
    Raise(ShopPurchaseSuccessEvent(2'000'000, "gem6"));
    // Guards the fixed positions below: Firebase is the second call and Flurry the fifth.
    ASSERT_EQ(calls.size(), 5u);
    const Json& firebase = calls[1].arguments["parameters"];
    // Firebase gets the price divided by 1000, so 2000000 becomes 2000.
    EXPECT_EQ(firebase["value"].Number(), 2000);
    EXPECT_TRUE(firebase["transaction_id"].String().starts_with("gem6_2000000_20")) << firebase.Text();
    const Json& flurry = calls[4].arguments["parameters"];
    // Flurry's groups are JSON packed into a string, so numbers turn into text and the order of
    // the keys counts in the comparison.
    EXPECT_EQ(flurry["inventory"].String(), R"({"coinCount":"70","cupCount":"9"})");
    EXPECT_EQ(flurry["purchaseStats"].String(), R"({"price":"2000000","sku":"gem6"})");
}

TEST_F(Analytics, AMatchIsMeasuredInMinutesAndItsSearchInSeconds) {
    // The search lasts 131 - 100 = 31 seconds. The match lasts 379 - 200 = 179 seconds, which is 2
    // whole minutes, the rest being cut off.
    SetData<StartMatchmakingTick>(100);
    SetData<EndMatchmakingTick>(131);
    SetData<StartMatchTick>(200);
    SetData<EndMatchTick>(379);
    for (const auto& [finished, expected] :
         {std::pair(false, R"("matchMakingDuration":"31")"), {true, R"("matchDuration":"2")"}}) {
        // The isMatchFinishIncluded switch decides which of the two durations is sent; the other
        // is left out.
        Map({Handler(MatchWin(), {{"kind", "FlurryEventConfig"},
                                  {"eventID", "e"},
                                  {"isMatchmakingProgressionStatsIncluded", true},
                                  {"isMatchFinishIncluded", finished}})});
        Raise(MatchWin());
        // The calls of both rounds pile up in the list, so the last one belongs to this round.
        EXPECT_EQ(calls.back().arguments["parameters"]["progressionStats"].String(),
                  "{" + std::string(expected) + R"(,"matchMakingFailureCause":"-"})");
    }
}

TEST_F(Analytics, HandlersRunInOrderAndOneThatCannotWorkStopsNoOther) {
    const auto named = [](const char* name) {
        return Handler(MatchWin(), {{"kind", "MetrixNormalEventConfig"}, {"metrixEventID", name}});
    };
    // Between the working handlers stand an empty entry, an ad handler on an event that isn't an
    // ad, a purchase handler on a match, and an unknown kind. The repeated a checks that equal
    // handlers aren't merged.
    Map({named("a"), std::nullopt, Handler(MatchWin(), {{"kind", "FirebaseAdEventConfig"}}),
         Handler(MatchWin(), {{"kind", "FlurryEventConfig"}, {"isPurchaseStatsIncluded", true}}),
         Handler(MatchWin(), {{"kind", "Misspelt"}}), named("b"), named("a")});
    // These errors are reported while the mapping is set, before any event is raised.
    EXPECT_EQ(TakeErrors().size(), 3u);
    // No handler is tied to a lost match, so only the next event produces lines.
    Raise(MatchLose());
    Raise(MatchWin());
    EXPECT_EQ(Take(), (Lines{"Metrix Event {slug:a}", "Metrix Event {slug:b}", "Metrix Event {slug:a}"}));
}

TEST_F(Analytics, TheStartUpSetsMarketAndCohort) {
    auto& build = ServiceLocator::Find<ApplicationMetaDataContainer>();
    // With no handlers mapped, what remains are the calls the start-up makes by itself.
    Map({});
    SetData<CohortName>("spring");
    build.SaveConfig({.marketType = MarketType::MYKET}, false);
    Raise(SplashScreenFunnel());
    EXPECT_EQ(Take(), (Lines{"GameAnalytics CustomDimension {number:1,value:Myket}",
                             "GameAnalytics CustomDimension {number:2,value:spring}"}));
    // The fallback market isn't reported, so dimension 1 is missing and only the cohort is sent.
    build.SaveConfig({.marketType = MarketType::Fallback}, false);
    Raise(SplashScreenFunnel());
    EXPECT_EQ(Take(), Lines{"GameAnalytics CustomDimension {number:2,value:spring}"});
}

TEST_F(Analytics, NoCredentialIsKept) {
    ServiceLocator::Find<AnalyticsServices>().Start(AnalyticsService::Flurry, "SECRET", Json::Object());
    // The credential is replaced before the call reaches its listeners, so it can't end up in a
    // record of calls.
    EXPECT_EQ(Take(), Lines{"Flurry Start {credential:<hidden>}"});
}

TEST_F(Analytics, TheServersRecordsAreFetchedInEveryFifthSession) {
    http.On("GET", "/api/player/flurry/", Json::Array());
    // Sessions divisible by five fetch, and zero is among them; 4, 6 and -1 do not.
    for (const auto& [session, fetches] : {std::pair(5, 1u), {10, 1u}, {0, 1u}, {4, 0u}, {6, 0u}, {-1, 0u}}) {
        // Clearing first makes the count belong to this session alone.
        http.calls.clear();
        SetData<SessionNumber>(session);
        Await(ServiceLocator::Find<growth::ServerSideFlurryDataCollector>().CollectData());
        EXPECT_EQ(http.calls.size(), fetches) << session;
    }
}

TEST_F(Analytics, TheServersRecordsGoToFlurryOnceInARun) {
    // A session divisible by five is needed here, or the records would not be fetched at all.
    SetData<SessionNumber>(5);
    http.On(
        "GET", "/api/player/flurry/",
        Json::Parse(
            R"([{"currency": "coin", "amount": -10, "resourceZone": "match", "totalAmount": "90", "createdAt": 7}, {}])"));
    // The start-up event comes twice in one run, but the two records are sent once, giving two
    // calls and not four.
    for (int start = 0; start < 2; ++start) {
        Raise(MainMenuLoaded_GameStartupEvent());
        loop.Run(1);
    }
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls[0].arguments["name"].String(), "sink_source");
    const Json& first = calls[0].arguments["parameters"];
    // Numbers from the server are passed on as text, so the 7 arrives as a string.
    EXPECT_EQ(first["createdAt"].String(), "7");
    EXPECT_EQ(first["inventory"].String(), R"({"currencyTotalAmount":"90"})");
    EXPECT_EQ(first["resourceStats"].String(), R"({"currency":"coin","amount":"-10","resourceZone":"match"})");
    // The empty record is sent too, with NaN in place of the session number it lacks.
    EXPECT_EQ(calls[1].arguments["parameters"]["sessionNumber"].String(), "NaN");
}

}  // namespace
