/*
 * Loads the list of items and puts it into the container. A cached copy is used unless the version
 * service calls it deprecated; otherwise the main server is asked and its reply is cached. Both
 * ways end in PropagateResponse, so the same adapter turns the records into items wherever they
 * came from. The cache holds the plain records, not the converted items.
 */
#include "matchside/items/match_item_data_getter_request_service.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "matchside/items/match_item_container.h"
#include "net/cache/feature_version_container_service.h"
#include "net/http/main_server_request.h"
#include "net/http/refusal.h"

using foundation::ServiceLocator;

namespace matchside {
namespace {

struct CurrencyDto {
    int ID = 0;
    std::string Name;
    FIELDS(kIgnoreCase, ID, Name)
};

struct MatchItemCostDto {
    CurrencyDto Currency;
    int PriceAmount = 0, Index = 0;
    FIELDS(kIgnoreCase, Currency, (PriceAmount, "amount"), Index)
};

struct MatchItemTypeDto {
    std::string Name;
    FIELDS(kIgnoreCase, Name)
};

// Two members have keys of their own: UsageLimitationCount is read from "limit_per_match" and
// ConsumableMatchItemToken from "token_currency".
struct ConsumableMatchItemDto {
    int Id = 0, Amount = 0, UsageLimitationCount = 0;
    std::string Name;
    MatchItemTypeDto Type;
    std::vector<MatchItemCostDto> Costs;
    std::optional<CurrencyDto> ConsumableMatchItemToken;
    FIELDS(kIgnoreCase, Id, Name, Type, Amount, Costs, (UsageLimitationCount, "limit_per_match"),
           (ConsumableMatchItemToken, "token_currency"))
};
using MatchItemsDto = std::vector<ConsumableMatchItemDto>;

struct ConsumableMatchItemsDataGetterRequest : net::Request<MatchItemsDto> {
    ConsumableMatchItemsDataGetterRequest() : Request(GET, "/v1/api/match/items") {}
};

struct ConsumableMatchItemAdapter {
    /// By a member's name or number. A number may name no member.
    static MatchItemType ConvertMatchItemType(const std::string& name) {
        for (auto type : engine::EnumAll<MatchItemType>())
            if (engine::EqualsIgnoringCase(engine::EnumName(type), name)) return type;
        int number = 0;
        const char* end = name.data() + name.size();
        // from_chars stops at the first character that can't belong to the number, so only a text
        // read to its end counts: "2" does, "2x" doesn't. Text that is neither a member's name nor
        // a number becomes ExtraSpeechTime.
        const bool isNumber = std::from_chars(name.data(), end, number).ptr == end;
        return isNumber ? MatchItemType(number) : MatchItemType::ExtraSpeechTime;
    }

    static ConsumableMatchItem::Terms TermsOf(const ConsumableMatchItemDto& dto) {
        ConsumableMatchItem::Terms terms{
            .id = dto.Id, .name = dto.Name, .usageLimitationCount = dto.UsageLimitationCount};
        for (auto& cost : dto.Costs)
            terms.costs.push_back({{cost.Currency.ID, cost.Currency.Name, cost.PriceAmount}, cost.Index});
        // The token comes without an amount, so the coupon gets 1 in the place where a cost has
        // its PriceAmount. Without a token the coupon stays unset.
        if (auto& token = dto.ConsumableMatchItemToken) terms.coupon = inventory::Currency{token->ID, token->Name, 1};
        return terms;
    }

    static std::vector<ConsumableMatchItemWriteAccess> Convert(const MatchItemsDto& dtos) {
        std::vector<ConsumableMatchItemWriteAccess> items;
        for (auto& dto : dtos) {
            const MatchItemType type = ConvertMatchItemType(dto.Type.Name);
            // Just these two types have a class here. An item of another type, such as a number
            // that names no member, is left out of the list. Amount matters to ExtraSpeechTime
            // alone.
            if (type == MatchItemType::Emote)
                items.push_back(std::make_shared<EmoteImplementation>(TermsOf(dto)));
            else if (type == MatchItemType::ExtraSpeechTime)
                items.push_back(std::make_shared<ExtraSpeechTimeImplementation>(TermsOf(dto), dto.Amount));
        }
        return items;
    }
};

void PropagateResponse(const MatchItemsDto& dtos) {
    ServiceLocator::Find<MatchItemInitializerService>().InitializeMatchItems(ConsumableMatchItemAdapter::Convert(dtos));
}

}  // namespace

engine::Task<foundation::LoadOutcome> MatchItemDataGetterRequestService::SendMatchItemDataGetterRequest() {
    constexpr auto kDocument = net::FeatureConfigType::MatchItemsData;
    auto& cache = ServiceLocator::Find<net::FeatureVersionContainerService>();
    // A document that is up to date may still have no readable copy. In that case control falls
    // through to the request below.
    if (!cache.IsCachedFeatureConfigDeprecated(kDocument))
        if (auto copy = cache.GetLastCachedFeatureConfigData<MatchItemsDto>(kDocument)) {
            PropagateResponse(*copy);
            co_return true;
        }
    auto response = co_await ConsumableMatchItemsDataGetterRequest().Send();
    if (!response) co_return net::OutcomeOf(response);
    PropagateResponse(*response);
    // Reached only with a good reply, so a failed request doesn't overwrite the cached copy.
    cache.CacheFeatureConfig(kDocument, *response);
    co_return true;
}

}  // namespace matchside
