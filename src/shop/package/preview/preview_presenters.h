#pragma once
#include "shop/package/presenters/card_presenter.h"
#include "shop/package/views/attribute_views.h"

/// The parts that only a limited offer's preview has. They are made anew for each preview, and end with its popup.
namespace shop {

class PreviewLimitedOfferTimerVornView final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<PreviewLimitedOfferTimerVornView> type;

    void SetRemainingTimeText(std::string text) { remainingTimeText->SetText(std::move(text)); }
    void ShowCountDownTimer() { remainingTimeText->GetNode().SetActive(true); }
    void HideCountDownTimer() { remainingTimeText->GetNode().SetActive(false); }
    void SetBackgroundImage(const ImageAsset& image) { backgroundImage->sprite = image.Icon; }
    void SetTextColor(engine::Color color) { remainingTimeText->color = color; }

private:
    engine::Ref<engine::Label> remainingTimeText;
    engine::Ref<engine::Image> backgroundImage;
};

class LimitedPackagePreviewPopupBackgroundPresenter final : public CardPresenter {
public:
    using CardPresenter::CardPresenter;
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
};

/// Tells how many are left and which turn it is. It follows the timer of the card behind it, which also does the
/// counting.
class PreviewRotationCountPresenter final : public CardPresenter {
public:
    explicit PreviewRotationCountPresenter(CardContext& card) : CardPresenter(card) { ListenTo(card.bus); }
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
    void OnEvent(const Event& event) override;

private:
    std::string RunningTitle() const;

    PackagePtr model_;
    engine::Ref<ShopPackageRotationCountVornAttributeView> view_;
};

/// Counts down to the offer's start, and then to its end.
class PreviewLimitedShopPackageTimerPresenter final : public CardPresenter {
public:
    explicit PreviewLimitedShopPackageTimerPresenter(CardContext& card);
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;

private:
    void ApplyState();
    void CountDownTo(foundation::DateTime target);
    void ShowRemaining(foundation::TimeSpan remaining);

    PackagePtr model_;
    engine::Ref<PreviewLimitedOfferTimerVornView> view_;
    engine::Own<Countdown> countdown_;
};

}  // namespace shop
