// `current NAME | STEP | STEP...`: an open game says what a restarted one would.
#include "engine/app/app.h"
#include "engine/kernel/utf8.h"
#include "test/tours/tour.h"
#include "ui/popups/popup_message.h"

namespace test {
namespace {

using Texts = std::map<std::string, int>;

constexpr double kFrame = 0.1;
constexpr const char* kBar = "Bar/Background/Home";

/// Clocks change from second to second, and friends come and go.
bool IsLive(const std::string& text) {
    static const std::vector<std::string> kUnits{"ثانیه",  "دقیقه",  "لحظاتی",    "همین حالا",
                                                 "آنلاین", "آفلاین", "درحال بازی"};
    const std::string latin = engine::utf8::LatinDigits(text);
    for (std::size_t colon = latin.find(':'); colon != latin.npos; colon = latin.find(':', colon + 1))
        if (colon > 0 && std::isdigit(static_cast<unsigned char>(latin[colon - 1]))) return true;
    return std::ranges::any_of(kUnits, [&](auto& unit) { return text.find(unit) != text.npos; });
}

/// A countdown may have a label for each unit.
bool IsClock(const engine::Label& label) {
    static const std::set<std::string> kNames{"Days", "Hours", "Minutes", "Seconds"};
    return kNames.contains(label.GetNode().name);
}

Texts ReadScreen() {
    Texts texts;
    for (auto* label : engine::World::Get().FindAll<engine::Label>()) {
        const bool isRead = label->color.a > 0 && label->OnScreen() && !label->Text().empty();
        if (isRead && !IsClock(*label) && !IsLive(label->Text())) ++texts[label->Text()];
    }
    return texts;
}

/// Zero for what is no number.
int NumberIn(const std::string& text) {
    std::string digits = engine::utf8::LatinDigits(text);
    for (std::size_t at = digits.find("٬"); at != digits.npos; at = digits.find("٬"))
        digits.erase(at, std::string("٬").size());
    return !digits.empty() && std::ranges::all_of(digits, [](unsigned char letter) { return std::isdigit(letter); })
               ? std::atoi(digits.c_str())
               : 0;
}

/// The scores of other players grow by the minute.
bool HasGrown(const std::string& score, const Texts& others) {
    constexpr int kLeastScore = 100, kMostGrowth = 3;
    const int number = NumberIn(score);
    return number >= kLeastScore && std::ranges::any_of(others, [number](auto& other) {
               return std::abs(NumberIn(other.first) - number) <= kMostGrowth;
           });
}

std::string Difference(const Texts& open, const Texts& restarted) {
    std::string difference;
    const auto list = [&](const char* title, const Texts& those, const Texts& others) {
        for (auto& [text, count] : those) {
            const auto other = others.find(text);
            const bool isMissing = other == others.end() || other->second < count;
            if (isMissing && !HasGrown(text, others)) difference += fmt::format("\n  {} [{}]", title, text);
        }
    };
    list("only the open game says", open, restarted);
    list("only the restarted game says", restarted, open);
    return difference;
}

std::size_t OpenPopups() { return foundation::Popups().GetOpenPopupCount(); }

/// Popups that the game has opened by itself, such as the daily prize, are no part of the screen below.
void CloseOffers(std::size_t ownPopups) {
    for (int popup = 0; popup < 20 && OpenPopups() > ownPopups; ++popup) {
        foundation::Popups().ClosePopup(foundation::Popups().CurrentPopup());
        RunFor(2, kFrame);
    }
}

void GoHome(Tour& tour) {
    do {
        foundation::Popups().CloseAllPopups();
        RunFor(2, kFrame);
    } while (OpenPopups() > 0);
    for (int talks = 0; talks < 3 && !tour.Sees(kBar); ++talks)
        tour.Do("back");
    tour.Do(std::string("tap ") + kBar);
    RunFor(1, kFrame);
}

class Screen {
public:
    explicit Screen(const std::string& line) {
        std::istringstream parts(line);
        std::getline(parts, name_, '|');
        name_.erase(name_.find_last_not_of(' ') + 1);
        for (std::string step; std::getline(parts >> std::ws, step, '|');)
            way_.push_back(step.substr(0, step.find_last_not_of(' ') + 1));
    }

    void Open(Tour& tour, const std::string& beforeLastStep = "") {
        for (auto& step : way_) {
            if (&step == &way_.back()) tour.Do(beforeLastStep);
            tour.Do(step);
        }
        popups_ = OpenPopups();
    }

    void CompareWithRestart(Tour& tour, const std::string& after) {
        CloseOffers(popups_);
        const Texts open = ReadScreen();
        tour.TakePicture(name_ + "_open");
        tour.Restart();
        RunFor(8, kFrame);
        GoHome(tour);
        Open(tour);
        RunFor(8, kFrame);
        CloseOffers(popups_);
        tour.TakePicture(name_ + "_restarted");
        const std::string difference = Difference(open, ReadScreen());
        if (!difference.empty()) ADD_FAILURE() << name_ << ", " << after << ":" << difference;
    }

private:
    std::string name_;
    std::vector<std::string> way_;
    std::size_t popups_ = 0;  // that belong to the screen
};

/// The world goes on while the game lies in the background.
void LetADayPass(Tour& tour) {
    engine::App::paused.Raise(true);
    RunFor(5, kFrame);
    tour.Do("skip 24.2");
    tour.Do("give 130 coin");
    RunFor(5, kFrame);
    engine::App::paused.Raise(false);
    RunFor(20, kFrame);
}

const TourStep kCurrent("current", [](Tour& tour, const std::string& line) {
    Screen screen(line);
    for (int visit = 0; visit < 2; ++visit) {  // the first may explain the screen, once
        GoHome(tour);
        screen.Open(tour);
    }
    const std::size_t popups = OpenPopups();
    const bool hasBar = tour.Sees(kBar);
    GoHome(tour);
    screen.Open(tour, "fail * = 503 unavailable");
    RunFor(10, kFrame);
    tour.Do("heal");
    RunFor(30, kFrame);
    // What has told by a message or a toast that it can't be opened is opened by another tap.
    while (auto* message = foundation::Popups().GetPopup<ui::Popup_Message>()) {
        foundation::Popups().ClosePopup(message);
        RunFor(1, kFrame);
    }
    if (OpenPopups() < popups || tour.Sees(kBar) != hasBar) {
        GoHome(tour);
        screen.Open(tour);
        RunFor(8, kFrame);
    }
    screen.CompareWithRestart(tour, "half a minute after a server's failure");
    LetADayPass(tour);
    screen.CompareWithRestart(tour, "after a day in the background");
});

}  // namespace
}  // namespace test
