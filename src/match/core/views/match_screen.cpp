/*
 * Binds the screen's places to their names and lengthens the table's parts, once per screen.
 */
#include "match/core/views/match_screen.h"

using engine::Field;

namespace match {

const engine::TypeOf<MatchScreen> MatchScreen::type{
    "Vorn.MatchScreen",
    {Field("sponsor", &MatchScreen::sponsor), Field("table", &MatchScreen::table), Field("pings", &MatchScreen::pings),
     Field("header", &MatchScreen::header), Field("panel", &MatchScreen::panel), Field("footer", &MatchScreen::footer),
     Field("effects", &MatchScreen::effects), Field("announcer", &MatchScreen::announcer),
     Field("popups", &MatchScreen::popups), Field("overlay", &MatchScreen::overlay),
     Field("tableParts", &MatchScreen::tableParts)}};

void MatchScreen::LengthenTable(double byUnits) {
    // Later calls are ignored, even with another amount.
    if (std::exchange(isTableLong_, true)) return;
    for (auto& part : tableParts) {
        part->rect.sizeDelta.y += byUnits;
        // Growing by 100 shifts a part by 50, so one placed by its middle keeps one edge and grows
        // at the other.
        part->rect.position.y -= byUnits / 2;
    }
}

}  // namespace match
