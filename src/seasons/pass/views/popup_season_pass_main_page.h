#pragma once
#include "engine/view/scroll_view.h"
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"
#include "seasons/pass/views/season_pass_tier_presentation.h"
#include "ui/lists/pooled_list.h"
#include "ui/popups/base_popup.h"

namespace seasons {

/// A picture that is missing leaves the template's.
struct SeasonPassMainPageUIDto {
    engine::Task<engine::Sprite> TitleSprite, BannerSprite, CurrencySprite;
};

/// The season's levels with their rewards. It plays the score that was gained since the page was last seen.
class SeasonPassMainPagePresentation final : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassMainPagePresentation> type;
    void Setup(const SeasonPassMainPageUIDto& pictures, const SeasonPassMainPageDto& page,
               const SeasonPassMainData& data);

private:
    struct Level {
        std::vector<TierData> tiers;
        int shownScore = 0;  // the season's score as this row's bar shows it

        int Step() const { return tiers.front().step; }
        int Start() const { return tiers.front().startProgressAmount; }
        int End() const { return tiers.front().completionProgressAmount; }
        int Span() const { return End() - Start(); }
    };
    using Rows = ui::PooledList<SeasonPassTierPresentation, int>;  // of indices into levels_

    void ShowLevels(const SeasonPassMainData& data);
    void BindRow(SeasonPassTierPresentation& row, const int& level, int index, engine::Lifetime& use);
    void ShowRowBar(SeasonPassTierPresentation& row, const Level& level);
    SeasonPassTierPresentation* BuiltRowOf(const Level& level) const;
    int LevelOf(int score) const;
    void ScrollToRow(int index);
    engine::Task<> AnimateGain(int lastSeen, int score);
    engine::Task<> AnimateRows(int from, int to, int score);
    void ShowPurchaseButtons();
    void CheckEndOfSeason(foundation::DateTime reminderTime);
    void OnPurchase(SubscriptionType purchasedTier);
    void OnRewardClaimed(SubscriptionType plan, int step);
    void OpenOffer();

    engine::Ref<engine::ScrollView> scrollRect;
    engine::Ref<engine::Node> purchaseButton, upgradeButton, emptyState;
    engine::Ref<engine::Label> purchaseButtonText, seasonName;
    engine::Ref<engine::Image> titleImage, headerImage, seasonPassCurrencyImage;
    engine::Ref<SeasonPassCountdown> countdown;
    engine::Ref<SeasonPassProgressBarPresentation> progressBarPresentation;
    double rowPitch = 0;  // a row's height with its gap

    std::vector<Level> levels_;
    engine::Own<Rows> rows_;
    OwnedPlans ownedTiers_;
    engine::Tween scrolling_;
    bool isScrolledByPlayer_ = false;  // then it stays where it is
};

class Popup_SeasonPassMainPage final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SeasonPassMainPage> type;
    void Setup(const SeasonPassMainPageUIDto& pictures, const SeasonPassMainPageDto& page,
               const SeasonPassMainData& data);
    void OpenTutorialPopup();
    /// Closes once the wallet and the profile are reloaded. The back key doesn't wait for them.
    void ClosePopup();
    void OnCreate() override;
    double PreClose() override;

private:
    engine::Task<> RefreshThenClose();
    engine::Task<> MakeRoomForTheNextSeason();

    engine::Ref<SeasonPassMainPagePresentation> seasonPassMainPagePresentation;
    engine::Ref<engine::Node> closingSpinner;
    engine::Ref<engine::Component> appearance_;  // held back until the popup has opened
    bool isRefreshing_ = false;
};

class Popup_SeasonPassTutorial final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SeasonPassTutorial> type;
    void Setup(const std::string& title, const std::string& description);

private:
    engine::Ref<engine::Label> titleText, descriptionText;
};

}  // namespace seasons
