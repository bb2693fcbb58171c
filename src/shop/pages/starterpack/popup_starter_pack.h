#pragma once
#include "shop/pages/starterpack/starter_pack_package_presenter.h"
#include "ui/popups/base_popup.h"

namespace shop {

class Popup_StarterPackPackageDetail;

/// All packages of the starter pack, as cards.
class Popup_StarterPack final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_StarterPack> type;
    static constexpr int INTER_APP_REWARD_MESSAGE_VIEW_COUNT_LIMIT = 3;

    Popup_StarterPack& Setup(const StarterPackRegistry& registry);
    /// Opens that package's detail, and a dialog that says that its time is short.
    void OpenReminderForStarterPack(int packageId);
    void Close() override;

private:
    enum class Step { Next, Previous };

    void OnTimerEnd(std::size_t index);
    engine::Task<> CloseAfterPurchase();
    void OpenDetail(std::size_t index);
    void StepFrom(std::size_t index, Step step);
    void OnClickToPurchase(std::size_t index);
    void Purchase(std::size_t index);

    engine::Ref<engine::Node> cardsParent;
    std::vector<StarterPackPackage> packages_;
    engine::Ref<Popup_StarterPackPackageDetail> detail_;
    engine::Ref<ui::BasePopup> message_;  // over the packages
    std::optional<engine::Task<>> purchase_;
};

/// One package, larger. Popup_StarterPack serves its buttons.
class Popup_StarterPackPackageDetail final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_StarterPackPackageDetail> type;
    void Setup(const StarterPackPackage& package);

    engine::Ref<StarterPackPackagePresentation> presentation;
    engine::Ref<engine::Button> nextPackageButton, previousPackageButton;

private:
    void ShowItems(const StarterPackPackage& package);
    engine::Task<> ShowInterAppBanner(StarterPackPackageVisual visual);

    engine::Ref<engine::Node> starterPackItemsParent, interAppBannerSection;
    engine::Ref<engine::Image> interAppBannerImage;
    engine::Ref<engine::Button> interAppBannerButton;
};

}  // namespace shop
