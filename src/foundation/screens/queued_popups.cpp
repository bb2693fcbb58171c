/*
 * Keeps requests sorted by priority and opens the front one when nothing holds it back. Each
 * request passes through Enqueue, which asks the gate, finds its place and tries to open at once;
 * the manager repeats the attempt after each frame while something waits. Blockers, held turns, a
 * running action or an open popup make requests wait, while the gate and the group limits drop
 * them.
 */
#include "foundation/screens/queued_popups.h"

#include "engine/kernel/loop.h"
#include "engine/kernel/type.h"
#include "foundation/util/log.h"

namespace foundation {

// Gives the log a short form such as "Popup_RateApp p=500 g=Offers".
std::string QueuedPopups::Request::Describe() const {
    std::string text = fmt::format("{} p={}", popup ? popup->ShortName() : "action", priority);
    return group.empty() ? text : text + " g=" + group;
}

void QueuedPopups::EnqueueAction(int priority, Action run) {
    Enqueue({.priority = priority, .popup = nullptr, .run = std::move(run)});
}

void QueuedPopups::EnqueuePopupRequest(const engine::Type& popup, int priority, std::function<bool()> open, bool unique,
                                       std::string group) {
    // Among waiting requests only the very same type is a duplicate, while an open popup of a
    // derived class counts too.
    if (unique &&
        (IsPopupOpen(popup) || std::any_of(queue_.begin(), queue_.end(), [&](auto& r) { return r.popup == &popup; })))
        return LogInfo("[PopupQueue] skip duplicate {}", popup.ShortName());
    Enqueue({.priority = priority, .popup = &popup, .open = std::move(open), .group = std::move(group)});
}

void QueuedPopups::Enqueue(Request request) {
    if (gate_ && !gate_(request.popup)) return LogInfo("[PopupQueue] drop {} (gate)", request.Describe());
    LogInfo("[PopupQueue] enqueue {}", request.Describe());
    // The place is before the first lower priority, which keeps equals in order of arrival: with
    // 500, 400 and 300 waiting, a new 400 goes just before the 300.
    auto place = std::find_if(queue_.begin(), queue_.end(), [&](auto& r) { return r.priority < request.priority; });
    queue_.insert(place, std::move(request));
    TryOpenNextQueuedPopup();
}

void QueuedPopups::SetQueueGate(Gate allow) {
    gate_ = std::move(allow);
    if (!gate_) return;
    std::erase_if(queue_, [&](auto& request) {
        if (gate_(request.popup)) return false;
        LogInfo("[PopupQueue] drop {} (gate)", request.Describe());
        return true;
    });
}

void QueuedPopups::SetBlocked(Blocker blocker, bool blocked) {
    // Removing the key first keeps it in the list at most once, so one lift is enough however
    // often it was blocked.
    std::erase(blockers_, blocker);
    if (blocked) blockers_.push_back(std::move(blocker));
}
void QueuedPopups::SetQueueBlocked(const std::string& key, bool blocked) {
    // An empty name marks a blocker that belongs to an object, so it can't serve as a key.
    if (!key.empty()) SetBlocked({key, {}}, blocked);
}
void QueuedPopups::SetQueueBlocked(const engine::Object* key, bool blocked) {
    if (key) SetBlocked({"", key->Life()}, blocked);
}
bool QueuedPopups::IsQueueBlocked(const std::string& key) const {
    return std::find(blockers_.begin(), blockers_.end(), Blocker{key, {}}) != blockers_.end();
}

bool QueuedPopups::IsQueueBlocked() {
    // Only blockers of ended objects go here; named ones stay until they are lifted.
    std::erase_if(blockers_, [](auto& b) { return b.name.empty() && !b.owner.Alive(); });
    return !blockers_.empty();
}

QueuedPopups::Turn QueuedPopups::HoldTurn(int priority) {
    // The list keeps just a weak pointer to this, so the turn ends when the caller drops its last
    // copy.
    const auto turn = std::make_shared<int>(priority);
    heldTurns_.push_back({priority, engine::Loop::Get().real.now + LongestTurnSeconds, turn});
    return turn;
}

bool QueuedPopups::MustWaitForATurn(int priority) {
    std::erase_if(heldTurns_,
                  [](auto& held) { return held.turn.expired() || engine::Loop::Get().real.Passed(held.until); });
    // A turn held at 400 stops 400 and 300 but lets 500 pass. Asking for the front request is
    // enough, as those behind it have no higher priority.
    return std::ranges::any_of(heldTurns_, [priority](auto& held) { return held.priority >= priority; });
}

void QueuedPopups::SetQueueGroupLimit(const std::string& group, std::optional<int> limit) {
    if (limit)
        groupLimits_[group] = *limit;
    else
        groupLimits_.erase(group);
}

bool QueuedPopups::AtLimit(const std::string& group) const {
    auto limit = groupLimits_.find(group);
    auto count = groupCounts_.find(group);
    // A limit of 2 is reached when two have opened, and a limit of 0 lets none through. A group
    // without a limit never reaches one.
    return limit != groupLimits_.end() && (count == groupCounts_.end() ? 0 : count->second) >= limit->second;
}

void QueuedPopups::ClearPopupQueue() {
    // Blockers, the gate, group limits and group counts outlast the clearing.
    queue_.clear();
    heldTurns_.clear();
    actionRuns_ = nullptr;  // its `done` reaches nothing any more
}

void QueuedPopups::TryOpenNextQueuedPopup() {
    // What opens may queue more before it counts as open.
    if (std::exchange(opening_, true)) return;
    while (!queue_.empty() && !ActionRuns() && !IsQueueBlocked() && !MustWaitForATurn(queue_.front().priority) &&
           !AnyPopupOpen()) {
        Request next = std::move(queue_.front());
        // Taken out before it runs, because what it opens may queue more and shift the entries.
        queue_.erase(queue_.begin());
        if (!next.popup) {
            LogInfo("[PopupQueue] run {}", next.Describe());
            action_ = next.run;
            // Each run has a flag of its own, so a late `done` from an earlier action can't end
            // this one.
            auto runs = actionRuns_ = std::make_shared<bool>(true);
            engine::Guarded("queued action", [&] { next.run([runs] { *runs = false; }); });
            break;
        }
        if (AtLimit(next.group)) {
            LogInfo("[PopupQueue] drop {} (group limit)", next.Describe());
            // A dropped request doesn't use up the turn; the next one is tried at once, as it is
            // when opening fails.
            continue;
        }
        LogInfo("[PopupQueue] open {}", next.Describe());
        bool opened = false;
        engine::Guarded("queued popup", [&] { opened = next.open(); });
        if (!opened) continue;
        // Only popups that really opened count towards the limit.
        if (!next.group.empty()) ++groupCounts_[next.group];
        break;
    }
    opening_ = false;
}

}  // namespace foundation
