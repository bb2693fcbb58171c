/*
 * Declares the popup that claims granted packages one by one and the view that draws a single item
 * of a package.
 */
#pragma once
#include "rewards/packages/package_claimer_service.h"
#include "ui/popups/base_popup.h"

namespace rewards {

// Draws a resource under itemParent, or an icon for a special item, with the amount beside it.
class SingleRewardItemPresenter final : public engine::Component {
public:
    static const engine::TypeOf<SingleRewardItemPresenter> type;
    void Setup(const PackageItem& item);

private:
    engine::Ref<engine::Node> itemParent;
    engine::Ref<engine::Image> rewardTypeIcon;
    engine::Ref<engine::Label> amountText;
};

/// Leads through a list of packages, each claimed with a tap.
class Popup_ClaimPackage final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_ClaimPackage> type;
    void Setup(std::vector<BasePackageType> packages);
    void OnClaimPackageButtonPressed();

private:
    engine::Task<> Claim();
    void ShowPackage(std::size_t index);

    engine::Ref<engine::Label> counterText, packageTypeText;
    engine::Ref<engine::Node> itemParent;
    std::vector<BasePackageType> packages_;
    // Position of the shown package; equal to the size of packages_ once all have been passed.
    std::size_t index_ = 0;
    // Kept after it ends, so the next tap can check whether it is still open.
    std::optional<engine::Task<>> claim_;
};

}  // namespace rewards
