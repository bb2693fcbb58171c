#pragma once
#include <optional>

#include "foundation/services/service_locator.h"
#include "shop/package/presentation/card_services.h"
#include "shop/package/views/asset_containers.h"

namespace shop {

/// What the shop needs of the supporter banners, which lie above it. Without this service a package that sells a tier
/// shows no ribbon and no badge.
struct SupporterTiers : foundation::Service {
    /// The translated name of a support type's tier.
    virtual std::optional<std::string> FindTierLabel(const std::string& supportType) const = 0;
    virtual engine::Task<ImageAsset> GetRibbonAsset(std::string supportType) = 0;
    virtual engine::Task<ImageAsset> GetBadgeAsset(std::string supportType) = 0;
    virtual void PresentSupportInfoPanel() = 0;
    virtual void PresentSubmitSupporterPanel() = 0;
};

/// Builds a ribbon with the tier's name, and a badge that opens the panel about supporters.
class SupportSectionViewSetuperImplementation final : public engine::Object, public SupportSectionViewSetuper {
public:
    void Setup(const std::string& supportType, const ViewPlacement& purchaseTypePlacement,
               const ViewPlacement& supportTypePlacement) override;
};

class SupporterPanelOpenerImplementation final : public engine::Object, public SupporterPanelOpener {
public:
    void OpenSupporterPanel() override;
};

}  // namespace shop
