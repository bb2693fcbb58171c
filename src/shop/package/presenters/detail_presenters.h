#pragma once
#include "shop/package/presenters/card_presenter.h"

/// The parts of a card that describe its package: background, badges, name, amount, info button and supporter tier.
namespace shop {

/// A presenter whose picture comes from one of several containers.
class PicturePresenter : public CardPresenter {
public:
    PicturePresenter(CardContext& card, RemoteSpriteAssetContainer& pictures)
        : CardPresenter(card), pictures_(&pictures) {}

protected:
    engine::Task<ImageAsset> LoadOwn(const std::string& url) const {
        return pictures_->GetAsset(url.empty() ? std::nullopt : std::optional(url));
    }

private:
    engine::Ref<RemoteSpriteAssetContainer> pictures_;
};

/// `Base` with the pictures of that container.
template <class Base, class Container> struct WithPictures final : Base {
    explicit WithPictures(CardContext& card) : Base(card, *card.assetProvider->GetAssetContainer<Container>()) {}
};

class BackgroundPresenter : public PicturePresenter {
public:
    using PicturePresenter::PicturePresenter;
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
    bool DecidesLayout() const override { return true; }

private:
    engine::Task<> ReplaceAfter(engine::Task<ImageAsset> picture, ShopPackageBackgroundVornViewAttribute& background);
};
using CurrencyPackageBackgroundPresenter = WithPictures<BackgroundPresenter, CurrencyPackageBackgroundAssetContainer>;
using DailyPackageBackgroundPresenter = WithPictures<BackgroundPresenter, DailyPackageBackgroundAssetContainer>;
using LimitedPackageBackgroundPresenter = WithPictures<BackgroundPresenter, LimitedPackageBackgroundAssetContainer>;

class CornerBadgePresenter : public PicturePresenter {
public:
    using PicturePresenter::PicturePresenter;
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
};
using BadgePresenter = WithPictures<CornerBadgePresenter, BadgeAssetContainer>;
using LimitedPackageBadgePresenter = WithPictures<CornerBadgePresenter, LimitedPackageBadgeAssetContainer>;

/// The percentage that a discount saves, as long as the package can be bought.
class DiscountBadgePresenter final : public CardPresenter {
public:
    explicit DiscountBadgePresenter(CardContext& card);
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
    void OnEvent(const Event& event) override;
    /// Rounded down; 0 for a list price below 1.
    static int PercentSaved(int listPrice, int discountedPrice);

private:
    engine::Task<> Show(engine::Lifetime& whileWanted);
    void Hide();
    bool IsOwnedAndUsedUp() const;

    PackagePtr model_;
    engine::Ref<DiscountBadgeVornViewAttribute> view_;
    engine::Lifetime showing_{this};
};

/// Marks an unseen package, and lists its card for the page to scroll to.
class ShopPackageNotificationPresenter final : public Presenter {
public:
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;

private:
    void OnRetire() override;
    engine::Ref<engine::Node> listedCard_;
};

class ShopPackageInfoPresenter final : public CardPresenter {
public:
    using CardPresenter::CardPresenter;
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
};

class ShopPackageNamePresenter final : public Presenter {
public:
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
};

/// The amount of the first item; golden, beside the plain amount, when it includes a bonus.
class CurrencyItemAmountPresenter final : public CardPresenter {
public:
    using CardPresenter::CardPresenter;
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
};

/// The ribbon and the badge of a supporter package.
class PreviewPopupSupportPresenter : public CardPresenter {
public:
    using CardPresenter::CardPresenter;
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;

protected:
    PackagePtr model_;
};

/// The same on a card, whose purchase opens the supporter panel unless it was a gift.
class SupportPresenter final : public PreviewPopupSupportPresenter {
public:
    explicit SupportPresenter(CardContext& card);
    void OnEvent(const Event& event) override;
};

}  // namespace shop
