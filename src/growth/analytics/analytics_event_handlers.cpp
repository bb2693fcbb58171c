/*
 * Translates game events into calls to the analytics services. A mapping line names its handler
 * kind as text; the table of kinds ties that name to a function and to the sort of event that the
 * function must be given. Fault checks a line against the table before it is used, and Trigger
 * looks the kind up again and runs its function with the line's ids and the event. The functions
 * keep no state of their own: what they send comes from the line, the event and, for some, the
 * player's stored data.
 */
#include "growth/analytics/analytics_event_handlers.h"

#include "engine/kernel/enums.h"
#include "foundation/analytics/analytics_services.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "growth/analytics/flurry_payload_builder.h"

using namespace analytics;
using engine::EnumName;
using engine::Json;
using foundation::GameEvent;
using foundation::LogInfo;
using foundation::LogWarning;

namespace growth {
namespace {

using Config = BaseAnalyticsEventHandlerConfig;
using enum AnalyticsService;

// Prices are in Toman. Each service has a rate of its own to what it is told are dollars.
constexpr double kAdjustPricePerDollar = 10'000;
// A price of 50,000 reaches Adjust as 5, Firebase as 50 and GameAnalytics as 5,000 cents, while
// AdTrace and Metrix get it undivided.
constexpr int kPricePerDollar = 1'000;
constexpr int kCentsPerDollar = 100;
constexpr std::size_t kMostFlurryParameters = 10;

// The reference points into the event that was passed in, so it must not be kept after the handler
// returns. The exception is a second guard: Fault compares event names when the mapping is set,
// this checks the real type at the time of the call.
template <class Event> const Event& Expect(const GameEvent& event) {
    if (auto* wanted = event.As<Event>()) return *wanted;
    throw std::invalid_argument("an analytics handler needs a " + engine::TypeName(typeid(Event)) + ", not " +
                                event.FullName());
}
const ShopPurchaseSuccessEvent& Purchase(const GameEvent& event) { return Expect<ShopPurchaseSuccessEvent>(event); }
const GameAdEvent& Ad(const GameEvent& event) { return Expect<GameAdEvent>(event); }

// The statuses without a field of their own, such as Click and FailedShow, give an empty text.
// MetrixAd tests for that before it calls.
std::string TokenOf(const Config& config, AdStatus status) {
    switch (status) {
    case AdStatus::Request: return config.requestEventID;
    case AdStatus::Ready: return config.readyEventID;
    case AdStatus::Complete: return config.completeEventID;
    case AdStatus::Incomplete: return config.incompleteEventID;
    default: return "";
    }
}

// Incomplete counts as an end too: the ad was shown, but not to its finish. FirebaseAd and
// MetrixAd send nothing for the other statuses.
bool HasEnded(const GameAdEvent& ad) { return ad.status == AdStatus::Complete || ad.status == AdStatus::Incomplete; }

void LogAdEvent(const GameAdEvent& ad) {
    LogInfo("Event has been Sent => status : {}, place : {}", EnumName(ad.status), EnumName(ad.place));
}

// Adjust

void AdjustNormal(const Config& config, const GameEvent&) {
    CallService(Adjust, "Event", {{"token", config.adjustEventID}});
}

void AdjustAd(const Config& config, const GameEvent& event) {
    CallService(Adjust, "Event", {{"token", TokenOf(config, Ad(event).status)}});
}

// Tests the type itself instead of using Purchase, so an event of another type is passed over in
// silence. A product without a token of its own, or with the filler text "event_id", is not
// reported either.
void AdjustShop(const Config&, const GameEvent& event) {
    auto* purchase = event.As<ShopPurchaseSuccessEvent>();
    if (!purchase || purchase->AdjustEventID.empty() || purchase->AdjustEventID == "event_id") return;
    CallService(Adjust, "Event",
                {{"token", purchase->AdjustEventID},
                 {"revenue", purchase->Price / kAdjustPricePerDollar},
                 {"currency", "USD"}});
}

// AdTrace

void SendToAdTrace(const Json& event) {
    CallService(AdTrace, "Event", event);
    LogInfo("[AdTrace]: Event triggered. ({})", event.Text());
}

void AdTraceNormal(const Config& config, const GameEvent&) { SendToAdTrace({{"token", config.adTraceEventID}}); }

void AdTraceAd(const Config& config, const GameEvent& event) {
    SendToAdTrace({{"token", TokenOf(config, Ad(event).status)}});
}

// Purchase throws while the arguments are being built, so an event of the wrong type sends
// nothing.
void AdTraceShop(const Config& config, const GameEvent& event) {
    LogInfo("AdTraceShopEventConfig");
    SendToAdTrace({{"token", config.adTraceEventID}, {"revenue", Purchase(event).Price}, {"currency", "Toman"}});
}

// Firebase

void SendToFirebase(const std::string& name, Json parameters) {
    CallService(Firebase, "Event", {{"name", name}, {"parameters", std::move(parameters)}});
}

void FirebaseNamed(const Config& config, const GameEvent&) { SendToFirebase(config.eventName, Json::Object()); }

void FirebasePurchase(const Config&, const GameEvent& event) {
    // Price is a floating-point number, so the value keeps its fraction: 12,500 is sent as 12.5.
    const auto& purchase = Purchase(event);
    const auto market = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>().GetMarketType();
    // The time is part of the transaction id, which tells apart two purchases of the same product
    // at the same price. For a product "gems" at 2,000,000 the id begins with "gems_2000000_";
    // DecimalText keeps an exponent out of it.
    const std::string now = foundation::FormatDateTime(foundation::Utility::GetDateTimeUtc());
    SendToFirebase("purchase", {{"item_id", purchase.Sku},
                                {"item_name", purchase.Sku},
                                {"value", purchase.Price / kPricePerDollar},
                                {"currency", "USD"},
                                {"transaction_id", purchase.Sku + "_" + DecimalText(purchase.Price) + "_" + now},
                                {"item_category", "In App Purchase"},
                                {"affiliation", EnumName(market)}});
}

void FirebaseAd(const Config&, const GameEvent& event) {
    const auto& ad = Ad(event);
    // Requests, loads and clicks are no impressions; they only reach the log line below.
    if (HasEnded(ad)) {
        const char* status = ad.status == AdStatus::Complete ? "complete" : "shown";
        SendToFirebase("ad_impression", {{"ad_status", status}, {"ad_place", EnumName(ad.place)}});
    }
    LogAdEvent(ad);
}

// GameAnalytics

void GameAnalyticsDesign(const Config& config, const GameEvent& event) {
    std::string name = config.eventName;
    // An event that carries an id of its own adds it as a further level of the name: "LevelDone"
    // with the id "7" becomes "LevelDone:7".
    if (auto* custom = event.As<ICustomDesignAnalytics>()) name += ":" + custom->CustomId;
    auto* number = event.As<IDesignAnalyticsValue>();
    // HasValue tells a value of zero from no value: zero is still sent as a number, while an event
    // without a value is sent by name alone.
    if (number && number->HasValue) {
        LogInfo("GameAnalytics Design Event: {} (value {})", name, DecimalText(number->Value));
        SendDesignEvent(name, number->Value);
    } else {
        LogInfo("GameAnalytics Design Event: {}", name);
        SendDesignEvent(name);
    }
}

// The table lets this kind be mapped to any event, so the type is tested here and others are
// ignored.
void GameAnalyticsResource(const Config&, const GameEvent& event) {
    auto* change = event.As<ResourceChangedEvent>();
    if (!change) return;
    CallService(GameAnalytics, "ResourceEvent",
                {{"flow", EnumName(change->ResourceFlowType)},
                 {"currency", EnumName(change->ResourceCurrency)},
                 {"amount", double(change->Amount)},
                 {"itemType", change->ItemType},
                 {"itemId", change->ItemId}});
}

void GameAnalyticsShop(const Config& config, const GameEvent& event) {
    const auto& purchase = Purchase(event);
    // The price becomes a whole number before the division, so the amount is always in whole
    // hundreds of cents: 12,500 gives 12 and then 1,200.
    const std::int64_t cents = std::int64_t(purchase.Price) / kPricePerDollar * kCentsPerDollar;
    const std::string itemType = purchase.IsFirstPurchase ? "FirstPurchase" : "Purchase";
    CallService(GameAnalytics, "BusinessEvent",
                {{"currency", config.currency},
                 {"amount", cents},
                 {"itemType", itemType},
                 {"itemId", purchase.Sku},
                 {"cartType", config.cartType}});
    LogInfo("GameAnalytics Business Event: {} {} {} {} {}", config.currency, cents, itemType, purchase.Sku,
            config.cartType);
}

void GameAnalyticsAd(const Config&, const GameEvent& event) {
    // A status that is missing here makes at() throw std::out_of_range, so a new AdStatus that can
    // reach this handler needs a line in the table.
    static const std::map<AdStatus, const char*> kActions = {
        {AdStatus::Request, "Request"}, {AdStatus::Ready, "Loaded"},  {AdStatus::Complete, "RewardReceived"},
        {AdStatus::Incomplete, "Show"}, {AdStatus::Click, "Clicked"}, {AdStatus::FailedShow, "FailedShow"}};
    const auto& ad = Ad(event);
    CallService(GameAnalytics, "AdEvent",
                {{"action", kActions.at(ad.status)},
                 {"type", "RewardedVideo"},
                 {"network", "Adivery"},
                 {"placement", EnumName(ad.place)}});
    LogAdEvent(ad);
}

// Metrix

void MetrixNormal(const Config& config, const GameEvent&) {
    CallService(Metrix, "Event", {{"slug", config.metrixEventID}});
}

void MetrixAd(const Config& config, const GameEvent& event) {
    const auto& ad = Ad(event);
    const std::string slug = TokenOf(config, ad.status);
    // The event is sent only for an ended ad whose status has a slug in the mapping; an empty slug
    // turns that status off.
    if (HasEnded(ad) && !slug.empty()) CallService(Metrix, "Event", {{"slug", slug}});
    LogAdEvent(ad);
}

void MetrixShop(const Config& config, const GameEvent& event) {
    // An empty slug turns the handler off, and does so before the event's type is looked at.
    if (config.metrixEventID.empty()) return;
    CallService(Metrix, "Revenue", {{"slug", config.metrixEventID}, {"amount", Purchase(event).Price}});
}

// Flurry

void FlurryEvent(const Config& config, const GameEvent& event) {
    using Builder = FlurryPayloadBuilder;
    if (config.eventID.empty()) return LogWarning("[FlurrySampleConfig]: Event ID is empty.");
    // Each group of stats below is added as one member that holds JSON text, not as a nested
    // object, so the members stay strings.
    Json parameters = Builder::GetBaseInfo(config.isMatchIDIncluded);
    parameters.Set("userStats", Builder::GetUserStats().Text());
    if (config.isInventoryIncluded) parameters.Set("inventory", Builder::GetInventoryInfo().Text());
    if (config.isPurchaseStatsIncluded) {
        // Fault has already demanded a purchase event for lines with this flag, although the kind
        // itself takes any event.
        const auto& purchase = Purchase(event);
        parameters.Set("purchaseStats", Builder::GetPurchaseStats(purchase.Price, purchase.Sku).Text());
    }
    if (config.isMatchmakingProgressionStatsIncluded)
        parameters.Set("progressionStats", Builder::GetProgressionStats(config.isMatchFinishIncluded).Text());
    // Only the outer members count, since each group is a single text. With every option on there
    // are seven: three of base information, the user stats and the three optional groups. An event
    // over the limit is dropped whole, not cut short.
    if (parameters.Size() > kMostFlurryParameters)
        return LogWarning("[FlurrySampleConfig]: EVENT PARAMS IS LARGER THAN 10");
    SendFlurryEvent(config.eventID, std::move(parameters));
}

// What a kind must be given to work. Fault turns it into a check of the event's name, so that a
// bad line is found when the mapping is set and not when the event is raised.
enum class Needs { AnyEvent, PurchaseEvent, AdEvent };

// The name is the text that a mapping line gives as its kind, so renaming one here makes the lines
// that use it fail Fault.
struct HandlerKind {
    std::string_view name;
    Needs needs;
    void (*trigger)(const Config&, const GameEvent&);
};

// Kinds that read a purchase or an ad through Purchase or Ad must say so in the second column, or
// a wrong mapping line would pass Fault and throw at the event. AdjustShop and
// GameAnalyticsResource can take any event because they test the type themselves.
// FirebaseSimpleEventConfig is a known kind that sends nothing.
constexpr HandlerKind kHandlerKinds[] = {
    {"AdjustNormalEventConfig", Needs::AnyEvent, AdjustNormal},
    {"AdjustAdEventConfig", Needs::AdEvent, AdjustAd},
    {"AdjustShopEventConfig", Needs::AnyEvent, AdjustShop},
    {"AdTraceNormalEventConfig", Needs::AnyEvent, AdTraceNormal},
    {"AdTraceAdEventConfig", Needs::AdEvent, AdTraceAd},
    {"AdTraceShopEventConfig", Needs::PurchaseEvent, AdTraceShop},
    {"FirebaseNamedEventConfig", Needs::AnyEvent, FirebaseNamed},
    {"FirebasePurchaseEventConfig", Needs::PurchaseEvent, FirebasePurchase},
    {"FirebaseSimpleEventConfig", Needs::AnyEvent, [](const Config&, const GameEvent&) {}},
    {"FirebaseAdEventConfig", Needs::AdEvent, FirebaseAd},
    {"GameAnalyticsDesignConfig", Needs::AnyEvent, GameAnalyticsDesign},
    {"GameAnalyticsResourceEventConfig", Needs::AnyEvent, GameAnalyticsResource},
    {"GameAnalyticsShopEventConfig", Needs::PurchaseEvent, GameAnalyticsShop},
    {"GameAnalyticsAdEventConfig", Needs::AdEvent, GameAnalyticsAd},
    {"MetrixNormalEventConfig", Needs::AnyEvent, MetrixNormal},
    {"MetrixAdEventConfig", Needs::AdEvent, MetrixAd},
    {"MetrixShopEventConfig", Needs::PurchaseEvent, MetrixShop},
    {"FlurryEventConfig", Needs::AnyEvent, FlurryEvent},
};

// An exact, case-sensitive match. The pointer is into the constant table, so it stays valid for
// the whole run.
const HandlerKind* FindKind(const std::string& name) {
    const auto found = std::ranges::find(kHandlerKinds, name, &HandlerKind::name);
    return found == std::end(kHandlerKinds) ? nullptr : found;
}

// A new class of purchase or ad event is added here, or the mapping can't give it to the handlers that read such.
bool IsPurchaseEvent(const std::string& name) {
    // FullName belongs to an object, so an event is made just to ask for its name; the price and
    // product given to it play no part.
    return name == ShopPurchaseSuccessEvent(0, "").FullName() ||
           name == SpecialOfferPurchaseSuccess(0, "").FullName() ||
           name == SeasonPassSubscriptionPurchaseSuccess(0, "").FullName();
}
bool IsAdEvent(const std::string& name) {
    // The status is only there to construct the events; the names are compared, not the statuses.
    constexpr auto kAny = AdStatus::Request;
    return name == GameShopCoinAdEvent(kAny).FullName() || name == GameShopGemAdEvent(kAny).FullName() ||
           name == GameLuckyWheelAdEvent(kAny).FullName();
}

}  // namespace

// The unknown kind must be ruled out first, since the later checks read the table entry. They
// compare only the event's name, so no event is needed.
std::string BaseAnalyticsEventHandlerConfig::Fault() const {
    const HandlerKind* found = FindKind(kind);
    if (!found) return "'" + kind + "' is no kind of handler";
    // The purchase flag counts for every kind, not just for Flurry's: a line that sets it must
    // name a purchase event.
    if ((found->needs == Needs::PurchaseEvent || isPurchaseStatsIncluded) && !IsPurchaseEvent(triggeringGameEvent))
        return kind + " needs a purchase event, not " + triggeringGameEvent;
    if (found->needs == Needs::AdEvent && !IsAdEvent(triggeringGameEvent))
        return kind + " needs an ad event, not " + triggeringGameEvent;
    return "";
}

void BaseAnalyticsEventHandlerConfig::Trigger(const GameEvent& gameEvent) const {
    const HandlerKind* found = FindKind(kind);
    // Here Fault can only answer with the unknown kind, which becomes the exception's text.
    if (!found) throw std::invalid_argument(Fault());
    found->trigger(*this, gameEvent);
}

}  // namespace growth
