/*
 * Works out how a control that is off gets drawn, while its stored style and colour stay
 * untouched. A control turns grey only if its panel's style has a grey partner in the table. The
 * state is read anew on each call, so nothing has to be restored when the control comes on again.
 */
#include "engine/view/off_look.h"

namespace engine {
namespace {

const std::map<std::string, std::string> kGreyStyles{{"button.gold", "button.grey"},
                                                     {"button.start", "button.start.grey"}};

bool IsGrey(const Selectable& control) { return !control.interactable && control.feedback && TurnsGrey(control); }

// Half of white's sum of 3 is the limit; alpha doesn't count.
bool IsDark(const Color& color) { return color.r + color.g + color.b < 1.5; }

}  // namespace

bool TurnsGrey(const Selectable& control) {
    const auto* panel = control.GetNode().Find<Panel>();
    return panel && kGreyStyles.contains(panel->style);
}

bool IsOnGreyButton(const Graphic& graphic) {
    const auto* control = graphic.GetNode().FindAbove<Selectable>();
    return control && IsGrey(*control);
}

const std::string& ShownStyle(const Panel& panel) {
    const auto grey = kGreyStyles.find(panel.style);
    if (grey == kGreyStyles.end()) return panel.style;
    const auto* control = panel.GetNode().Find<Selectable>();
    return control && IsGrey(*control) ? grey->second : panel.style;
}

Color ShownColor(const Graphic& graphic) {
    const Color& color = graphic.color;
    return IsDark(color) && IsOnGreyButton(graphic) ? kWhite.WithAlpha(color.a) : color;
}

}  // namespace engine
