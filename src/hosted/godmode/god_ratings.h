#pragma once
#include "hosted/popups/match_popup.h"
#include "hosted/popups/report_reasons_presneter.h"

// What the players say of the game master. All of it goes to the host, and from there into the match's result.
namespace hosted {

struct RateComponent {
    /// Opens "GodReport", "GodActScore" or "GodOverallScore". `targetNumber` is a seat plus 1.
    static void Execute(const std::string& identifier, const std::string& actName = "", int targetNumber = 0);
};

/// Was that act right? A no is a report.
class Popup_GodActScore final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_GodActScore> type;

    void Setup(const std::string& actName, int targetNumber);
    void OnYesPressed();
    void OnNoPressed();

private:
    engine::Ref<engine::Label> text;
};

class Popup_GodOverallScore final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_GodOverallScore> type;

    void Setup() { HoldButtonsBack(); }
    void OnCreate() override;

private:
    engine::Ref<engine::Button> likeButton, neutralButton, dislikeButton;
};

/// Its rows are the same as those of a player's report.
using GodReportReasonsPresneter = ReportReasonsPresneter;

class Popup_GodReport final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_GodReport> type;

    void Setup();
    void SendButton();

private:
    engine::Ref<engine::Node> options;
    std::vector<int> reasonCodes;  // those of the server's reasons that it offers
    std::vector<int> aprrovedReasons_;
};

}  // namespace hosted
