#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "ui/loading/loading_overlay.h"

namespace shop::payment::billing {

enum class Store { CafeBazaar, Myket };

struct StoreProduct {
    std::string productId, title, description;
    std::string price;  // as the store shows it: "۴۵,۰۰۰ تومان"
};

struct StorePurchase {
    std::string productId, purchaseToken, developerPayload;
    FIELDS(kRequired, (productId, "sku"), (purchaseToken, "token"), kOptional, (developerPayload, "payload"))
};

/// A value, or the store's error text.
template <class T> struct StoreReply {
    std::optional<T> value;
    std::string error;
};

/// An app store's in-app billing. A purchase stays with the store until it is consumed, and until then the product
/// can't be bought again.
class StoreBilling : public engine::Object, public foundation::Service {
public:
    static constexpr const char* kCancelled = "User canceled. (response: -1005)";

    virtual engine::Task<bool> Initialize(std::string billingKey) = 0;
    virtual engine::Task<StoreReply<std::vector<StoreProduct>>> QueryProducts(Store store,
                                                                              std::vector<std::string> productIds) = 0;
    virtual engine::Task<StoreReply<std::vector<StorePurchase>>> QueryUnconsumed() = 0;
    virtual engine::Task<StoreReply<StorePurchase>> Purchase(std::string productId, std::string developerPayload) = 0;
    virtual engine::Task<StoreReply<StorePurchase>> Consume(std::string productId) = 0;
};
inline StoreBilling& Billing() { return foundation::ServiceLocator::Find<StoreBilling>(); }

/// Stands where the stores' plugins would: a sheet that takes practice money. The practice server keeps its books.
class PracticeStoreBilling final : public StoreBilling {
public:
    enum class Connection { Ready, NotSupported, Silent };
    Connection connection = Connection::Ready;  // for the development console and for tests

    engine::Task<bool> Initialize(std::string billingKey) override;
    engine::Task<StoreReply<std::vector<StoreProduct>>> QueryProducts(Store store,
                                                                      std::vector<std::string> productIds) override;
    engine::Task<StoreReply<std::vector<StorePurchase>>> QueryUnconsumed() override;
    engine::Task<StoreReply<StorePurchase>> Purchase(std::string productId, std::string developerPayload) override;
    engine::Task<StoreReply<StorePurchase>> Consume(std::string productId) override;
};

/// Shows the loading overlay for as long as it lives, unless somebody else is showing it.
class ConnectingOverlay {
public:
    ConnectingOverlay();

private:
    std::optional<ui::Loading> loading_;
};

}  // namespace shop::payment::billing
