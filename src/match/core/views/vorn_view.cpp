/*
 * Picks the template for a view by where its seat lies. Of collects the names that exist, after
 * SeatForms has had its say about the base name, and For chooses among them, falling back to the
 * usual template.
 */
#include "match/core/views/vorn_view.h"

#include "engine/kernel/template.h"
#include "match/core/views/seat_forms.h"

namespace match {

const engine::TypeOf<VornView> VornView::type{"Vorn.VornView", {}};

namespace Vorn {

VornViewConfig VornViewConfig::Of(const engine::Type& view) {
    const std::string name = SeatForms::Get().TemplateFor(engine::Templates::NameFor(view));
    // An empty name marks a variant without a template, and For skips it.
    auto other = [&](const char* side) { return engine::Templates::Has(name + side) ? name + side : ""; };
    return {name, other("_Flipped"), other("_Down"), other("_Left"), other("_Right")};
}

const std::string& VornViewConfig::For(PlayerRelativePositionToBoard position) const {
    using enum PlayerRelativePositionToBoard;
    const bool right = position == NorthEast || position == East || position == SouthEast;
    const bool top = position == North, bottom = position == South;
    auto& side = top ? DownSidePrefab : right ? LeftSidePrefab : RightSidePrefab;
    // The side's own variant wins. North tries "_Down", then "_Flipped"; East tries "_Left" and
    // then goes straight to the usual one; South takes the usual one at once.
    if (!bottom && !side.empty()) return side;
    if (!bottom && !right && !FlippedViewPrefab.empty()) return FlippedViewPrefab;
    return ViewPrefab;
}

}  // namespace Vorn
}  // namespace match
