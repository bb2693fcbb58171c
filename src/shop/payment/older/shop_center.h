#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

/// The road on which the older shop page takes real money.
namespace shop::payment::older {

struct ShopPackage {
    virtual ~ShopPackage() = default;
    /// Grants the content once the package is bought.
    virtual void Apply() = 0;
};
using ShopPackagePtr = std::shared_ptr<ShopPackage>;

class CompositeShopPackage : public ShopPackage {
public:
    void Add(ShopPackagePtr package) { packages_.push_back(std::move(package)); }
    const std::vector<ShopPackagePtr>& Packages() const { return packages_; }
    void Apply() override;

private:
    std::vector<ShopPackagePtr> packages_;
};

// What is in them is the handler's business.
struct PurchaseSuccessResult {
    virtual ~PurchaseSuccessResult() = default;
};
struct PurchaseFailureResult {
    virtual ~PurchaseFailureResult() = default;
};
using OnSuccess = engine::Callback<void(const PurchaseSuccessResult&)>;
using OnFailure = engine::Callback<void(const PurchaseFailureResult&)>;

struct PurchaseHandler : engine::Object {
    virtual void Purchase(ShopPackagePtr package, OnSuccess onSuccess, OnFailure onFailure) = 0;
    virtual void RemoveListenerCallbacks() {}
};

/// A list of packages, and a purchase handler for each kind of them.
class BasicShopCenter final : public engine::Object, public foundation::Service {
public:
    template <class Result> using Observer = engine::Callback<void(ShopPackage&, const Result&)>;

    void AddPackage(ShopPackagePtr package) { packages_.push_back(std::move(package)); }
    void ClearAll() { packages_.clear(); }
    template <class T> void Clear() { std::erase_if(packages_, IsA<T>); }
    const std::vector<ShopPackagePtr>& Packages() const { return packages_; }

    /// For packages that are a T. Of several that fit, the first holds.
    template <class T> void AssignPurchaseHandler(engine::Own<PurchaseHandler> handler) {
        purchaseHandlingDataList_.push_back({IsA<T>, std::move(handler)});
    }
    template <class T> T* GetPurchaseHandlerOfType() const {
        for (const auto& data : purchaseHandlingDataList_)
            if (auto* handler = dynamic_cast<T*>(data.purchaseHandler.get())) return handler;
        return nullptr;
    }

    /// A package without a handler fails.
    void Purchase(ShopPackagePtr package, OnSuccess onSuccess, OnFailure onFailure);

    // Kept for others
    void RemovePackage(const ShopPackagePtr& package);
    template <class T> std::vector<std::shared_ptr<T>> PackagesOfType() const {
        std::vector<std::shared_ptr<T>> found;
        for (const auto& package : packages_)
            if (IsA<T>(package)) found.push_back(std::static_pointer_cast<T>(package));
        return found;
    }
    void SetPurchaseSuccessCallback(Observer<PurchaseSuccessResult> action) { globalOnPurchaseSucceeded_ = action; }
    void SetPurchaseFailureCallback(Observer<PurchaseFailureResult> action) { globalOnPurchaseFailed_ = action; }

private:
    template <class T> static bool IsA(const ShopPackagePtr& package) { return dynamic_cast<T*>(package.get()); }
    struct PurchaseHandlingData {
        bool (*isTarget)(const ShopPackagePtr&);
        engine::Own<PurchaseHandler> purchaseHandler;
    };

    std::vector<ShopPackagePtr> packages_;
    std::vector<PurchaseHandlingData> purchaseHandlingDataList_;
    Observer<PurchaseSuccessResult> globalOnPurchaseSucceeded_;
    Observer<PurchaseFailureResult> globalOnPurchaseFailed_;
};

}  // namespace shop::payment::older
