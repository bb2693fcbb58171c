#pragma once
#include "engine/motion/tween.h"
#include "engine/view/indicators.h"
#include "match/core/views/match_screen.h"

namespace match {

// The strip at the top of the match: which day it is, what happens now, and how long it lasts.

/// What happens now. A new title is typed once the old one has gone, letter by letter. What follows a colon stands out.
/// Before the first day it has the header to itself.
class HeaderTitleView final : public VornView {
public:
    static const engine::TypeOf<HeaderTitleView> type;
    static constexpr auto place = &MatchScreen::header;
    void SetTitle(std::string title);
    void ResetView() override { SetTitle(""); }
    void OnCreate() override;
    void OnFrame(double) override;

private:
    engine::Task<> Type(std::string title);
    void Show(std::string text);
    engine::Ref<engine::Label> titleText;
    engine::Vec2 lowerLeft_, upperRight_;  // of its place beside the others, from the header's corners
    bool isAlone_ = true;
    std::string shown_;                               // without its tags
    std::optional<engine::Task<>> typing_, letters_;  // the whole change, and its erasing or its typing
};

/// A ring that runs empty, with the seconds that are left in it. Between two countdowns an hourglass keeps its place.
class HeaderTimerView final : public VornView {
public:
    static const engine::TypeOf<HeaderTimerView> type;
    static constexpr auto place = &MatchScreen::header;
    void PlayTimer(double remainingSeconds, double totalSeconds);
    void StopTimer();
    void ResetView() override { StopTimer(); }

private:
    void Show(double share, double totalSeconds);
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Ring> timerBg;
    engine::Ref<engine::Label> timerText;
    engine::Color fullColor{0.05f, 0.65f, 0.04f, 1}, emptyColor{0.937f, 0.02f, 0.023f, 1};
    int shown_ = -1;
};

/// The sun or the moon, and which day or night it is.
class HeaderDayIndicatorView final : public VornView {
public:
    static const engine::TypeOf<HeaderDayIndicatorView> type;
    static constexpr auto place = &MatchScreen::header;
    void SetDayIndicatorText(const std::string& text) { dayIndicatorText->SetText(text); }
    void SetDayIndicator() { Change(*dayImage, *nightImage, dayTextColor); }
    void SetNightIndicator() { Change(*nightImage, *dayImage, nightTextColor); }
    void OnCreate() override;

private:
    void Change(engine::Node& comes, engine::Node& goes, engine::Color text);
    engine::Ref<engine::Label> dayIndicatorText;
    engine::Ref<engine::Node> dayImage, nightImage;
    double transitionDuration = 0.5, moveOffset = 200;
    engine::Color dayTextColor = engine::Color::Hex(0xFFFFFF), nightTextColor = engine::Color::Hex(0xC9D6FF);
};

}  // namespace match
