#pragma once
#include "engine/view/button.h"
#include "match/seats/panel/definitions.h"

namespace match {

class BottomActionButtonView final : public engine::Component {
public:
    static const engine::TypeOf<BottomActionButtonView> type;
    void Setup(const BottomActionButtonDefinition& definition, engine::Callback<void()> onClick);
    void SetSelected(bool selected);
    void SetInteractable(bool interactable) { button->interactable = interactable; }

private:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Panel> background;
    engine::Ref<engine::Node> selectedGlow;
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Label> label;
    std::string normalStyle, selectedStyle;
};

/// Says what a segment is for, and fades by itself.
class BottomActionTipView final : public engine::Component {
public:
    static const engine::TypeOf<BottomActionTipView> type;
    void Show(const std::string& text, double holdDuration);
    void Hide();

private:
    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<engine::Label> label;
    double fadeInDuration = 0.18, fadeOutDuration = 0.22;
};

/// A header that opens into its buttons, one after another, and takes their place again.
class ActionSegment final : public engine::Component {
public:
    static const engine::TypeOf<ActionSegment> type;
    void Setup(const BottomActionSegmentDefinition& segment);
    BottomActionButtonView& AddChild(const BottomActionButtonDefinition& button, engine::Callback<void()> onClick);

    /// Works out which of its buttons can be used now, and closes it when none can. True when it has just become
    /// enabled.
    bool Refresh(bool isTurnActive);
    void Expand();
    void Collapse();
    /// Closed, at once.
    void StopAnimation();

    BottomActionSegmentDefinition definition;
    bool isFeatureActive = true;
    engine::Event<> expanding;

private:
    struct Child {
        engine::Ref<BottomActionButtonView> view;
        ActionButtonAvailability availability;
    };
    void Toggle();
    void Animate();
    void FinishAnimation();
    void UpdateButtons();

    engine::Ref<BottomActionButtonView> header;
    double animationDuration = 0.18;
    std::vector<Child> children;
    engine::Callback<void()> directAction;
    bool enabled = false, expanded = false, animating = false, turn_ = false;
};

}  // namespace match
