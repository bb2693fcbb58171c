#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/kernel/callback.h"

namespace engine {
class Type;
}

namespace foundation {

/// Higher ones open first.
namespace PopupQueuePriority {
enum : int {
    ServerMessage = 1100,
    EnterName = 1000,
    LiveOpsIntro = 900,
    ClaimPackage = 800,
    ReceivedGifts = 700,
    AdvanceInbox = 600,
    RateApp = 500,
    DailyReward = 400,
    StarterPack = 300,
    SeasonPass = 200,
    SpecialOffer = 100,
    ExpiredLoanItems = 50,
};
}  // namespace PopupQueuePriority

namespace PopupQueueGroups {
inline const std::string Offers = "Offers";
}
/// The key by which the home screen holds the queue back while another of its pages shows.
inline const std::string NotOnHomeQueueBlocker = "NotOnHome";

/// The popups that wait until the player is free. One opens at a time, the highest priority first, then the first come;
/// and only while no popup is open, nobody blocks the queue or holds its turn, and no queued action runs.
///
/// This is the queue alone; the popup and state manager derives from it and shows the popups.
class QueuedPopups {
public:
    virtual ~QueuedPopups() = default;

    /// Queues work that shows popups of its own. It calls `done` when it is over; until then no queued popup opens.
    /// An action whose owner has ended holds nobody up.
    using Action = engine::Callback<void(std::function<void()> done)>;
    void EnqueueAction(int priority, Action run);

    /// From now on only popups that `allow` accepts are queued, and others that wait are dropped. An action has no
    /// type: it is asked with null. An empty function lifts the gate.
    using Gate = std::function<bool(const engine::Type*)>;
    void SetQueueGate(Gate allow);
    bool IsQueueGated() const { return bool(gate_); }

    /// Holds the queue back until the same key lifts it, or until the object that is the key has ended.
    void SetQueueBlocked(const std::string& key, bool blocked);
    void SetQueueBlocked(const engine::Object* key, bool blocked);
    bool IsQueueBlocked(const std::string& key) const;
    bool IsQueueBlocked();  // by anybody

    /// Holds back what has this priority or a lower one for as long as the result lives, but for LongestTurnSeconds at
    /// most. Who has yet to load whether a popup comes, or its pictures, keeps its turn with it. So the order is that
    /// of the priorities, whichever loads first:
    ///
    ///     const auto turn = Popups().HoldTurn(PopupQueuePriority::DailyReward);
    ///     auto load = LoadPrizes();
    ///     if (co_await load) Popups().EnqueuePopup<Popup_DailyReward>(PopupQueuePriority::DailyReward);
    using Turn = std::shared_ptr<const void>;
    [[nodiscard]] Turn HoldTurn(int priority);
    static constexpr double LongestTurnSeconds = 3;

    /// At most so many popups of a group open until its count is reset; more are dropped. Without a limit, all do.
    void SetQueueGroupLimit(const std::string& group, std::optional<int> limit = {});
    void ResetQueueGroupCount(const std::string& group) { groupCounts_.erase(group); }

    void ClearPopupQueue();
    bool HasQueuedPopups() const { return !queue_.empty() || ActionRuns(); }

    /// Called once a frame, and whenever something is queued.
    void TryOpenNextQueuedPopup();

protected:
    /// `open` says whether a popup came of it.
    void EnqueuePopupRequest(const engine::Type& popup, int priority, std::function<bool()> open, bool unique,
                             std::string group);

    // The screen.
    virtual bool AnyPopupOpen() = 0;
    virtual bool IsPopupOpen(const engine::Type& popup) = 0;  // or one that derives from it

private:
    struct Request {
        int priority;
        const engine::Type* popup;  // null for an action
        std::function<bool()> open;
        Action run;
        std::string group;
        std::string Describe() const;
    };
    struct Blocker {
        std::string name;
        engine::LifeMark owner;
        bool operator==(const Blocker&) const = default;
    };
    struct HeldTurn {
        int priority;
        double until;
        std::weak_ptr<const void> turn;
    };
    void Enqueue(Request request);
    void SetBlocked(Blocker blocker, bool blocked);
    bool MustWaitForATurn(int priority);
    bool AtLimit(const std::string& group) const;
    bool ActionRuns() const { return actionRuns_ && *actionRuns_ && action_.Alive(); }

    std::vector<Request> queue_;
    std::vector<Blocker> blockers_;
    std::vector<HeldTurn> heldTurns_;
    std::map<std::string, int> groupLimits_, groupCounts_;
    Gate gate_;
    Action action_;
    std::shared_ptr<bool> actionRuns_;  // shared with the action's `done`
    bool opening_ = false;
};

}  // namespace foundation
