#include "match/flow/header/header_views.h"

#include "match/flow/header/typed_text.h"
#include "match/roles/popups/gameplay_popup_view.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {
namespace {

constexpr double kSecondsPerTitleLetter = 0.05;

/// Titles have players' names in them, which must not be read as tags.
std::string WithoutTags(std::string_view text) {
    std::string safe;
    for (char letter : text)
        safe += letter == '<' ? "<noparse><</noparse>" : std::string(1, letter);
    return safe;
}

}  // namespace

const TypeOf<HeaderTitleView> HeaderTitleView::type{
    "Vorn.HeaderTitleView", {Base<VornView>(), Field("titleText", &HeaderTitleView::titleText)}};
const TypeOf<HeaderTimerView> HeaderTimerView::type{
    "Vorn.HeaderTimerView",
    {Base<VornView>(), Field("content", &HeaderTimerView::content), Field("timerBg", &HeaderTimerView::timerBg),
     Field("timerText", &HeaderTimerView::timerText), Field("fullColor", &HeaderTimerView::fullColor),
     Field("emptyColor", &HeaderTimerView::emptyColor)}};
const TypeOf<HeaderDayIndicatorView> HeaderDayIndicatorView::type{
    "Vorn.HeaderDayIndicatorView",
    {Base<VornView>(), Field("dayIndicatorText", &HeaderDayIndicatorView::dayIndicatorText),
     Field("dayImage", &HeaderDayIndicatorView::dayImage), Field("nightImage", &HeaderDayIndicatorView::nightImage),
     Field("transitionDuration", &HeaderDayIndicatorView::transitionDuration),
     Field("moveOffset", &HeaderDayIndicatorView::moveOffset),
     Field("dayTextColor", &HeaderDayIndicatorView::dayTextColor),
     Field("nightTextColor", &HeaderDayIndicatorView::nightTextColor)}};

void HeaderTitleView::SetTitle(std::string title) {
    if (typing_) typing_->Stop();
    if (letters_) letters_->Stop();
    typing_ = Type(std::move(title));
}

void HeaderTitleView::OnCreate() {
    Rect& place = titleText->GetNode().rect;
    lowerLeft_ = place.position - place.sizeDelta * place.pivot;
    upperRight_ = lowerLeft_ + place.sizeDelta;
    place.SetOffsets({}, {});
    titleText->style.align = Align::Center;
}

void HeaderTitleView::OnFrame(double) {
    if (!isAlone_ || !GetNode().Parent()->FindBelow<HeaderDayIndicatorView>()) return;
    isAlone_ = false;
    titleText->GetNode().rect.SetOffsets(lowerLeft_, upperRight_);
    titleText->style.align = Align::Start;
}

Task<> HeaderTitleView::Type(std::string title) {
    const Callback<void(std::string)> show{this, &HeaderTitleView::Show};
    co_await letters_.emplace(EraseText(shown_, kSecondsPerTitleLetter, show));
    letters_ = TypeText(title, kSecondsPerTitleLetter, show);
}

void HeaderTitleView::Show(std::string text) {
    shown_ = std::move(text);
    std::string tagged = WithoutTags(shown_);
    const auto colon = tagged.find(": ");
    const bool hasName = colon != std::string::npos;
    if (hasName) tagged.insert(colon + 2, "<b><color=#6BF0B6>");
    titleText->style.maxLines = hasName ? 1 : 2;
    titleText->SetText(std::move(tagged));
}

void HeaderTimerView::PlayTimer(double remainingSeconds, double totalSeconds) {
    StopTimer();
    if (remainingSeconds <= 0) return;
    content->SetActive(true);
    const double share = std::min(1.0, remainingSeconds / totalSeconds);
    Show(share, totalSeconds);
    Tween::Number(*timerBg, share, 0, remainingSeconds, [this, totalSeconds](double now) { Show(now, totalSeconds); })
        .SetEase(Ease::Linear)
        .SetRealTime()
        .OnComplete(this, [this] { StopTimer(); });
}

void HeaderTimerView::StopTimer() {
    Tween::Kill(*timerBg);
    shown_ = -1;
    content->SetActive(false);
}

void HeaderTimerView::Show(double share, double totalSeconds) {
    timerBg->amount = share;
    // A dialog has digits of its own, which it rounds the other way.
    const auto* dialog = GetNode().FindAbove<MatchScreen>()->popups->FindBelow<GameplayPopupView>();
    const bool counted = dialog && dialog->CountsDown();
    timerText->GetNode().SetActive(!counted);
    content->At("Hourglass").SetActive(counted);
    timerBg->color = Color::Mix(emptyColor, fullColor, share);
    const int seconds = int(std::ceil(share * totalSeconds - 1e-6));
    if (std::exchange(shown_, seconds) != seconds) timerText->SetText(ui::NumberText(seconds));
}

void HeaderDayIndicatorView::OnCreate() {
    for (auto& image : {dayImage, nightImage})
        image->rect.position.y = moveOffset;
}

void HeaderDayIndicatorView::Change(Node& comes, Node& goes, Color text) {
    dayIndicatorText->color = text;
    Tween::Kill(comes);
    Tween::Kill(goes);
    Tween::MoveY(goes, -moveOffset, transitionDuration).SetEase(Ease::InOutCubic);
    comes.rect.position.y = moveOffset;
    Tween::MoveY(comes, 0, transitionDuration).SetEase(Ease::OutBack);
}

}  // namespace match
