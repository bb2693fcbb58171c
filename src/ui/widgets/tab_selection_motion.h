#pragma once
#include "engine/motion/tween.h"
#include "engine/view/toggle.h"

namespace ui {

enum class TabGrowth { FromBottom, FromCentre };

/// Shows the selected tab of a bar a little larger. It is added to a tab on first use.
class TabSelectionMotion final : public engine::Component {
public:
    static const engine::TypeOf<TabSelectionMotion> type;

    double selectedScale = 1.08;
    double duration = 0.25;
    engine::Ease ease = engine::Ease::OutCubic;

    /// `tab` is any component of the tab; null does nothing.
    static void Show(engine::Component* tab, bool selected, TabGrowth growth);
    /// Shows the toggle's state now and whenever it reports a change: all that a tab of a `Tab_Bar` needs.
    static void Follow(engine::Toggle& tab, TabGrowth growth = TabGrowth::FromCentre);
    /// The first state, and any state of a hidden tab, is set without animation.
    void Show(bool isSelected);

    void OnDisable() override;

private:
    engine::Vec2 RestingScale() const;

    engine::Tween tween_;
    std::optional<bool> selected_;
};

}  // namespace ui
