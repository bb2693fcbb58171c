#pragma once
#include "engine/view/scroll_view.h"
#include "ui/util/frame_step.h"

namespace ui {

/// How the row of a list appears: it grows a little past its size while it fades in.
struct ListAppearAnimation {
    static constexpr float Duration = 0.25f;
    static constexpr float HiddenScale = 0.85f;
    static constexpr float StaggerStep = 0.03f;
    static constexpr int MaxStagger = 18;
    /// Rows that come together follow one another; the wait stops growing after a while.
    static float StaggerDelay(int order) { return float(std::min(order, MaxStagger)) * StaggerStep; }
    /// Sets the row's state at progress `t`, from 0 to 1; without a group only its size changes.
    static void Apply(engine::Node& target, engine::CanvasGroup* group, double t);
};

/// Lies on a scroll view: rows that come into view play that animation, one after another when the list opens or
/// changes.
class ListItemsAppearAnimator final : public engine::Component {
public:
    static const engine::TypeOf<ListItemsAppearAnimator> type;
    engine::Ref<engine::Node> itemsParent;  // the scroll view's content unless set

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void AfterFrame(double seconds) override;

private:
    struct Item {
        engine::Ref<engine::Node> row;
        engine::Ref<engine::CanvasGroup> group;  // none when the row has one of its own: its opacity is its owner's
        bool shown = false;
        bool appearing = false;
        double delay = 0;
        double elapsed = 0;
    };
    void SyncItems();
    void Evaluate(bool stagger);
    void Step(double seconds);
    static void Restore(Item& item);
    static void SetHidden(Item& item);

    static constexpr int SweepInterval = 15;  // frames between periodic visibility checks
    engine::Ref<engine::ScrollView> scrollRect;
    std::unordered_map<const engine::Node*, Item> items;
    int frame_ = 0;
    int evaluateOnFrame = -1;  // when the next staggered check is due; -1 for none
    bool animating = false;
    bool itemsChanged_ = false;
    FrameStep step_;
};

}  // namespace ui
