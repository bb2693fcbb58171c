#include "hosted/screen/seats/player_options.h"

#include "engine/device/store.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"

using namespace engine;
using foundation::Data;

namespace hosted {

const TypeOf<SeatVeilView> SeatVeilView::type{"Features.Hosted.SeatVeilView",
                                              {Base<match::VornView>(), Field("mask", &SeatVeilView::mask)}};
const TypeOf<SeatTimerView> SeatTimerView::type{"Features.Hosted.SeatTimerView",
                                                {Base<match::VornView>(), Field("timer", &SeatTimerView::timer)}};
const TypeOf<PlayerReportContent> PlayerReportContent::type{
    "Features.Hosted.PlayerReportContent",
    {Base<match::VornView>(), Field("button", &PlayerReportContent::button),
     Field("image", &PlayerReportContent::image), Field("cooldownOption", &PlayerReportContent::cooldownOption)}};
const TypeOf<CooldownOption> CooldownOption::type{
    "Features.Hosted.CooldownOption",
    {Field("button", &CooldownOption::button), Field("cover", &CooldownOption::cover)}};

void SeatVeilView::SetDim(bool state) {
    Tween::Kill(*mask);
    Tween::FadeRender(*mask, state ? 1 : 0, 0.2);
}

void SeatTimerView::RunColors(double seconds) {
    constexpr double kShareOfTimePerColor = 0.3;
    Tween::Kill(*this);
    timer->color = PresenterUtility::green;
    Sequence run(*this);
    for (Color color : {PresenterUtility::yellow, PresenterUtility::orange, PresenterUtility::red})
        run.Append(Tween::Tint(*timer, color, kShareOfTimePerColor * seconds));
}

void CooldownOption::Setup(std::string finishTimeKey) {
    FINISH_TIME_KEY = std::move(finishTimeKey);
    ShowTimeLeft();
}

void CooldownOption::StartCooldown() {
    if (!Data<foundation::ReportCooldownActivate>()) return;
    Preferences::Set(FINISH_TIME_KEY,
                     foundation::Utility::GetCurrentUnixTime() + Data<foundation::ReportCooldownTime>());
    ShowTimeLeft();
}

void CooldownOption::ShowTimeLeft() {
    const auto finishTime = Preferences::Int(FINISH_TIME_KEY);
    if (finishTime == 0) return;
    const double length = Data<foundation::ReportCooldownTime>();
    const double left = std::min(double(finishTime - foundation::Utility::GetCurrentUnixTime()), length);
    if (left <= 0) return;
    button->interactable = false;
    Tween::Kill(*cover);
    cover->amount = left / length;
    Tween::FillTo(*cover, 0, left).SetRealTime().OnComplete(this, [this] { button->interactable = true; });
}

void PlayerReportContent::Setup(int playerNumber, Done onReport) {
    button->SetClick(this, [onReport] { onReport(); });
    cooldownOption->Setup("REPORT_COOLDOWN_PLAYER_" + std::to_string(playerNumber));
}

void PlayerReportContent::SetDim(bool state) {
    Tween::Kill(*image);
    Tween::Tint(*image, state ? PresenterUtility::gray : kWhite, 0.5);
}

}  // namespace hosted
