#include "match/flow/phases/current_phase.h"

namespace match {

void CurrentPhase::Present(const Response&) {
    ++number_;
    announcer_->GiveWay();
    board_->GiveWay();
    for (auto& [key, rest] : std::exchange(pending_, {}))
        rest();
}

void CurrentPhase::After(engine::Task<> show, engine::Callback<void()> rest) {
    AtEnd(std::move(rest));
    RunAfter(std::move(show), lastId_).Forget();
}

engine::Task<> CurrentPhase::RunAfter(engine::Task<> show, int rest) {
    co_await show.Finished();
    if (auto open = pending_.extract(rest)) open.mapped()();
}

}  // namespace match
