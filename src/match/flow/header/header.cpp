#include "match/flow/header/header.h"

#include "match/core/link/server_clock.h"

namespace match {

const engine::TypeOf<AlivePlayersView> AlivePlayersView::type{
    "Vorn.AlivePlayersView", {engine::Base<VornView>(), engine::Field("count", &AlivePlayersView::count)}};

void AlivePlayersView::OnFrame(double) {
    if (!model_) return;
    const auto alive = int(std::ranges::count_if(model_->Players, [&](auto& player) {
        return player.first != model_->GameMasterId && model_->IsAlive(player.first);
    }));
    if (std::exchange(shown_, alive) != alive)
        count->SetText(engine::Texts::Get("match_flow.alive", {ui::NumberText(alive)}));
}

void HeaderTimerViewManager::StartTimer(DateTime startTime, DateTime endTime) {
    const DateTime now = GameplayUtility::GetDateTimeUtc();
    model_->Reanchor(now, startTime, endTime);
    auto seconds = [](auto span) { return std::chrono::duration<double>(span).count(); };
    screen_->GetOrCreate<HeaderTimerView>().PlayTimer(std::max(0.0, seconds(endTime - now)),
                                                      std::max(0.1, seconds(endTime - startTime)));
}

void HeaderDayIndicatorViewManager::PresentHeaderDayIndicator(HeaderDayIndicatorTextKey key, bool isNight,
                                                              const std::vector<std::string>& arguments) {
    auto& view = screen_->GetOrCreate<HeaderDayIndicatorView>();
    if (isNight)
        view.SetNightIndicator();
    else
        view.SetDayIndicator();
    view.SetDayIndicatorText(GetText(key, arguments));
    screen_->GetOrCreate<AlivePlayersView>();  // with the first day, the strip is complete
    screen_->GetOrCreate<HeaderTimerView>();
}

std::vector<std::string> HeaderDayIndicatorViewManager::NumberOf(int day) {
    const std::string number = ui::NumberText(day), ordinal = "match_flow.ordinal." + std::to_string(day);
    return {number, engine::Texts::Has(ordinal) ? engine::Texts::Get(ordinal) : number};
}

void HeaderDayIndicatorPresenter::Present(const BlindDayAnnouncementResponse&) {
    board_->SetTimeWithFastForward(true);
    indicator_->PresentHeaderDayIndicator(HeaderDayIndicatorTextKey::BlindDay, false);
}

}  // namespace match
