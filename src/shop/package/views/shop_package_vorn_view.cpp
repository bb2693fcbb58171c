/*
 * Takes a card through its life: the factory builds it or draws it from a pool, presenters fill
 * it, the showing animation reveals it, and a reset makes it ready for another package. The first
 * reset records how the template looks, and later ones restore that record, so the first has to
 * run before a presenter changes anything. Idle cards wait under an inactive shelf node, in one
 * queue for each class of package. A ResetShopPackageViewEvent brings cards back to the factory.
 */
#include "shop/package/views/shop_package_vorn_view.h"

#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "engine/view/layout.h"
#include "shop/package/views/attribute_views.h"

using namespace engine;

namespace shop {

const TypeOf<ShopPackageVornView> ShopPackageVornView::type{
    "Shop.ShopPackageVornView",
    {Field("shopModelType", &ShopPackageVornView::shopModelType),
     Optional("vornAttributesViews", &ShopPackageVornView::vornAttributesViews),
     Field("wiggleMagnitude", &ShopPackageVornView::wiggleMagnitude),
     Field("wiggleDuration", &ShopPackageVornView::wiggleDuration),
     Field("scaleUpDuration", &ShopPackageVornView::scaleUpDuration),
     Field("wiggleAnimationEase", &ShopPackageVornView::wiggleAnimationEase),
     Field("scaleUpEndValue", &ShopPackageVornView::scaleUpEndValue)}};

void ShopPackageVornView::OnCreate() {
    // A fade that is already under way is left alone, since setting the alpha here would interfere
    // with a showing animation begun earlier.
    if (auto* group = GetNode().Find<CanvasGroup>(); group && !Tween::Moves(*group)) group->alpha = 0;
}

// A list from the template wins. Otherwise the views are gathered on first use and kept, so one
// added to the card later isn't found.
const std::vector<Ref<ShopAttributeVornView>>& ShopPackageVornView::AttributeViews() {
    if (vornAttributesViews.empty())
        for (auto* view : GetNode().FindAll<ShopAttributeVornView>())
            vornAttributesViews.push_back(view);
    return vornAttributesViews;
}

void ShopPackageVornView::ResetAttributeView() {
    // The presenters go first, so that none of them draws on the card while it is being cleared.
    presenters_.reset();
    package.reset();
    // The member is emptied before the kill, so code that runs during the kill finds no old motion
    // in it. A waiting PlayShowingAnimation ends with Cancelled.
    std::exchange(showing_, {}).Kill();
    if (auto* group = GetNode().Find<CanvasGroup>()) {
        // The fade isn't part of the sequence in showing_, so it needs its own kill. Otherwise it
        // would go on raising the alpha that is set to 0 next.
        Tween::Kill(*group);
        group->alpha = 0;
    }
    if (templateLook_.empty())
        RememberTemplateLook();
    else
        RestoreTemplateLook();
    for (auto& view : AttributeViews())
        view->ResetView();
}

void ShopPackageVornView::RememberTemplateLook() {
    // Starts at the children, so the card's own active flag isn't recorded; the factory controls
    // that one. Inactive nodes are included because presenters may switch them on.
    for (auto& child : GetNode().Children())
        child->Visit(/*inactive=*/true, [this](Node& node) {
            NodeLook look{.node = &node, .active = node.ActiveSelf()};
            if (auto* image = node.Find<Image>()) look.sprite = image->sprite;
            if (auto* label = node.Find<Label>()) {
                look.color = label->color;
                look.blank = label->Text().empty();
            }
            templateLook_.push_back(std::move(look));
        });
}

void ShopPackageVornView::RestoreTemplateLook() {
    for (const NodeLook& look : templateLook_) {
        if (!look.node) continue;
        look.node->SetActive(look.active);
        if (auto* image = look.node->Find<Image>()) image->sprite = look.sprite;
        if (auto* label = look.node->Find<Label>()) {
            label->color = look.color;
            // Only labels that were blank in the template are emptied. The others keep the text
            // they were last given.
            if (look.blank) label->SetText({});
        }
    }
}

void ShopPackageVornView::RebuildLayout() {
    // The order matters: a disabled card returns before the flag is set, so it can't block later
    // requests.
    if (!Enabled() || std::exchange(isRebuilding_, true)) return;
    WhileEnabled(RebuildAtEndOfFrame()).Forget();
}

Task<> ShopPackageVornView::RebuildAtEndOfFrame() {
    co_await EndOfFrame();
    NestedLayoutRebuilder::RebuildDeepestFirst(GetNode());
    NestedLayoutRebuilder::RebuildLayoutAncestors(GetNode());
    // Cleared last, so a request made during the rebuild is absorbed by it.
    isRebuilding_ = false;
}

Task<bool> ShopPackageVornView::PlayShowingAnimation() {
    Node& card = GetNode();
    std::exchange(showing_, {}).Kill();
    card.rect.scale = {0, 0};
    if (auto* group = card.Find<CanvasGroup>()) Tween::Fade(*group, 1, scaleUpDuration);
    // By default the card grows for 0.5 seconds and then shakes for 0.25. The fade runs beside the
    // growth. The local copy lets this call judge its own motion even after a reset or a second
    // call has replaced showing_.
    const Tween motion =
        Sequence(*this)
            .Append(Tween::Scale(card, {scaleUpEndValue, scaleUpEndValue}, scaleUpDuration))
            .Append(Tween::ShakeScale(card, wiggleMagnitude, wiggleDuration).SetEase(wiggleAnimationEase));
    showing_ = motion;
    co_await motion.Finished();
    if (!motion.Completed()) throw Cancelled();

    for (auto& view : AttributeViews())
        view->PlayShowingAnimation();
    co_return true;
}

void NestedLayoutRebuilder::RebuildDeepestFirst(Node& root) { Layout::Rebuild(root); }

void NestedLayoutRebuilder::RebuildLayoutAncestors(Node& node) {
    // Stops at the first ancestor without a LayoutGroup, even if there are more groups above it.
    for (Node* ancestor = node.Parent(); ancestor && ancestor->Find<LayoutGroup>(); ancestor = ancestor->Parent())
        Layout::Mark(*ancestor);
}

ResetShopPackageViewEvent ResetShopPackageViewEvent::Below(const Node& root) {
    const auto cards = root.FindAll<ShopPackageVornView>(/*inactive=*/false);
    return ResetShopPackageViewEvent({cards.begin(), cards.end()});
}

// The factory

ShopPackageVornViewFactory::ShopPackageVornViewFactory(EventPropagator* eventPropagator,
                                                       ShopPackageVornViewConfigContainer viewConfigContainer)
    : viewConfigContainer_(std::move(viewConfigContainer)) {
    if (eventPropagator) eventPropagator->RegisterListener(*this);
}

ShopPackageVornView* ShopPackageVornViewFactory::CreateView(const ViewPlacement& viewPlacement,
                                                            std::type_index shopPackageType) {
    Node& parent = *viewPlacement.container;
    if (auto* idle = TakeIdleView(shopPackageType)) {
        // ReturnView has already reset this card, so it only needs its new place and its active
        // flag.
        idle->GetNode().MoveTo(parent);
        idle->GetNode().SetActive(true);
        return idle;
    }

    auto* config = viewConfigContainer_.GetViewConfig(shopPackageType);
    if (!config) throw std::runtime_error("this class of package has no card");
    auto* view = Templates::Build(config->ViewPrefab, parent).Find<ShopPackageVornView>();
    // OnEvent files a returned card under the class that the card names, while CreateView looks
    // under the class asked for. If the two differ, the card waits in a queue that this request
    // never reads.
    if (view && view->GetModelType() != shopPackageType)
        errorLog("the card " + config->ViewPrefab + " names another class of package, so it will never be reused");
    return view;
}

ShopPackageVornView* ShopPackageVornViewFactory::TakeIdleView(std::type_index shopPackageType) {
    auto& idle = pool_[shopPackageType];
    // Takes the card that has waited longest, and drops entries whose card no longer exists.
    while (!idle.empty()) {
        const Ref<ShopPackageVornView> view = idle.front();
        idle.pop_front();
        if (view) return view.Get();
    }
    return nullptr;
}

void ShopPackageVornViewFactory::ReturnView(Ref<ShopPackageVornView> view, std::type_index shopPackageType) {
    // A card that already lies on the shelf is ignored, so returning it twice can't queue it twice
    // and give it to two packages.
    if (!view || view->GetNode().Parent() == shelf_.Get()) return;
    if (!shelf_) {
        shelf_ = &World::Get().Root().AddChild("IdleShopCards");
        shelf_->SetActive(false);
    }
    view->GetNode().SetActive(false);
    view->ResetAttributeView();
    view->GetNode().MoveTo(*shelf_);
    pool_[shopPackageType].push_back(view);
}

void ShopPackageVornViewFactory::ClearPool() {
    // Destroying the shelf takes the idle cards under it along, so the queues have to be emptied
    // too. With shelf_ null, the next return builds a new one.
    if (shelf_) std::exchange(shelf_, nullptr)->Destroy();
    pool_.clear();
}

void ShopPackageVornViewFactory::OnEvent(const shop::Event& propagatedEvent) {
    auto* reset = propagatedEvent.As<ResetShopPackageViewEvent>();
    if (!reset) return;
    for (auto& view : reset->GetData())
        if (view) ReturnView(view, view->GetModelType());
}

}  // namespace shop
