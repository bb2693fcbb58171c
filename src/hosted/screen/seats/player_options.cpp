#include "hosted/screen/seats/player_options.h"

using namespace engine;

namespace hosted {

const TypeOf<SeatVeilView> SeatVeilView::type{"Features.Hosted.SeatVeilView",
                                              {Base<match::VornView>(), Field("mask", &SeatVeilView::mask)}};
const TypeOf<SeatTimerView> SeatTimerView::type{"Features.Hosted.SeatTimerView",
                                                {Base<match::VornView>(), Field("timer", &SeatTimerView::timer)}};
const TypeOf<PlayerReportContent> PlayerReportContent::type{
    "Features.Hosted.PlayerReportContent",
    {Base<match::VornView>(), Field("button", &PlayerReportContent::button),
     Field("image", &PlayerReportContent::image)}};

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

void PlayerReportContent::SetDim(bool state) {
    Tween::Kill(*image);
    Tween::Tint(*image, state ? PresenterUtility::gray : kWhite, 0.5);
}

}  // namespace hosted
