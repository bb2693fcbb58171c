#pragma once
#include "foundation/data/data_manager.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "shop/payment/service/payment_system.h"
#include "test/support/home_test.h"
#include "test/support/recording_device.h"

namespace shop::payment {

/// A player at home, and the practice server's books.
class PaymentTest : public test::HomeTest {
protected:
    static constexpr int kGems = 30;  // in GemsForMoney

    void SetUp() override {
        ComeHome();
        player = me;
        gemsAtFirst = Amount("gem");
    }

    template <class Type = CurrencyPackageType>
    static PackagePtr Package(int id, std::shared_ptr<const Cost> cost, std::string sku = "",
                              std::map<std::string, int> goods = {}) {
        return std::make_shared<ShopPackageModel>(
            ShopPackageIdAttribute{.Id = id}, ShopPackageCostAttribute{.Cost = cost}, Type(),
            ShopPackageSkuAttribute{.Sku = sku}, ShopPackageGoodsAttribute{.amounts = std::move(goods)});
    }
    template <class Type = CurrencyPackageType> static PackagePtr GemsForMoney() {
        return Package<Type>(1, std::make_shared<CostWithRealCash>(44900), "gem_30", {{"gem", kGems}});
    }
    static engine::Task<PurchaseResultPtr> Buy(PackagePtr package) {
        return foundation::ServiceLocator::Find<PaymentSystem>().PurchaseAsync(std::move(package));
    }
    bool Succeeds(const engine::Task<PurchaseResultPtr>& purchase) {
        return Result(purchase)->Is<PurchaseSuccessResult>();
    }
    void TapWhenThere(const std::string& control) {
        ASSERT_TRUE(RunUntil([&] { return Has(control); })) << control << log;
        Settle();
        Tap(control);
    }

    std::int64_t Amount(const std::string& currency) { return server.players.Amount(player, currency); }
    std::int64_t GemsGained() { return Amount("gem") - gemsAtFirst; }
    bool ShowsServersWallet() {
        auto& wallet = foundation::ServiceLocator::Find<inventory::InventoryWalletContainer>();
        return RunUntil(
            [&] { return wallet.AmountOf("gem") == Amount("gem") && wallet.AmountOf("coin") == Amount("coin"); });
    }
    /// The states of the player's payments, oldest first: "refunded consumed".
    std::string Payments() {
        std::string states;
        const engine::Json payments = server.store.Get(player, "payments");
        if (payments.IsNull()) return states;
        for (auto& [token, payment] : payments.Members())
            states += (states.empty() ? "" : " ") + payment["state"].String();
        return states;
    }

    test::RecordingDevice device;
    std::int64_t player = 0, gemsAtFirst = 0;
};

}  // namespace shop::payment
