/*
 * Answers a subscription with a snapshot of the players' states, and from then on sends each
 * connection only what has changed. There are no events for coming and going: a check that repeats
 * while anybody is watched compares each state with the one last sent. One shared ChatPresence
 * serves all connections of a namespace.
 */
#include "practice/chat/chat_presence.h"

#include "practice/chat/conversation.h"

namespace practice {
namespace {

/// Tells each connection when the players that it has subscribed to come and go.
class ChatPresence {
public:
    ChatPresence(Server& server, std::string space) : server_(server), space_(std::move(space)) {}

    // Drops the leading slash of the namespace.
    std::string EventName(const char* ending) const { return space_.substr(1) + "_presence_" + ending; }

    void Subscribe(Member& member, const Json& playerIds, const std::vector<std::int64_t>& visible) {
        if (!playerIds.IsList()) return;
        Json states = Json::Array();
        std::set<std::int64_t> asked;
        for (const Json& id : playerIds.Items()) {
            const auto player = id.Or<std::int64_t>(0);
            // Skips repeated ids and those whom the member may not watch. They are left out of the
            // snapshot without an error.
            if (!asked.insert(player).second || std::ranges::count(visible, player) == 0) continue;
            // Remembers exactly the state that is sent, since later checks compare with it. A
            // second subscription adds to the first.
            watched_[member.id][player] = states.Add(StateOf(player))["online"].Bool();
        }
        member.Emit(EventName("snapshot"), {Json{{"players", states}}});
        ScheduleCheck();
    }

    void Leave(const Member& member) {
        watched_.erase(member.id);
        lastSeen_[member.player] = server_.Now();
    }

private:
    Json StateOf(std::int64_t player) {
        const bool isConnected = std::ranges::count(server_.Space(space_).members, player, &Member::player) > 0;
        // Being connected here is not needed: a state other than 0 among the players, or a recent
        // chat, also counts as online.
        const bool online = isConnected || server_.players.State(player) != 0 || IsChatting(server_, player);
        // Refreshed whenever an online player is looked at, so a player who goes offline keeps the
        // time of the last look.
        if (online) lastSeen_[player] = server_.Now();
        Json state{{"player_id", player}, {"online", online}};
        if (lastSeen_.contains(player)) state.Set("last_seen", Timestamp(lastSeen_[player]));
        return state;
    }

    void ScheduleCheck() {
        constexpr double kCheckSeconds = 2;
        // At most one check is pending, however many subscribe. When the last watcher has left,
        // the checks end until the next subscription.
        if (watched_.empty() || std::exchange(checkScheduled_, true)) return;
        server_.After(kCheckSeconds, [this] {
            checkScheduled_ = false;
            // Walks a copy of the member list, so that a change to the list while sending doesn't
            // disturb the loop.
            for (const auto& member : std::vector(server_.Space(space_).members))
                SendChanges(*member);
            ScheduleCheck();
        });
    }

    void SendChanges(Member& member) {
        if (!watched_.contains(member.id)) return;
        Json changes = Json::Array();
        for (auto& [player, wasOnline] : watched_[member.id]) {
            const Json state = StateOf(player);
            // Stores the new state and compares the old one in one step, so each change is sent
            // once.
            if (std::exchange(wasOnline, state["online"].Bool()) != state["online"].Bool()) changes.Add(state);
        }
        if (changes.Size() > 0) member.Emit(EventName("update"), {Json{{"players", changes}}});
    }

    Server& server_;
    const std::string space_;
    std::map<std::string, std::map<std::int64_t, bool>> watched_;  // what each connection was last told
    std::map<std::int64_t, std::int64_t> lastSeen_;
    bool checkScheduled_ = false;
};

}  // namespace

void ServeChatPresence(Server& on, const std::string& space,
                       std::function<std::vector<std::int64_t>(std::int64_t player)> visibleTo) {
    // Both handlers share the ownership, which keeps the object alive as long as either is
    // registered.
    const auto presence = std::make_shared<ChatPresence>(on, space);
    auto& socket = on.Space(space);
    socket.left = [presence](Member& member, const std::string&) { presence->Leave(member); };
    socket.events[presence->EventName("subscribe")] = [presence, visibleTo](Member& member,
                                                                            const Json::List& arguments) {
        if (!arguments.empty()) presence->Subscribe(member, arguments[0]["player_ids"], visibleTo(member.player));
        return Json();
    };
}

}  // namespace practice
