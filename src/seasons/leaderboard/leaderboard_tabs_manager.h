#pragma once
#include "seasons/leaderboard/leaderboard_content_per_type_controller.h"
#include "ui/navigation/single_page_controller.h"

namespace seasons {

/// The tabs, one for each board and one for the supporters, and the panel of the chosen one.
class LeaderboardPanelController final : public engine::Component {
public:
    static const engine::TypeOf<LeaderboardPanelController> type;
    /// Daily, weekly, monthly, all-time, others: from the right of the bar to its left.
    static std::vector<LeaderboardType> SortLeaderboardTypesList(std::vector<LeaderboardType> types);

    void OnCreate() override;
    /// The page is active also while another one is shown.
    void SetShown(bool isShown);
    void OnInformationButtonPressed();

private:
    struct LeaderboardTabController {
        std::string GetName() const { return board ? board->GetName() : "boards.Supporter"; }

        std::optional<LeaderboardType> board;  // none: the supporters
        engine::Ref<engine::Toggle> toggle;
        engine::Ref<engine::Node> content;  // built when the tab is first chosen
    };

    /// Builds the tabs on the first visit, and again when a period has ended or the supporters are switched on or off:
    /// their configuration may come late.
    void GetLeaderboardTypes();
    bool IsDue() const;
    engine::Task<bool> LoadTypes();
    void InstantiateLeaderboardTypes(std::vector<LeaderboardType> types);
    void AddTab(std::optional<LeaderboardType> board);
    void ShowTab(std::size_t index);
    LeaderboardContentPerTypeController* ChosenBoard() const;

    engine::Ref<engine::ToggleGroup> leaderboardTabParent;
    engine::Ref<engine::Node> contentParent;
    engine::Ref<ui::ListView> status;  // shows that the list of boards is loading, is empty or has failed
    std::vector<LeaderboardTabController> tabs_;
    std::optional<std::size_t> chosen_;
    bool isAwaited_ = false;  // the player waits for the list of boards
    foundation::CurrentQuestion question_{{this, &LeaderboardPanelController::LoadTypes}};
};

/// The leaderboard page of the home scene.
class LeaderboardTabsManager final : public ui::SinglePageController {
public:
    static const engine::TypeOf<LeaderboardTabsManager> type;
    engine::Task<> PrepareState() override;
    engine::Task<> OnBeforeStateChange() override;

private:
    engine::Ref<LeaderboardPanelController> leaderboardPanelController;
};

}  // namespace seasons
