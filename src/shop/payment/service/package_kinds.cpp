/*
 * Translates between a package's type marker, its row in a constant table and the JSON payload
 * that goes through the store. PayloadOf writes the kind, the buyer and a gift's recipient, and
 * the readers take them out by the same keys. Text that can't be parsed is read as an empty
 * document, so the readers return their defaults instead of failing.
 */
#include "shop/payment/service/package_kinds.h"

#include "engine/kernel/json.h"
#include "foundation/data/data_manager.h"

namespace shop::payment {
namespace {

constexpr const char *kBuyer = "bought_by", *kRecipient = "gifted_to";

// The order matters: OwnKindOn takes the first row of a shelf, so Normal gives CurrencyPackageType
// and no gift. Keep own kinds before gifts, and at least one row for each shelf, since the result
// is dereferenced unchecked.
const PackageKind kPackageKinds[] = {
    {typeid(CurrencyPackageType), "CurrencyPackageType", Shelf::Normal, false},
    {typeid(DailyPackageType), "DailyPackageType", Shelf::Normal, false},
    {typeid(LimitedOfferPackageType), "LimitedOfferPackageType", Shelf::LimitedOffer, false},
    {typeid(StarterOfferPackageType), "StarterOfferPackageType", Shelf::StarterOffer, false},
    {typeid(CurrencyGiftPackageType), "CurrencyGiftPackageType", Shelf::Normal, true},
    {typeid(DailyGiftPackageType), "DailyGiftPackageType", Shelf::Normal, true},
    {typeid(LimitedOfferGiftPackageType), "LimitedOfferGiftPackageType", Shelf::LimitedOffer, true},
    {typeid(StarterOfferGiftPackageType), "StarterOfferGiftPackageType", Shelf::StarterOffer, true},
};

// KindInPayload compares this whole text, so after a change of spelling here it would no longer
// recognise payloads written earlier.
std::string PayloadNameOf(const PackageKind& kind) { return "Features.ShopPaymnet.Runtime." + kind.name + ", Shop"; }

}  // namespace

const PackageKind& KindOf(const ShopPackageType& marker) {
    const auto* kind = std::ranges::find(kPackageKinds, marker.Type(), &PackageKind::type);
    if (kind == std::end(kPackageKinds)) throw std::invalid_argument("an unknown package type");
    return *kind;
}

const PackageKind& OwnKindOn(Shelf shelf) { return *std::ranges::find(kPackageKinds, shelf, &PackageKind::shelf); }

std::string PayloadOf(const PackageKind& kind, const std::string& recipient) {
    engine::Json payload{{"$type", PayloadNameOf(kind)}, {kBuyer, foundation::Data<foundation::ID>()}};
    if (kind.isGift) payload.Set(kRecipient, recipient);
    return payload.Text();
}

std::string RecipientInPayload(const std::string& payload) {
    return engine::Json::TryParse(payload).value_or(engine::Json()).Get(kRecipient, "");
}

// A payload that names no buyer counts as one's own. One bought by "7" is refused while account
// "8" is signed in.
bool IsOwnPayload(const std::string& payload) {
    const std::string buyer = engine::Json::TryParse(payload).value_or(engine::Json()).Get(kBuyer, "");
    return buyer.empty() || buyer == foundation::Data<foundation::ID>();
}

const PackageKind* KindInPayload(const std::string& payload) {
    const std::string name = engine::Json::TryParse(payload).value_or(engine::Json()).Get("$type", "");
    const auto* kind = std::ranges::find(kPackageKinds, name, PayloadNameOf);
    return kind == std::end(kPackageKinds) ? nullptr : kind;
}

}  // namespace shop::payment
