#pragma once
#include "engine/view/graphics.h"
#include "rewards/wheel/lucky_wheel_manager.h"
#include "ui/popups/base_popup.h"

namespace rewards {

/// One slice of the wheel.
class RewardPackagePresenter final : public engine::Component {
public:
    static const engine::TypeOf<RewardPackagePresenter> type;
    void Setup(const RewardsListDto& reward);

private:
    engine::Ref<engine::Label> rewardAmount;
    engine::Ref<engine::Label> textOnly;  // shows on a slice without a picture
    engine::Ref<engine::Image> rewardImage;
};

/// The pointer over the wheel, which each peg pushes aside.
class MarkerCollisionSoundPresenter final : public engine::Component {
public:
    static const engine::TypeOf<MarkerCollisionSoundPresenter> type;
    void OnFrame(double) override;

private:
    engine::Ref<engine::Node> wheel;
};

/// The video that pays for a spin.
class LuckywheelAdPresenter final : public engine::Object {
public:
    /// True when it was watched to its end; otherwise the player is told why there is no spin.
    engine::Task<bool> Show();
};

class Popup_LuckyWheelPresenter final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_LuckyWheelPresenter> type;
    /// The angle at which a slice rests under the marker.
    static double StopAngle(std::size_t slice);

    void Setup();
    void OnSpinMarkerClick();
    void OnDestroy() override;
    using BasePopup::Close;
    /// Ignored during the video and while the wheel turns.
    void Close() override;

private:
    engine::Task<> CountDown();
    engine::Task<> WatchAdAndSpin();
    engine::Task<> Spin(std::size_t slice);
    void ShowWithoutPrize(const WheelSpin& spin);

    enum class Phase { Rest, Video, Request, Turn };
    std::vector<engine::Ref<RewardPackagePresenter>> rewardsPackageList;
    engine::Ref<engine::Label> nextAvailableSpinTimeText;
    engine::Ref<engine::Label> hint;
    engine::Ref<engine::Button> spinButton;
    engine::Ref<engine::Node> wheel;
    engine::Own<LuckywheelAdPresenter> luckywheelAdPresenter_ = engine::Make<LuckywheelAdPresenter>();
    Phase phase_ = Phase::Rest;
    std::optional<RewardsListDto> untoldPrize_;  // while the wheel turns
};

/// Shows one prize of the wheel, to be confirmed.
class Popup_ClaimLuckyWheelReward final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_ClaimLuckyWheelReward> type;
    void Setup(const std::string& rewardImageId, int amount, engine::Callback<void()> onConfirm);
    void OnConfirmClick();

private:
    engine::Ref<engine::Image> rewardImage;
    engine::Ref<engine::Label> rewardAmount;
    engine::Callback<void()> onConfirm_;
};

}  // namespace rewards
