#pragma once
#include "seasons/leaderboard/leaderboard_content_per_type_controller.h"
#include "seasons/leaderboard/popup_banner.h"
#include "seasons/leaderboard/time_left.h"
#include "seasons/liveops/live_ops_controller.h"
#include "ui/lists/pooled_list.h"

namespace seasons {

class Popup_LiveOpsIntroduction final : public Popup_Banner {
public:
    static const engine::TypeOf<Popup_LiveOpsIntroduction> type;
};

/// An event's page. By its state it shows a countdown to the start, the board, or the winners. It follows the event.
class Popup_LiveOpsMainPage final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_LiveOpsMainPage> type;
    /// "1 روز 2 ساعت", without the units that are zero.
    static std::string GetFormattedTimeSpan(TimeLeft left);

    void Setup(LiveOpsController& event, int tickets);
    void OnClickStartMatchMaking();
    void OnTicketsButtonPressed();
    void OnMultiplierButtonPressed();

private:
    void ShowState();
    engine::Task<> GetStarAmount();
    engine::Task<> UpdateUpcomingTimer();

    engine::Ref<LeaderboardGeneralController> leaderboardGeneral;
    engine::Ref<engine::Image> bannerImage;
    engine::Ref<engine::Label> title, starCount, ticketCount, entryCostCount, upcomingDescriptionText, upcomingTimer;
    engine::Ref<engine::Node> activeStateFooter, finishStateFooter, upcomingStateFooter;
    engine::Ref<engine::HorizontalGroup> counters;
    engine::Ref<LiveOpsController> event_;
    std::optional<LiveOpsState> shownState_;
};

/// The tickets that the player has earned for the event's draw.
class Popup_LiveOpsTickets final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_LiveOpsTickets> type;
    void Setup(const std::vector<LiveOpsTicketData>& tickets, const TicketsPopupData& data,
               engine::Callback<void()> openIntroduction);
    void OpenInstagramURL();
    void OpenTicketIntroductionPopup() { openTicketIntroductionCallback_(); }

private:
    engine::Ref<ui::ListView> list;
    engine::Ref<engine::Label> linkText;
    engine::Ref<engine::Image> bannerImage;
    engine::Own<ui::PooledList<engine::Node, LiveOpsTicketData>> rows_;
    std::string linkURL_;
    engine::Callback<void()> openTicketIntroductionCallback_;
};

/// What one multiplier costs and pays.
class LiveOpsMultiplierSingle final : public engine::Component {
public:
    static const engine::TypeOf<LiveOpsMultiplierSingle> type;
    engine::Ref<engine::Toggle> toggle;
    engine::Ref<engine::Label> priceAmountText, rewardCoinAmountText, rewardStarAmountText, multiplierAmountText;
};

/// Lists the multipliers. The server takes no choice, so none is sent.
class Popup_LiveopsMultiplier final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_LiveopsMultiplier> type;
    void Setup(const std::vector<LiveOpsCoefficientsData>& coefs, const MatchTypeData& matchTypeData);
    int CurrentSelectedCoef() const { return currentSelectedCoef_; }

private:
    engine::Ref<engine::ToggleGroup> multiplierScrollContent;
    int currentSelectedCoef_ = 0;
};

}  // namespace seasons
