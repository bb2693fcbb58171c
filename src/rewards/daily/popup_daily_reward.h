#pragma once
#include "engine/view/graphics.h"
#include "rewards/daily/daily_reward_model.h"
#include "ui/popups/base_popup.h"
#include "ui/widgets/bubble_handler.h"

namespace rewards::daily {

/// One item of a package, with its amount.
class DailyRewardItemPresentation : public engine::Component {
public:
    static const engine::TypeOf<DailyRewardItemPresentation> type;
    virtual void Setup(const RewardItem& item, const DailyReward& track);

private:
    engine::Ref<engine::Label> amountText;
};

/// Coins or gems. The larger the amount, the more of them show.
class DailyRewardCurrencyPresentation final : public DailyRewardItemPresentation {
public:
    static const engine::TypeOf<DailyRewardCurrencyPresentation> type;
    void Setup(const RewardItem& item, const DailyReward& track) override;

private:
    std::vector<engine::Ref<engine::Image>> pile;
};

/// Everything that is shown as one picture: a coupon, an avatar, a chair.
class DailyRewardCouponPresentation final : public DailyRewardItemPresentation {
public:
    static const engine::TypeOf<DailyRewardCouponPresentation> type;
    void Setup(const RewardItem& item, const DailyReward& track) override;

private:
    engine::Ref<engine::Image> picture;
};

/// What the cards of both tracks share.
class DailyRewardPackagePresenter : public engine::Component {
public:
    static const engine::TypeOf<DailyRewardPackagePresenter> type;

protected:
    void ShowState(const DailyRewardPackage& package, const DailyReward& track);
    void ShowItems(const DailyRewardPackage& package, const DailyReward& track);

    engine::Ref<engine::Label> dayLabel;

private:
    const std::string& RetrieveDailyRewardItemPresentation(RewardItemType type) const;

    engine::Ref<engine::Node> tickIcon, claimableMarker, itemParent;
    std::string coinItem, gemItem, couponItem;  // templates
};

class StreakDailyRewardPackagePresenter final : public DailyRewardPackagePresenter {
public:
    static const engine::TypeOf<StreakDailyRewardPackagePresenter> type;
    void Setup(const DailyRewardPackage& package, const DailyReward& track);
};

/// A chest on the bar. A tap shows what is in it.
class MileStoneDailyRewardPackagePresenter final : public DailyRewardPackagePresenter {
public:
    static const engine::TypeOf<MileStoneDailyRewardPackagePresenter> type;
    void Setup(const DailyReward& track, std::size_t rewardIndex);
    void OnRewardPackageClicked() { bubble->OpenMessageBubble(); }

private:
    std::vector<std::string> rewardIcons;  // each for an equal run of the cards
    engine::Ref<engine::Image> containerIcon;
    engine::Ref<ui::BubbleHandler> bubble;
};

class StreakDailyRewardPresenter final : public engine::Component {
public:
    static const engine::TypeOf<StreakDailyRewardPresenter> type;
    void Setup(const DailyReward& track);

private:
    engine::Ref<engine::Node> dayParent, finalDayParent;
};

class MileStoneDailyRewardPresenter final : public engine::Component {
public:
    static const engine::TypeOf<MileStoneDailyRewardPresenter> type;
    void Setup(const DailyReward& track);

private:
    engine::Ref<engine::Image> fill;
    engine::Ref<engine::Node> cardParent;
};

/// Both tracks, and the button that claims today's packages, which is the only way out.
class Popup_DailyReward final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_DailyReward> type;
    static constexpr double kClaimedSeconds = 0.5;  // for which the new tick shows

    void OnCreate() override;
    /// Builds both tracks anew.
    void Setup();
    void ShowTickAndClose();
    /// For when the claim has failed, or the player has waited long enough for its outcome.
    void LetPlayerClose() { SetClosable(true); }

private:
    void SetClosable(bool isClosable);

    engine::Ref<MileStoneDailyRewardPresenter> mileStones;
    engine::Ref<StreakDailyRewardPresenter> streak;
    engine::Ref<engine::Node> closeButton;
};

/// Lies on the popup's node. The claim button is away while the server is asked, and comes back after a failure.
class ClaimDailyRewardPackagesController final : public engine::Component {
public:
    static const engine::TypeOf<ClaimDailyRewardPackagesController> type;
    void ClaimRewardPackages();

private:
    engine::Task<> Claim();

    engine::Ref<engine::Node> claimButton, claiming;
};

}  // namespace rewards::daily
