#include "shop/payment/older/shop_center.h"

namespace shop::payment::older {

void CompositeShopPackage::Apply() {
    for (const auto& package : packages_)
        package->Apply();
}

void BasicShopCenter::RemovePackage(const ShopPackagePtr& package) {
    if (const auto found = std::ranges::find(packages_, package); found != packages_.end()) packages_.erase(found);
}

void BasicShopCenter::Purchase(ShopPackagePtr package, OnSuccess onSuccess, OnFailure onFailure) {
    const OnSuccess succeed(this, [this, package, onSuccess](const PurchaseSuccessResult& result) {
        package->Apply();
        onSuccess(result);
        globalOnPurchaseSucceeded_(*package, result);
    });
    const OnFailure fail(this, [this, package, onFailure](const PurchaseFailureResult& result) {
        onFailure(result);
        globalOnPurchaseFailed_(*package, result);
    });
    for (const auto& data : purchaseHandlingDataList_)
        if (data.isTarget(package)) return data.purchaseHandler->Purchase(package, succeed, fail);
    fail({});
}

}  // namespace shop::payment::older
