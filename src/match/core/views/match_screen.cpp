#include "match/core/views/match_screen.h"

using engine::Field;

namespace match {

const engine::TypeOf<MatchScreen> MatchScreen::type{
    "Vorn.MatchScreen",
    {Field("table", &MatchScreen::table), Field("header", &MatchScreen::header), Field("panel", &MatchScreen::panel),
     Field("footer", &MatchScreen::footer), Field("effects", &MatchScreen::effects),
     Field("announcer", &MatchScreen::announcer), Field("popups", &MatchScreen::popups),
     Field("overlay", &MatchScreen::overlay)}};

}  // namespace match
