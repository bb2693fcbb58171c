/*
 * Splits the card into components that share one node tree and meet in the presenter. The
 * presenter owns the model and the time of the last render, and tells the view what to show
 * through plain values. The controller passes clicks on without knowing the offer. Setup has to
 * come first; SetPictures and SetBoughtMode can change the card afterwards, and OnFrame keeps its
 * times current.
 */
#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "shop/pages/advanced_offer/alo_model.h"
#include "shop/pages/older/package_presenters.h"

/// The card of an advanced limited offer: a presenter that decides, a view that shows, and the buttons.
namespace shop::older {

// Each call adds one more handler to its button and none can be taken off here, so connect a card
// once.
class ALOController final : public engine::Component {
public:
    static const engine::TypeOf<ALOController> type;
    void OnUserClickForPurchase(engine::Callback<void()> action) { priceButton->clicked.Add(std::move(action)); }
    void OnUserClickForHelp(engine::Callback<void()> action) { helpButton->clicked.Add(std::move(action)); }

private:
    engine::Ref<engine::Button> priceButton, helpButton;
};

// The parts are listed by name in type, so a new part needs an entry there as well. Setters that
// share a node override each other, and the last call wins.
class ALOView final : public engine::Component {
public:
    static const engine::TypeOf<ALOView> type;
    void OnCreate() override;
    void ShowOfferDetail();

    void SetTitle(const std::string& text) { titleText->SetText(text); }
    void SetOfferRibbon(const ALORibbonInfo& ribbon);
    void ShowHelpButton(bool shown) { helpInfoImage->GetNode().SetActive(shown); }
    void SetPeriod(const ALOPeriodInfo& period);
    void SetReward(const ALORewardInfo& reward);
    void SetTheme(const ALOSpriteCollection& sprites);
    void SetupSupporterPurchaseType(const std::string& slug) { supporter->Setup(slug); }

    void SetPrice(const ALOPaymentInfo& payment);
    void SetAlreadyBoughtMode();
    void SetPriceButtonInteractable(bool interactable) { priceButton->interactable = interactable; }

    void SetAvailable(bool isAvailable);
    void SetSoldOut(bool isSoldOut) { soldOutImage->SetActive(isSoldOut); }
    /// An empty text hides the counter.
    void SetQuantityLimit(const std::string& text);
    void SetTimeLimit(const std::string& title, const std::string& remainingTime);
    void SetCheckOutStore(const std::string& text);
    /// What comes after this offer; an empty title hides it.
    void SetNextOffer(const std::string& title, const std::string& detail = "");

private:
    engine::Ref<engine::Node> offerDetail, loadingMode, loadingImage, offerRibbonBadge, soldOutImage, timerBar,
        nextOffer, price, afterBuyPrice, priceBeforeDiscount;
    engine::Ref<engine::Label> titleText, rewardAmountText, periodTextField, priceText, priceBeforeDiscountText,
        currencyText, offerRibbonTextField, buttonDiscountTextField, nextOfferTitleText, nextOfferDetailText,
        remainingTimeTextField, remainingTimeTitleTextField, reviewStoreTextField, remainingQuantityText;
    engine::Ref<engine::Image> rewardImage, currencyImage, portraitImage, backgroundImage, backgroundFadeImage,
        periodsImage, buttonDiscountBadge, timerBackgroundImage, timerTitleImage, counterBackgroundImage, helpInfoImage;
    engine::Ref<engine::Button> priceButton;
    engine::Ref<SupporterBadges> supporter;
    // The images that SetAvailable dims while the offer can't be bought and brightens again when
    // it can.
    std::vector<engine::Ref<engine::Image>> unavailableAffectsImage;
};

class ALOPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ALOPresenter> type;

    /// Once for each card; it shows a spinner until then.
    void Setup(ALOModel model, engine::Callback<void(const ALOModel&)> onPurchase, const ALOSpriteCollection& sprites);
    // Setup calls this itself. Later calls can swap the pictures, but a call before Setup is lost
    // in part, since Setup replaces the model.
    void SetPictures(const ALOSpriteCollection& sprites);
    // Used by Setup for an offer that is already bought, and open to callers for one bought while
    // the card is shown.
    void SetBoughtMode();
    void OnFrame(double) override;

private:
    void RenderState();
    void RenderUnavailable();
    // Reads renderedAt_ without a check, so it may run only as part of RenderState.
    void RenderNextOffer();
    void ShowHelp();
    // Looks the view up at each call and expects to find one; a card without an ALOView can't be
    // used.
    ALOView& View() const { return *GetNode().Find<ALOView>(); }

    // The card's own copy. SetBoughtMode and SetPictures write to it, so it can differ from the
    // model given to Setup.
    ALOModel model_;
    // Takes its value from GetServerUnixTime at each render. Empty means that Setup hasn't run
    // yet, and OnFrame then does nothing.
    std::optional<std::int64_t> renderedAt_;  // Unix seconds, by the device's clock
};

}  // namespace shop::older
