#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/views/seat_views.h"
#include "test/support/match_test.h"

namespace test {

/// Ten players sit at the table, and the match has just begun.
class FlowTest : public MatchTest {
protected:
    FlowTest() {
        TellAgain(StartMessage());  // without the banner of a new match
        loop.Run(3);
    }
    template <class T> static T& The() { return *match::MatchObjects::TryFind<T>(); }
    /// The widget at a seat, if it can be seen.
    template <class V> V* At(int seat) {
        V* view = The<match::PlayerInfoVornViewFactory>().template TryGetView<V>(seat);
        return view && view->GetNode().Active() ? view : nullptr;
    }
    /// Taps on the player at the seat.
    void TapSeat(int seat) {
        Settle();
        engine::Pointer::Tap(The<match::PlayerInfoVornViewFactory>().SeatOf(seat));
        Settle();
    }
    match::GameModel& model = The<match::GameModel>();
};

}  // namespace test
