#include "match/core/views/cancel_game_view.h"

namespace match {

const engine::TypeOf<CancelGameView> CancelGameView::type{
    "Vorn.CancelGameView", {engine::Base<PopupView>(), engine::Field("button", &CancelGameView::button)}};

}  // namespace match
