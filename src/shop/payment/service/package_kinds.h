#pragma once
#include "shop/payment/contract/shop_package_model.h"

namespace shop::payment {

/// Which of the server's endpoints sells a package.
enum class Shelf { Normal, LimitedOffer, StarterOffer };

/// What a package's type marker means to the payment code.
struct PackageKind {
    std::type_index type;
    std::string name;
    Shelf shelf;
    bool isGift;
};

/// Throws for a marker that is none of the eight.
const PackageKind& KindOf(const ShopPackageType& marker);

/// What is sold there to the buyer.
const PackageKind& OwnKindOn(Shelf shelf);

/// The developer payload, in which the marker, the buyer and a gift's recipient travel through the store: another phone
/// of the buyer may have to finish the purchase, and another account on this one must not.
std::string PayloadOf(const PackageKind& kind, const std::string& recipient = "");
std::string RecipientInPayload(const std::string& payload);
/// False for what another account has bought.
bool IsOwnPayload(const std::string& payload);
/// Null for anything but the payload of one of the eight markers.
const PackageKind* KindInPayload(const std::string& payload);

}  // namespace shop::payment
