/*
 * Sets up the items in two forms, one that loads them from the main server and one for a match
 * without it. Both register their services through AddItemServices and differ in the notifier they
 * pass and in where the items come from: a start-up task, or a fixed list built here. The emote
 * catalogue is linked to the container in the same step. Preload is separate and fills the data
 * store with sample values.
 */
#include "matchside/items/match_item_feature_initializer.h"

#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "inventory/screen/server/emote_catalogue.h"
#include "matchside/items/match_item_consumer_request_handler.h"
#include "matchside/items/match_item_data_getter_request_service.h"

namespace matchside {

using namespace foundation;

namespace {

std::vector<inventory::EmoteCatalogue::Emote> ListEmotes() {
    std::vector<inventory::EmoteCatalogue::Emote> emotes;
    auto& items = ServiceLocator::Find<MatchItemRetrieverService>();
    for (auto& item : items.RetrieveMatchItemsWithReadAccess(MatchItemType::Emote)) {
        const auto& coupon = item->GetCouponCurrencyReadAccess();
        // An emote without a coupon is still listed, with an empty coupon name.
        emotes.push_back({item->GetName(), coupon ? coupon->name : ""});
    }
    return emotes;
}

template <class Notifier> void AddItemServices() {
    AddServices<MatchItemContainer, MatchItemConsumeFeasibilityChecker, Notifier, MatchItemConsumer,
                MatchItemDataGetterRequestService>();
    // The catalogue gets a function and not a finished list, because the container has no items
    // yet at this point. Each call reads what the container holds by then.
    inventory::EmoteCatalogue::Get().list = [] { return ListEmotes(); };
}

// The price becomes a single cost with index 1, and the coupon shares the item's name. For
// example, (1, "speak10", 50, 11) gives a cost of 50 coins and one coupon with id 11.
ConsumableMatchItem::Terms MockedTerms(int id, const std::string& name, int coins, int couponId) {
    return {
        .id = id, .name = name, .costs = {{{1, "coin", coins}, 1}}, .coupon = inventory::Currency{couponId, name, 1}};
}

}  // namespace

void MatchItemFeatureInitializer::Install() {
    AddItemServices<MatchItemConsumerRequestHandler>();
    AddStartupTask(
        {.name = "GetMatchItemsData", .run = Run<&MatchItemDataGetterRequestService::SendMatchItemDataGetterRequest>});
}

void MockedMatchItemFeature::Install() {
    constexpr int kSpeechPrice = 50, kSpeechSeconds = 10, kSpeechCouponId = 11, kEmotePrice = 500;
    AddItemServices<MockedMatchItemConsumerRequestHandler>();

    auto speech = MockedTerms(1, "speak10", kSpeechPrice, kSpeechCouponId);
    speech.usageLimitationCount = 3;
    std::vector<ConsumableMatchItemWriteAccess> items{
        std::make_shared<ExtraSpeechTimeImplementation>(speech, kSpeechSeconds)};
    // The ids run from 0 for "bomb" to 10 for "axe" and serve as coupon ids too. That keeps them
    // apart from kSpeechCouponId, which is 11; a twelfth emote would take the same number.
    int id = 0;
    for (auto name :
         {"bomb", "egg", "heart", "butter", "soda", "tomato", "kiss", "shake", "boxing", "slipper", "axe"}) {
        items.push_back(std::make_shared<EmoteImplementation>(MockedTerms(id, name, kEmotePrice, id)));
        ++id;
    }
    // AddItemServices must have run before this, since the container is found through the locator.
    ServiceLocator::Find<MatchItemInitializerService>().InitializeMatchItems(std::move(items));
}

void MockedDataManagerService::Preload() {
    // Only in memory, so that nothing of it is stored on the device.
    auto& data = ServiceLocator::Find<DataManager>();
    data.GetFieldOfType<ID>().value = "1";
    data.GetFieldOfType<RiziMatchId>().value = "00000000-0000-0000-0000-000000000001";
    data.GetFieldOfType<StickerInventory>().value = {"ghost", "laugh", "wink"};
    data.GetFieldOfType<SponsorInGameData>().value = {"http://127.0.0.1/pictures/sponsor_tea.png",
                                                      "http://127.0.0.1/pictures/sponsor_nuts.png"};
    data.GetFieldOfType<SponsorInGameDataTimeout>().value = 8;
    data.GetFieldOfType<SponsorInGameDataStartTimeout>().value = 2;
}

}  // namespace matchside
