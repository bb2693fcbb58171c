#pragma once
#include "foundation/application/keep_current.h"
#include "foundation/services/event_manager.h"
#include "seasons/leaderboard/leaderboard_manager.h"
#include "seasons/liveops/live_ops_element.h"

namespace seasons {

class Popup_Banner;

/// The player wants a match of the event whose match type has just been stored. The lobby listens.
struct LiveOpsMatchRequested : foundation::GameEvent {};

/// One event: all that its screens can do.
class LiveOpsController final : public engine::Object {
public:
    static constexpr int kMaxEvents = 5;
    static bool HasShownIntroductionPopup(int eventId);

    /// `eventOrder` is the event's position in the server's list; throws past the limit.
    void Setup(LiveOpsElement liveOpsInfo, int eventOrder);
    engine::Event<> Changed;

    const LiveOpsElement& Info() const { return liveOpsInfo_; }
    LeaderboardType EventBoard() const;
    engine::Task<Board> GetWinners();

    void ShowMainPopup();
    void EnqueueIntroductionPopupOneOff();
    void ShowIntroductionPopupOneOff();
    void ShowIntroductionPopup();
    void ShowTicketsPopup();
    void ShowTicketIntroductionPopup();
    void ShowMultiplierPopup();
    /// When the event has ended since its page was opened, the page opens anew instead.
    void StartMatchmaking();

private:
    engine::Task<> LoadAndShowMainPopup();
    void SetupIntroduction(Popup_Banner& popup) const;
    void MarkIntroductionShown() const;

    LiveOpsElement liveOpsInfo_;
    LeaderboardTypeName leaderboardTypeName_ = LeaderboardTypeName::LiveOps1;
    std::vector<LiveOpsTicketData> tickets_;
    std::optional<engine::Task<>> opening_;
    engine::Lifetime queuedIntroduction_{this};
};

/// An event's icon on the home page.
class LiveOpsButtonController final : public engine::Object {
public:
    void Setup(const LiveOpsElement& liveOpsInfo, int eventOrder);
    void Hide();
    void OpenLiveOpsEvent() { liveOpsController_->ShowMainPopup(); }
    int EventId() const { return liveOpsController_->Info().id; }

private:
    engine::Own<LiveOpsController> liveOpsController_ = engine::Make<LiveOpsController>();
    std::string iconName_;
};

/// Loads the events whenever the home page starts, and keeps them current. One that is listed again keeps its button,
/// since its page may be open.
class LiveOpsEvents final : public engine::Object, public foundation::Service {
public:
    LiveOpsEvents();

private:
    engine::Task<bool> Load();
    void Show(const engine::Json& events);
    using Buttons = std::vector<engine::Own<LiveOpsButtonController>>;
    Buttons TakeButtons();

    Buttons buttons_;
    engine::Json shown_;  // the server's list
    engine::Own<foundation::CurrentQuestion> question_;
};

}  // namespace seasons
