#pragma once
#include <deque>
#include <map>

#include "engine/draw/sprite.h"
#include "engine/motion/tween.h"
#include "shop/package/events/event_propagator.h"
#include "shop/package/model/shop_package_model.h"
#include "shop/package/views/view_configs.h"

namespace shop {

class ShopAttributeVornView;

/// A card: the view of one package. It is invisible until its showing animation plays.
class ShopPackageVornView final : public engine::Component {
public:
    static const engine::TypeOf<ShopPackageVornView> type;

    /// The first of its attribute views that is a T, or null.
    template <class T> T* RetrieveAttributeView() {
        for (auto& view : AttributeViews())
            if (auto* found = dynamic_cast<T*>(view.Get())) return found;
        return nullptr;
    }
    /// Ends the presenters, hides everything and gives the card the look of its template back.
    void ResetAttributeView();
    /// The card owns its presenters until it is reset or destroyed, so that none of them draws on its next package.
    void KeepPresenters(engine::Own<engine::Object> registry) { presenters_ = std::move(registry); }
    /// Lays the card out at the end of the frame, once however often it is called.
    void RebuildLayout();
    /// True at the end of the card's own motion, when those of its attribute views start. Cancelled by a reset.
    engine::Task<bool> PlayShowingAnimation();
    /// The package that it shows; null for a card in the pool.
    std::shared_ptr<const ShopPackageModel> package;
    std::type_index GetModelType() const { return PackageTypeNamed(shopModelType); }

    void OnCreate() override;
    void OnDisable() override { isRebuilding_ = false; }
    void OnDestroy() override { presenters_.reset(); }

private:
    /// What presenters may change of a node, as the template has it.
    struct NodeLook {
        engine::Ref<engine::Node> node;
        bool active = true;
        engine::Color color;
        engine::Sprite sprite;
        bool blank = false;  // a label without a text
    };

    const std::vector<engine::Ref<ShopAttributeVornView>>& AttributeViews();
    void RememberTemplateLook();
    void RestoreTemplateLook();
    engine::Task<> RebuildAtEndOfFrame();

    std::string shopModelType;
    std::vector<engine::Ref<ShopAttributeVornView>>
        vornAttributesViews;  // all below it, unless the template lists them
    double wiggleMagnitude = 0.15;
    double wiggleDuration = 0.25;
    double scaleUpDuration = 0.5;
    engine::Ease wiggleAnimationEase = engine::Ease::InSine;
    double scaleUpEndValue = 1;

    bool isRebuilding_ = false;
    engine::Own<engine::Object> presenters_;
    std::vector<NodeLook> templateLook_;
    engine::Tween showing_;
};

struct NestedLayoutRebuilder {
    /// Settles all layout groups at and below the node, now.
    static void RebuildDeepestFirst(engine::Node& root);
    /// Has the unbroken chain of groups above the node settled before the frame is drawn.
    static void RebuildLayoutAncestors(engine::Node& node);
};

/// Tells the card factories on the bus to take these cards back.
class ResetShopPackageViewEvent final : public EventWithData<std::vector<engine::Ref<ShopPackageVornView>>> {
public:
    using Views = std::vector<engine::Ref<ShopPackageVornView>>;
    explicit ResetShopPackageViewEvent(Views views) : shopPackageViewInstances_(std::move(views)) {}
    /// For the active cards at and below a node.
    static ResetShopPackageViewEvent Below(const engine::Node& root);
    const Views& GetData() const override { return shopPackageViewInstances_; }

private:
    Views shopPackageViewInstances_;
};

/// Builds cards, and keeps the returned ones for the next package of their class.
class ShopPackageVornViewFactory final : public engine::Object, public EventListener {
public:
    explicit ShopPackageVornViewFactory(EventPropagator* eventPropagator = nullptr,
                                        ShopPackageVornViewConfigContainer viewConfigContainer = {});

    /// Throws for a class without a card. Null when the card's template holds no ShopPackageVornView.
    ShopPackageVornView* CreateView(const ViewPlacement& viewPlacement, std::type_index shopPackageType);
    void ReturnView(engine::Ref<ShopPackageVornView> view, std::type_index shopPackageType);
    void ClearPool();
    void OnEvent(const Event& propagatedEvent) override;

private:
    void OnRetire() override { ClearPool(); }
    ShopPackageVornView* TakeIdleView(std::type_index shopPackageType);

    ShopPackageVornViewConfigContainer viewConfigContainer_;
    std::map<std::type_index, std::deque<engine::Ref<ShopPackageVornView>>> pool_;
    engine::Ref<engine::Node> shelf_;  // the inactive parent of the idle cards
};

}  // namespace shop
