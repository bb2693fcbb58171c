#pragma once
#include "shop/pages/offers/special_offer_manager.h"
#include "shop/pages/offers/special_offer_single_item.h"
#include "shop/payment/contract/sale_terms.h"
#include "ui/popups/base_popup.h"

namespace shop {

/// Shows an offer with its artwork and its clock, and sells it. It fetches the offer anew each time.
class Popup_SpecialOffer final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SpecialOffer> type;
    enum class Mode { Occasional, StarterPack };

    Popup_SpecialOffer& Setup(Mode mode);
    void Purchase();
    void ClosePopup() { Close({}, kCloseDelay); }

private:
    engine::Task<> Load();
    bool IsOfferRunning(const SpecialOfferData& offer) const;
    void ShowTimeEnded();
    void AnnounceEnd();
    void SetupSingleItems();
    void SetPopupData();
    engine::Task<> CountDownTo(std::int64_t end);
    engine::Task<std::optional<payment::SaleTerms>> AskForTerms();
    engine::Task<> PurchaseAsync();
    void OnPurchaseSucceeded();

    engine::Ref<engine::Node> itemsRow;
    engine::Ref<engine::Label> dayText, hourText, minuteText, realPriceText, discountedPriceText, descriptionText;
    engine::Ref<engine::Node> topSaleBadge, bottomSaleBadge, contents;
    engine::Ref<engine::Image> avatarBanner, titleImage, titleBackground, backgroundImage;
    engine::Ref<engine::Button> buyButton;
    SpecialOfferData specialOfferData_;
    Mode mode_ = Mode::Occasional;
};

/// The manager, its start-up task, and the offer's icon on the home page.
void InstallSpecialOffers();

}  // namespace shop
