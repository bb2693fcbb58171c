/*
 * Fills a card in one synchronous pass: a view is created for the class that `typeid` reports for
 * the model, its attribute views are reset, and the setuppers bound to that same class run one
 * after another.
 */
#include "shop/package/presentation/view_setuppers.h"

#include "shop/package/model/package_attributes.h"
#include "shop/package/views/attribute_views.h"

namespace shop {

void ShopPackageNameAttributeViewSetupper(const ShopPackageModel& model, ShopPackageVornView& view) {
    auto* nameView = view.RetrieveAttributeView<ShopPackageNameVornViewAttribute>();
    // A missing view is an error even for a package without a name. The manager's loop catches it,
    // logs it and still returns the card.
    if (!nameView) throw std::runtime_error("the card has no view for a name");
    auto* name = model.GetAttribute<ShopPackageNameAttribute>();
    if (name) nameView->SetPackageName(name->Name);
    nameView->SetActivationState(name != nullptr);
}

std::vector<ShopPackageViewSetupper> ShopPackageSetuppersBindingBuilder::BuildSetuppers(
    std::type_index shopPackageType) const {
    const auto found = mapper.find(shopPackageType);
    return found == mapper.end() ? std::vector<ShopPackageViewSetupper>() : found->second;
}

ShopPackageVornView* ShopPackageViewManager::CreateShopPackageView(const ShopPackageModel& model,
                                                                   const ViewPlacement& placement) const {
    ShopPackageVornView* view = viewFactory_->CreateView(placement, typeid(model));
    if (!view) return nullptr;
    // Comes before the setuppers, so that the reset cannot undo what they set.
    view->ResetAttributeView();
    for (const ShopPackageViewSetupper setup : bindings_.BuildSetuppers(typeid(model))) {
        try {
            setup(model, *view);
        } catch (const std::exception& error) {
            logger_->Log(error.what());
        }
    }
    return view;
}

}  // namespace shop
