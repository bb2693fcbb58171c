#pragma once
#include "shop/package/model/ports.h"
#include "shop/payment/contract/sale_terms.h"
#include "shop/util/shop_requester_result.h"

/// How the ports of a card reach the rest of the game.
namespace shop {

/// How the package was sold when it was loaded.
payment::SaleTerms TermsOf(const ShopPackageModel& package);

/// Buys a package for the player. A success also refreshes the wallet.
class PurchaseHandlerImplementation : public engine::Object, public PurchaseHandler {
public:
    explicit PurchaseHandlerImplementation(LoadingPresenter& loadingPresenter) : loadingPresenter_(&loadingPresenter) {}
    /// Fails for a cost that the payment service doesn't know.
    engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) override;
    /// Without one it uses the registered service.
    void SetPurchaseService(payment::PurchaseService& purchaseService) override;
    /// Asked before money moves.
    void SetShelf(engine::Ref<Shelf> shelf) { shelf_ = shelf; }

protected:
    enum class For { Oneself, Gift };
    engine::Task<PurchaseResultPtr> Purchase(PackagePtr shopPackage, For whom);

private:
    engine::Ref<payment::PurchaseService> purchaseService_;
    engine::Ref<LoadingPresenter> loadingPresenter_;
    engine::Ref<Shelf> shelf_;
};

/// Buys a package for the chosen recipient, once the server has said that they may receive it.
class GiftingPurchaseHandlerImplementation final : public PurchaseHandlerImplementation {
public:
    using PurchaseHandlerImplementation::PurchaseHandlerImplementation;
    engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) override {
        return Purchase(std::move(shopPackage), For::Gift);
    }
};

/// Shows a loading presenter for as long as it lives.
class LoadingGuard {
public:
    explicit LoadingGuard(LoadingPresenter& presenter) : presenter_(&presenter) { presenter.ShowLoading(); }
    LoadingGuard(const LoadingGuard&) = delete;
    ~LoadingGuard() {
        if (presenter_) presenter_->StopLoading();
    }

private:
    engine::Ref<LoadingPresenter> presenter_;
};

/// The game's loading overlay.
class MetaLoadingPresenter final : public engine::Object, public LoadingPresenter {
public:
    void ShowLoading() override;
    void StopLoading() override;

private:
    void OnRetire() override { StopLoading(); }
    bool showing_ = false;
};

/// The loading overlay of a match, which hands in the two calls.
class GamePlayLoadingPresenter final : public engine::Object, public LoadingPresenter {
public:
    GamePlayLoadingPresenter(engine::Callback<void()> show, engine::Callback<void()> hide)
        : show_(std::move(show)), hide_(std::move(hide)) {}
    void ShowLoading() override { show_(); }
    void StopLoading() override { hide_(); }

private:
    engine::Callback<void()> show_;
    engine::Callback<void()> hide_;
};

/// What the player holds. A loan doesn't count as owned.
class WalletImplementation final : public engine::Object, public Wallet {
public:
    bool IsItemInWallet(const ShopPackageItem& item) const override;
};

class MockedWallet final : public engine::Object, public Wallet {
public:
    bool IsItemInWallet(const ShopPackageItem&) const override { return false; }
};

/// Asks the server whether the player may watch a video for a reward.
struct WatchVideoAvailablityGetterRequesterImplementation {
    static engine::Task<ShopRequesterResult<CanWatchVideoDto>> SendRequest();
};

class WatchAdsAvailabilityCheckerImplementation final : public engine::Object, public WatchAdAvailablityChecker {
public:
    engine::Task<std::optional<CanWatchVideoDto>> GetCanWatchVideoAvailablity() override;
};

/// The built-in texts, for a shop without a configuration. Identifiers match in any letter case.
class MockedTextProvider final : public engine::Object, public TextProvider {
public:
    std::string GetText(const std::string& identifier) const override { return BuiltInText(identifier); }
    static std::string BuiltInText(const std::string& identifier);
};

class ServerTimeProvider final : public engine::Object, public TimeProvider {
public:
    foundation::DateTime GetCurrenctTime() const override;
};

/// The device's clock.
class MockedTimerProvider final : public engine::Object, public TimeProvider {
public:
    foundation::DateTime GetCurrenctTime() const override;
};

class ShopLoggerImplementation final : public engine::Object, public Logger {
public:
    void Log(const std::string& message) override;
    void LogError(const std::string& message) override;
};

}  // namespace shop
