#pragma once
#include "foundation/services/event_manager.h"
#include "seasons/leaderboard/leaderboard_manager.h"
#include "seasons/liveops/live_ops_element.h"

namespace seasons {

class Popup_Banner;

/// The player wants a match of the event whose match type has just been stored. The lobby listens.
struct LiveOpsMatchRequested : foundation::GameEvent {};

/// One event: its button on the home page, and all that its screens can do.
class LiveOpsController final : public engine::Object {
public:
    static constexpr int kMaxEvents = 5;
    static bool HasShownIntroductionPopup(int eventId);

    /// `eventOrder` is the event's position in the server's list; throws past the limit.
    LiveOpsController(LiveOpsElement liveOpsInfo, int eventOrder);

    const LiveOpsElement& Info() const { return liveOpsInfo_; }
    LeaderboardType EventBoard() const;
    engine::Task<Board> GetWinners();

    void ShowButton();
    void ShowMainPopup();
    void EnqueueIntroductionPopupOneOff();
    void ShowIntroductionPopupOneOff();
    void ShowIntroductionPopup();
    void ShowTicketsPopup();
    void ShowTicketIntroductionPopup();
    void ShowMultiplierPopup();
    void StartMatchmaking();

private:
    engine::Task<> LoadAndShowMainPopup();
    void SetupIntroduction(Popup_Banner& popup) const;
    void MarkIntroductionShown() const;

    LiveOpsElement liveOpsInfo_;
    int eventOrder_;
    std::vector<LiveOpsTicketData> tickets_;
    std::optional<engine::Task<>> opening_;
};

/// Loads the events whenever the home page loads, and gives each its controller.
class LiveOpsEvents final : public engine::Object, public foundation::Service {
public:
    LiveOpsEvents();

private:
    engine::Task<> Load();
    void Clear();

    std::vector<engine::Own<LiveOpsController>> controllers_;
};

}  // namespace seasons
