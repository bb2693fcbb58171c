/*
 * Animates the inventory sheet and its tabs between two states each. The sheet slides by changing
 * the bottom padding of `slider`, while the node it covers fades the opposite way; its parts are
 * active from the start of Show until a slide out has finished. A tab blends its size, icon and
 * frames toward the selected or deselected look. New animations kill the previous one and start
 * from the values reached so far, so a change of direction midway doesn't jump.
 */
#include "inventory/screen/views/inventory_panel_vorn_view.h"

#include "engine/kernel/template.h"

using namespace engine;

namespace inventory {

void Read(const Json& from, TabVisualState& to, Node& at) {
    engine::Read(from["tabSize"], to.tabSize, at);
    engine::Read(from["iconAnchoredPosition"], to.iconAnchoredPosition, at);
    engine::Read(from["iconSize"], to.iconSize, at);
    // A missing alpha keeps the value `to` already has; in a fresh state that is a visible label
    // and frame and a hidden selected frame.
    to.labelAlpha = from.Get("labelAlpha", to.labelAlpha);
    to.frameAlpha = from.Get("frameAlpha", to.frameAlpha);
    to.selectedFrameAlpha = from.Get("selectedFrameAlpha", to.selectedFrameAlpha);
}

const TypeOf<TabViewVorn> TabViewVorn::type{
    "Features.Inventory.Framework.Views.Tab.TabViewVorn",
    {Field("layout", &TabViewVorn::layout), Field("button", &TabViewVorn::button),
     Field("iconImage", &TabViewVorn::iconImage), Field("labelText", &TabViewVorn::labelText),
     Field("labelGroup", &TabViewVorn::labelGroup), Field("frameGroup", &TabViewVorn::frameGroup),
     Field("selectedFrameGroup", &TabViewVorn::selectedFrameGroup),
     Field("deselectedState", &TabViewVorn::deselectedState), Field("selectedState", &TabViewVorn::selectedState),
     Field("duration", &TabViewVorn::duration), Field("ease", &TabViewVorn::ease)}};

void TabViewVorn::Render(const TabViewData& data) {
    iconImage->sprite = data.Icon;
    labelText->SetText(data.Label);
    // Runs the same animation as Select and Deselect, so a newly rendered tab also takes
    // `duration` to reach its look.
    Apply(data.Selected ? selectedState : deselectedState);
}

void TabViewVorn::Apply(const TabVisualState& state) {
    constexpr double kSelectedFrameSeconds = 0.1;
    // `from` is copied once, when the lambda is made. Reading `layout->min` at each step would add
    // to a value that had already moved. From a width of 100 to 140, half the way gives 120.
    const auto resize = [this, from = layout->min, to = state.tabSize](double t) {
        layout->min = from + (to - from) * t;
    };
    Node& icon = iconImage->GetNode();
    // The sequence belongs to this component, so this stops all its parts together, including
    // those that act on the icon and the groups.
    Tween::Kill(*this);
    Sequence(*this)
        .Append(Tween::Steps(*layout, duration, resize).SetEase(ease))
        .Join(Tween::Move(icon, state.iconAnchoredPosition, duration).SetEase(ease))
        .Join(Tween::Size(icon, state.iconSize, duration).SetEase(ease))
        .Join(Tween::Fade(*labelGroup, state.labelAlpha, duration).SetEase(ease))
        .Join(Tween::Fade(*frameGroup, state.frameAlpha, duration).SetEase(ease))
        .Join(Tween::Fade(*selectedFrameGroup, state.selectedFrameAlpha, kSelectedFrameSeconds).SetEase(ease));
}

const TypeOf<TabContainerVornView> TabContainerVornView::type{
    "Features.Inventory.Framework.Views.Tab.TabContainerVornView", {}};

TabViewVorn& TabContainerVornView::CreateTab() {
    // Checked before the template is built, as the new tab goes under this node.
    ViewLifetime::EnsureAlive(*this, &GetNode());
    return Templates::Build<TabViewVorn>(GetNode());
}

using Sheet = InventoryPanelVornView;

// `covered` is the one field registered as optional, hence the test in FadeCovered; `slider`,
// `panel` and `pageLoading` are used without one.
const TypeOf<InventoryPanelVornView> InventoryPanelVornView::type{
    "Features.Inventory.Framework.Views.Panel.InventoryPanelVornView",
    {Field("couponPage", &Sheet::couponPage), Field("stickerPage", &Sheet::stickerPage),
     Field("decorativePage", &Sheet::decorativePage), Field("tableItemPage", &Sheet::tableItemPage),
     Field("tabContainer", &Sheet::tabContainer), Field("closeButton", &Sheet::closeButton),
     Field("retryButton", &Sheet::retryButton), Field("darkBackground", &Sheet::darkBackground),
     Field("panel", &Sheet::panel), Field("failure", &Sheet::failure), Field("slider", &Sheet::slider),
     engine::Optional("covered", &Sheet::covered), Field("pageLoading", &Sheet::pageLoading),
     Field("shownBottomPadding", &Sheet::shownBottomPadding), Field("hiddenBottomPadding", &Sheet::hiddenBottomPadding),
     Field("animationDuration", &Sheet::animationDuration), Field("animationEase", &Sheet::animationEase),
     Field("pageLoadingDelay", &Sheet::pageLoadingDelay), Field("pageLoadingFade", &Sheet::pageLoadingFade)}};

void InventoryPanelVornView::OnCreate() {
    // Set directly, without a tween, so that the first Show has a hidden position to slide in
    // from.
    slider->bottom = hiddenBottomPadding;
    SwitchParts(false);
    closeButton->SetClick(this, [this] { Closed.Raise(); });
}

void InventoryPanelVornView::Show() {
    SwitchParts(true);
    // Lifts a lock that a save may have left on the panel.
    SetInteractable(true);
    SlideTo(shownBottomPadding);
    FadeCovered(0);
}

void InventoryPanelVornView::Hide() {
    // The parts stay active during the slide, so IsShown is still true until it ends. A Show in
    // between kills this tween through SlideTo, and with it the step that would switch the parts
    // off.
    SlideTo(hiddenBottomPadding).OnComplete(this, [this] { SwitchParts(false); });
    FadeCovered(1);
}

void InventoryPanelVornView::SetInteractable(bool interactable) {
    auto& group = panel->FindOrAdd<CanvasGroup>();
    group.interactable = group.blocks_touches = interactable;
}

void InventoryPanelVornView::SwitchParts(bool on) {
    darkBackground->SetActive(on);
    panel->SetActive(on);
}

void InventoryPanelVornView::FadeCovered(double alpha) {
    if (!covered) return;
    auto& group = covered->FindOrAdd<CanvasGroup>();
    // The fade belongs to the group and not to the slider, so SlideTo doesn't stop it. It lasts as
    // long as the slide.
    Tween::Kill(group);
    Tween::Fade(group, alpha, animationDuration);
}

Tween InventoryPanelVornView::SlideTo(double padding) {
    Tween::Kill(*slider);
    // The padding moves in whole units, cut toward zero: -12.7 becomes -12.
    const auto move = [this](double bottom) { slider->bottom = std::trunc(bottom); };
    // Starts at the present padding. A slide reversed halfway still takes the full
    // `animationDuration`, over a shorter way.
    return Tween::Number(*slider, slider->bottom, padding, animationDuration, move).SetEase(animationEase);
}

void InventoryPanelVornView::ShowPageLoading(bool visible) {
    // A repeated call must not restart the delay, or the indicator could be put off again and
    // again.
    if (visible == pageLoading->GetNode().ActiveSelf()) return;
    Tween::Kill(*pageLoading);
    pageLoading->alpha = 0;
    pageLoading->GetNode().SetActive(visible);
    // The group is active but transparent during the delay. With the default values a load of 0.1
    // seconds shows nothing, and the indicator is fully visible after 0.35.
    if (visible) Tween::Fade(*pageLoading, 1, pageLoadingFade).SetDelay(pageLoadingDelay);
}

}  // namespace inventory
