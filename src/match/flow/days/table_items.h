#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/flow.h"

namespace match {

/// Who brought several things to the table shows another one each day.
class RotationalCosmeticItemsPresenter final : public engine::Object {
public:
    void Present(const DayAnnouncementResponse& day) {
        if (day.Day > 1) Rotate(day.Day).Forget();
    }
    void Present(const InsomniaAdvanceDayResponse& advance) { Rotate(advance.Day).Forget(); }

private:
    engine::Task<> Rotate(int day);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
