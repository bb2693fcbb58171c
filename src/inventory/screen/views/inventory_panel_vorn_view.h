#pragma once
#include "engine/view/layout.h"
#include "inventory/screen/views/page_views.h"

namespace inventory {

struct TabViewData {
    std::string Label;
    engine::Sprite Icon;
    bool Selected = false;
};

/// One of a tab's two looks.
struct TabVisualState {
    engine::Vec2 tabSize, iconAnchoredPosition, iconSize;
    double labelAlpha = 1, frameAlpha = 1, selectedFrameAlpha = 0;
};
void Read(const engine::Json& from, TabVisualState& to, engine::Node& at);

class TabViewVorn final : public engine::Component {
public:
    static const engine::TypeOf<TabViewVorn> type;

    void Render(const TabViewData& data);
    void Bind(engine::Callback<void()> clicked) { button->clicked.Add(std::move(clicked)); }
    void Select() { Apply(selectedState); }
    void Deselect() { Apply(deselectedState); }

    engine::Ref<engine::LayoutElement> layout;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> iconImage;
    engine::Ref<engine::Label> labelText;
    engine::Ref<engine::CanvasGroup> labelGroup, frameGroup, selectedFrameGroup;
    TabVisualState deselectedState, selectedState;
    double duration = 0.25;
    engine::Ease ease = engine::Ease::OutCubic;

private:
    void Apply(const TabVisualState& state);
};

class TabContainerVornView final : public engine::Component {
public:
    static const engine::TypeOf<TabContainerVornView> type;
    TabViewVorn& CreateTab();
};

/// The sheet that slides in over the profile. Its close button only raises `Closed`; the presenter hides it.
class InventoryPanelVornView final : public engine::Component {
public:
    static const engine::TypeOf<InventoryPanelVornView> type;

    /// The last of these two calls wins, also during a slide.
    void Show();
    void Hide();
    bool IsShown() const { return panel->ActiveSelf(); }
    /// A short load never shows the indicator.
    void ShowPageLoading(bool visible);
    void ShowFailure(bool visible) { failure->SetActive(visible); }
    /// Off while the changes are being saved.
    void SetInteractable(bool interactable);
    void OnCreate() override;

    engine::Event<> Closed;

    engine::Ref<CouponPageVornView> couponPage;
    engine::Ref<StickerPageVornView> stickerPage;
    engine::Ref<DecorativePageVornView> decorativePage;
    engine::Ref<TableItemPageVornView> tableItemPage;
    engine::Ref<TabContainerVornView> tabContainer;
    engine::Ref<engine::Button> closeButton, retryButton;
    engine::Ref<engine::Node> darkBackground, panel, failure;
    engine::Ref<engine::Node> covered;            // fades out while the panel lies over it; optional
    engine::Ref<engine::HorizontalGroup> slider;  // its bottom padding moves the panel
    engine::Ref<engine::CanvasGroup> pageLoading;
    double shownBottomPadding = 0;
    double hiddenBottomPadding = -300;
    double animationDuration = 0.3;
    engine::Ease animationEase = engine::Ease::OutCubic;
    double pageLoadingDelay = 0.15;
    double pageLoadingFade = 0.2;

private:
    engine::Tween SlideTo(double padding);
    void SwitchParts(bool on);
    void FadeCovered(double alpha);
};

}  // namespace inventory
