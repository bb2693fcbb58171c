#pragma once
#include "shop/package/presenters/card_presenter.h"

/// The parts of a limited offer's card that follow its time and its count. They talk on the card's own bus.
namespace shop {

enum class TimerVisualState {
    ShowUntil,                              // over, and no turn follows
    DuringStartOffer,                       // on sale
    OfferPreview,                           // not begun
    DurationSoldOutOffer,                   // none left, and no turn follows
    OfferDurationHoldForNextIteration,      // a turn follows, but its start is unknown or due
    OfferDurationCountDownForNextIteration  // a turn follows at a known time
};

/// Counts down to the offer's start, its end or its next turn, and raises OfferStartedEvent and OfferFinishedEvent.
class ShopPackageTimerPresenter : public CardPresenter {
public:
    explicit ShopPackageTimerPresenter(CardContext& card);
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
    void ClearCountdown() { countdown_->Stop(); }
    /// For an offer that has a time window. Its start belongs to the window, its end doesn't.
    static TimerVisualState DetermineState(const ShopPackageModel& offer, foundation::DateTime now);

protected:
    virtual void OnStateChanged(TimerVisualState previous, TimerVisualState state);

private:
    void ApplyState();
    void ShowFixedText(const std::string& text);
    void ShowCountdown(const std::string& title, foundation::DateTime target);
    void ShowRemaining(foundation::TimeSpan remaining);
    void OnCountdownEnded();

    PackagePtr model_;
    engine::Ref<LimitedOfferTimerVornView> view_;
    engine::Own<Countdown> countdown_;
    TimerVisualState state_{};
};

/// Tells how many are left and which turn it is, and lowers the count with each purchase.
class RotationCountPresenter : public CardPresenter {
public:
    explicit RotationCountPresenter(CardContext& card);
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
    void OnEvent(const Event& event) override;

protected:
    void ShowRunning();
    void ShowFinished();
    void DecreaseRemainingCount();

    PackagePtr model_;
    engine::Ref<ShopPackageRotationCountVornAttributeView> view_;

private:
    void Show(const std::string& title);
    void ApplyVisualConfigs();
    int& RemainingCount() { return model_->GetAttribute<RemainingOfferCountAttribute>()->RemainingCount; }
};

class SoldOutBannerPresenter final : public CardPresenter {
public:
    explicit SoldOutBannerPresenter(CardContext& card);
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
    void OnEvent(const Event& event) override;

private:
    engine::Task<> ShowBanner();

    engine::Ref<SoldOutBannerVornView> view_;
    std::string bannerImageUrl_;
};

}  // namespace shop
