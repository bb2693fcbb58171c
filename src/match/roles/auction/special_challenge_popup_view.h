#pragma once
#include "inventory/wallet/inventory_wallet_container.h"
#include "match/roles/auction/rolling_text.h"
#include "match/roles/auction/special_challenge_currency_pill.h"
#include "match/roles/auction/special_challenge_icon_view.h"
#include "match/transport/contract/challenges.h"

namespace match {

enum class SpecialChallengePopupLayout { Introduction, Short };
enum class SpecialChallengePopupTheme { Gold, Purple, Green };  // nobody owns the turn, somebody does, it is won

struct SpecialChallengePopupViewModel {
    std::vector<inventory::CurrencyReadAccess> MyInventoryCurrencies;
    std::vector<std::string> AuctionCurrencyNames;  // those that get a pill
    Inventory::Currency CurrentPrice;
    std::string DescriptionText, ShortTitleText;
    engine::Callback<void()> OnBuyClicked, OnInsufficientFundsClicked;
};

/// The speech bubble below the auction's icon: the owner, the next price, the player's money and the buy button. The
/// table stays usable around it, it closes when nothing happens for a while, and it can be opened again.
class SpecialChallengePopupView final : public VornView {
public:
    static const engine::TypeOf<SpecialChallengePopupView> type;
    static constexpr auto place = &MatchScreen::effects;
    enum class Change { AtOnce, Animated };
    struct Owner {
        int seatNumber;
        std::string displayName;
    };

    double autoHideDurationSeconds = 4;  // 0: never

    void Setup(SpecialChallengePopupViewModel viewModel);
    void SetLayout(SpecialChallengePopupLayout layout);
    /// A green popup closes by itself.
    void SetTheme(SpecialChallengePopupTheme theme, Change change);
    void SetOwnerInfo(const std::optional<Owner>& owner, Change change);
    void SetPrice(const Inventory::Currency& price, Change change);
    void SetInventory(std::vector<inventory::CurrencyReadAccess> currencies, Change change);
    void SetBuyEnabled(bool enabled) { buyButton->interactable = enabled; }
    /// Taps are ignored while a bid waits for its response, but not for ever.
    void SetBuyProcessing(bool processing);
    void RefreshAffordability();

    bool IsOpen() const { return isOpen_; }  // also while it closes
    void OpenPopup();
    void ClosePopup();
    void CloseImmediate();
    void CloseAndDestroy();

    void PlayOutbidRecoil();
    void PlayLossDip();
    void PlayCurrencyDrainToIcon(const SpecialChallengeIconView& icon, const Inventory::Currency& spent);

    void ResetView() override;
    void OnCreate() override;

private:
    void HandleBuyTap();
    bool IsAffordable() const;
    void RestartAutoHide();
    void ApplyTheme();
    void MorphToTheme();
    void SetSectionScale(double scale);
    void SlideOwnerIn();
    void FloatPriceRise(int rise);
    std::vector<inventory::CurrencyReadAccess> AuctionCurrencies() const;
    void RebuildPills();

    engine::Ref<engine::Node> contentRoot, descriptionContainer, shortTitleContainer, currenciesParent;
    engine::Ref<engine::Node> ownerSection, ownerSectionHeader;
    engine::Ref<engine::CanvasGroup> contentCanvasGroup, ownerSectionCanvasGroup, buyButtonCanvasGroup;
    engine::Ref<engine::Panel> bubbleBackgroundImage, bubbleTail, buyButtonBackgroundImage, ownerNameBoxImage;
    engine::Ref<engine::Label> descriptionText, shortTitleText, buyText;
    engine::Ref<RollingText> ownerNameText, ownerSeatNumberText;
    engine::Ref<engine::Button> buyButton;
    engine::Ref<CountingAmount> buyPriceText;
    engine::Ref<engine::Image> buyPriceCurrencyIcon;

    SpecialChallengePopupViewModel model_;
    std::vector<engine::Ref<SpecialChallengeCurrencyPill>> pills_;
    SpecialChallengePopupTheme theme_ = SpecialChallengePopupTheme::Gold;
    bool isOpen_ = false, isProcessing_ = false, destroyWhenClosed_ = false;
    engine::Tween openOrClose_, autoHide_, morph_, ownerSlide_, buyPulse_, processingTimeout_, lossDip_;
};

}  // namespace match
