#pragma once
#include <functional>

#include "engine/draw/color.h"
#include "foundation/util/date_time.h"
#include "shop/pages/packages/package_dtos.h"
#include "shop/pages/sections/section_data.h"

namespace shop {

/// In what the server's lists differ.
struct PackageFormat {
    enum class NewBadge { None, Shop, AdvanceOffer };

    bool itemKindFromPackage = false;  // the package's type says what its items are, not their currency's
    bool requiresItems = false;
    bool framesItems = false;  // items are sorted, and carry the looks of their frames
    bool readsBonus = false;
    bool readsLoans = true;
    bool readsBackground = true;
    bool readsGiftability = true;
    bool namesBadge = false;             // the badge is identified by its name, not its id
    NewBadge newBadge = NewBadge::None;  // which live notification marks it as unseen
};

inline constexpr PackageFormat kSectionFormat{
    .itemKindFromPackage = true, .readsBonus = true, .newBadge = PackageFormat::NewBadge::Shop};
inline constexpr PackageFormat kLimitedOfferFormat{
    .requiresItems = true, .framesItems = true, .namesBadge = true, .newBadge = PackageFormat::NewBadge::AdvanceOffer};
inline constexpr PackageFormat kReceivedGiftFormat{
    .requiresItems = true, .readsBackground = false, .readsGiftability = false};
inline constexpr PackageFormat kInGameFormat{
    .readsLoans = false, .namesBadge = true, .newBadge = PackageFormat::NewBadge::AdvanceOffer};

/// Turns the server's package into attributes: id, costs, items, badges and looks.
class ShopPackageAttributeAdapter {
public:
    explicit ShopPackageAttributeAdapter(PackageFormat format) : format_(format) {}

    /// Throws for a package that can't be shown.
    void AddAttributes(const ShopPackageDto& dto, ShopPackageModel& package) const;
    /// A currency, daily or limited model by the package's type; null for the other types. Throws as above.
    PackagePtr CreateModel(const ShopPackageDto& dto) const;

private:
    PackageFormat format_;
};

struct LimitedOfferShopPackageAttributesAdapter : ShopPackageAttributeAdapter {
    LimitedOfferShopPackageAttributesAdapter() : ShopPackageAttributeAdapter(kLimitedOfferFormat) {}
};
struct InGameShopPackageAttributesAdapter : ShopPackageAttributeAdapter {
    InGameShopPackageAttributesAdapter() : ShopPackageAttributeAdapter(kInGameFormat) {}
};

/// Appends what `convert` returns, unless that is null. If it throws, the error is logged and the package left out.
void TryAddPackage(Packages& packages, const std::function<PackagePtr()>& convert);

/// Both adapters return the packages by priority, and leave out those that can't be converted.
struct CurrencyAndRotationalShopPackageModelAdapter {
    static Packages CreateModel(CurrencyAndRotationalShopPackagesDto dto);
};
struct LimitedOfferShopPackageModelAdapter {
    static Packages CreateModel(LimitedOfferShopPackagesDto dto);
};

struct ColorToHexConvertor {
    /// "RRGGBB", with or without "#". Any other length gives the empty colour; other characters throw.
    static engine::Color HexToColor(std::string_view text);
};

/// Reads "3 04:00:00" and "04:00:00". Nothing for any other text, and for no time at all.
std::optional<foundation::TimeSpan> ParseLoanDuration(const std::string& text);

}  // namespace shop
