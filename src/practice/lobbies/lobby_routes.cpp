// The main server's calls about lobbies: who may open and join one, invitations, and the start of the match.
#include "hosted/wire/lobby_wire.h"
#include "practice/inbox/inbox.h"
#include "practice/lobbies/lobby_book.h"
#include "practice/short_text.h"
#include "practice/social/groups.h"

namespace practice {
namespace {

constexpr int kAlreadyReported = 208;
constexpr std::int64_t kMinuteMillis = 60'000;

// A lobby goes through these handlers in order: CanCreate gives the servers, Register lists the
// room its owner opened on the relay, CanJoin admits guests, and AllowStart sets the flag for the
// match. Handlers refuse by throwing Refusal from the small checks below, so the order of those
// checks decides which error a caller sees.
class LobbyRoutes {
public:
    // Each route's callback holds this object's address, so the object must neither move nor end
    // before the server's routes do.
    LobbyRoutes(Server& on, Relay& relay) : server_(on), relay_(relay), book_(on, relay) {
        const auto add = [&](const char* method, const char* path, auto handler) {
            on.On(method, path, [this, handler](Call& call) { return (this->*handler)(call); });
        };
        add("POST", "/api/match/type/{id}/can_create_friendly/", &LobbyRoutes::CanCreate);
        add("GET", "/api/lobby/invitation/", &LobbyRoutes::ListInvitations);
        add("POST", "/api/lobby/invitation/", &LobbyRoutes::Invite);
        add("POST", "/api/lobby/invitation/{id}/accept/", &LobbyRoutes::AcceptInvitation);
        add("POST", "/api/lobby/invitation/{id}/decline/", &LobbyRoutes::DeclineInvitation);
        add("POST", "/api/lobby/", &LobbyRoutes::Register);
        add("POST", "/api/lobby/{id}/can_join/", &LobbyRoutes::CanJoin);
        add("DELETE", "/api/lobby/{id}/", &LobbyRoutes::Delete);
        add("POST", "/api/match/friendly/", &LobbyRoutes::AllowStart);

        // Group lobbies share their handlers with those among friends. The group in the body or in
        // the stored lobby makes the difference, not the path.
        add("POST", "/api/group_lobby/", &LobbyRoutes::Register);
        add("GET", "/api/group_lobby/", &LobbyRoutes::ListGroupLobbies);
        add("GET", "/api/group_lobby/{id}", &LobbyRoutes::Retrieve);
        add("GET", "/api/group_lobby/{id}/can_join/", &LobbyRoutes::CanJoin);
        add("POST", "/api/group_lobby/{id}/can_join/", &LobbyRoutes::CanJoin);
        add("DELETE", "/api/group_lobby/{id}/", &LobbyRoutes::Delete);
        add("POST", "/api/match/group/", &LobbyRoutes::AllowStart);
        add("GET", "/api/match/group/active_match", &LobbyRoutes::ListGroupMatches);
    }

private:
    /// A group's lobby is only for its members.
    FriendlyLobby& Visible(Call& call, std::int64_t id) {
        // Find gives only lobbies that wait for their match, so one that has started gets the same
        // 404 as one that is closed or not yet listed.
        FriendlyLobby* lobby = book_.Find(id);
        if (!lobby || !lobby->isListed) throw Refusal(404, "LOBBY_NOT_FOUND", "این اتاق بسته شده است");
        if (lobby->group && !groups::LoadGroup(server_, lobby->group).Find(call.player))
            throw Refusal(403, "permission_denied");
        return *lobby;
    }

    // Visible goes first: a lobby that is gone gives 404 even to a stranger, and an owner who has
    // left the group is refused too.
    FriendlyLobby& Owned(Call& call, std::int64_t id) {
        FriendlyLobby& lobby = Visible(call, id);
        if (lobby.owner != call.player) throw Refusal(403, "permission_denied");
        return lobby;
    }

    // The caller picks the code, since each call answers with its own. Having exactly the cost is
    // enough: 100 coins pay for a cost of 100.
    void RequireCoins(Call& call, const FriendlyLobby& lobby, const char* code) {
        if (call.players.Amount(call.player, "coin") < book_.CostFor(lobby, call.player))
            throw Refusal(403, code, "سکهٔ کافی نداری");
    }

    /// A lobby on another device would take the connection away from the table.
    void RequireNoMatch(Call& call) {
        if (call.players.IsPlaying(call.player)) throw Refusal(403, "ALREADY_IN_GAME");
    }

    // Group 0 means a lobby among friends, which has no discount and no group to load.
    int DiscountOf(int group) {
        return group ? groups::LobbyDiscountPercent(server_, groups::LoadGroup(server_, group)) : 0;
    }

    // Groups that give 5 and 10 percent make this 10; a player without groups gets 0.
    int BestDiscountOf(std::int64_t player) {
        int best = 0;
        for (auto& group : groups::GroupsOf(server_, player))
            best = std::max(best, groups::LobbyDiscountPercent(server_, group));
        return best;
    }

    Json WithServers(Json answer) const {
        answer.Set("servers", relay_.Servers()["servers"]);
        return answer;
    }

    Answer CanCreate(Call& call) {
        if (call.Id() != hosted::relay::kFriendlyMatchType ||
            !MatchTypeNamed(server_, kFriendlyTypeName).Get("is_active", false))
            throw Refusal(403, "server_not_available");
        RequireNoMatch(call);
        const FriendlyLobby* own = book_.OwnedBy(call.player);
        // A lobby counts as the caller's own only while it is listed and they are in its room.
        // Otherwise the call goes on as if they had none.
        if (own && !(own->isListed && IsThere(*own, call.player))) own = nullptr;  // the new one takes its place
        const bool shared = call.body.Get("shared", false);
        // The client deletes a lobby that is paid otherwise. It must not do so for one that can't be paid. Only
        // Register hears for which group it is, and takes that group's price.
        if (!own || own->shared != shared)
            RequireCoins(call, {.owner = call.player, .shared = shared, .discountPercent = BestDiscountOf(call.player)},
                         "NOT_ENOUGH_CREDIT");
        // This describes the lobby as it stands, with its old shared setting, even if the caller
        // asked for the other one.
        if (own) return {WithServers({{"lobby", book_.Describe(*own)}}), kAlreadyReported};
        return relay_.Servers();
    }

    Json Register(Call& call) {
        FriendlyLobby* lobby = book_.OfRoom(call.Text("name"));
        // The lobby must exist already, found by the name of its room. Refusing a listed one keeps
        // a second call from changing its group or price.
        if (!lobby || lobby->owner != call.player || lobby->isListed) throw Refusal(403, "permission_denied");
        const int group = call.body.Get("group", 0);
        const bool shared = call.body.Get("shared", false);
        if (group) groups::LoadGroup(server_, group).Require(call.player);
        const int discount = DiscountOf(group);
        // The price is checked on a temporary lobby with the wanted settings, so the real one
        // keeps its old ones if the coins fall short.
        RequireCoins(call, {.owner = call.player, .shared = shared, .discountPercent = discount}, "not_enough_credits");
        lobby->discountPercent = discount;
        lobby->group = group;
        lobby->shared = shared;
        constexpr int kLongestLink = 500;
        lobby->link = ShortText(call.body["link"], "link", kLongestLink);
        // Only the first {id} is replaced: for lobby 42, a link that ends in "/{id}" then ends in
        // "/42". The client can't fill in the id itself, as it is the book's number.
        if (const auto at = lobby->link.find("{id}"); at != std::string::npos)
            lobby->link.replace(at, std::string_view("{id}").size(), std::to_string(lobby->id));
        // Listing comes after the fields are set, so that it sees the final group, price and link.
        book_.List(*lobby);
        // The answer for a group wraps the lobby in an object, while the one among friends is the
        // lobby itself.
        return group ? Json{{"lobby", book_.Describe(*lobby)}} : book_.Describe(*lobby);
    }

    Json Retrieve(Call& call) { return book_.Describe(Visible(call, call.Id())); }

    Json CanJoin(Call& call) {
        FriendlyLobby& lobby = Visible(call, call.Id());
        RequireNoMatch(call);
        RequireCoins(call, lobby, "INSUFFICIENT_FUND");
        // Admitting comes last, so a player who is in a match or lacks the coins never gets into
        // the room's list through this call.
        book_.Admit(lobby, call.player);
        return WithServers(book_.Describe(lobby));
    }

    /// The lobby may have ended already, with its owner's connection.
    Json Delete(Call& call) {
        // Owned would throw 404 for a lobby that is gone. Asking Find first gives the empty object
        // instead, so a repeated deletion succeeds.
        if (book_.Find(call.Id())) book_.Close(Owned(call, call.Id()));
        return Json::Object();
    }

    Json AllowStart(Call& call) {
        FriendlyLobby& lobby = Owned(call, IdOf(call.body["lobby"]));
        // CheckStart throws if the lobby isn't ready, and the flag below then stays as it was.
        book_.CheckStart(lobby);
        lobby.startIsAllowed = true;
        return {{"uuid", lobby.room}};
    }

    Json Invite(Call& call) {
        FriendlyLobby& lobby = Owned(call, IdOf(call.body["lobby"]));
        const std::int64_t invitee = IdOf(call.body["invitee"]);
        if (!AreFriends(server_, call.player, invitee)) throw Refusal(403, "permission_denied");
        // An invitation counts as the owner doing something, so the wait before strangers take the
        // free seats begins anew.
        book_.FillAfter(lobby);
        // Practice players are summoned without an invitation on record. A person who has yet to
        // answer an earlier one isn't told again, but one who accepted or declined can be invited
        // once more.
        if (server_.players.IsPracticePerson(invitee))
            book_.Summon(lobby, invitee);
        else if (!HasOpenInvitation(lobby, invitee))
            PushInvitation(AddInvitation(lobby, invitee), lobby);
        return book_.Describe(lobby);
    }

    bool HasOpenInvitation(const FriendlyLobby& lobby, std::int64_t invitee) const {
        return std::ranges::any_of(book_.invitations, [&](auto& other) {
            return other.lobby == lobby.id && other.invitee == invitee && !other.isAccepted;
        });
    }

    LobbyInvitation AddInvitation(const FriendlyLobby& lobby, std::int64_t invitee) {
        // This drops invitations to lobbies that no longer wait, and an older one of the same
        // person to this lobby, so a pair of lobby and invitee has one entry at most.
        std::erase_if(book_.invitations, [&](auto& older) {
            return !book_.Find(older.lobby) || (older.lobby == lobby.id && older.invitee == invitee);
        });
        // The caller gets a copy, because entries of the vector move when it grows or when others
        // are erased.
        return book_.invitations.emplace_back(LobbyInvitation{++book_.lastInvitation, lobby.id, invitee});
    }

    // The news goes out twice: as an event with the owner's card for the game, and as a push
    // message with a text and the two ids.
    void PushInvitation(const LobbyInvitation& invitation, const FriendlyLobby& lobby) {
        const Json card = server_.players.Card(lobby.owner);
        const Json owner{{"id", lobby.owner}, {"profile_name", card["profile_name"]}, {"avatar", card["avatar"]}};
        const Json news{{"id", invitation.id}, {"lobby", lobby.id}, {"is_shared", lobby.shared}, {"owner", owner}};
        server_.Push(invitation.invitee, "friendly_match_invited", {{"invitation", news}});
        SendPush(server_, invitation.invitee,
                 {"match_invitation",
                  card.Get("profile_name", ""),
                  "تو را به یک بازی دوستانه دعوت کرد",
                  {{"lobby_id", lobby.id}, {"invitation_id", invitation.id}}});
    }

    Json ListInvitations(Call& call) {
        // Hosting comes before the list is built, so a new practice lobby shows up in this same
        // answer and needs no push.
        if (auto* lobby = HostNowAndThen(call, FriendsOf(server_, call.player), 0)) AddInvitation(*lobby, call.player);
        Json list = Json::Array();
        for (auto& invitation : book_.invitations) {
            const FriendlyLobby* lobby = book_.Find(invitation.lobby);
            if (!lobby || invitation.invitee != call.player || IsThere(*lobby, call.player)) continue;
            list.Add({{"id", invitation.id},
                      {"lobby", book_.Describe(*lobby)},
                      {"inviter", call.players.Card(lobby->owner)}});
        }
        return list;
    }

    // A lobby without a room, a player who isn't a member and a member who is away all count as
    // not there.
    bool IsThere(const FriendlyLobby& lobby, std::int64_t player) {
        RelayRoom* room = relay_.Find(lobby.room);
        const RelayMember* member = room ? room->Find(player) : nullptr;
        return member && member->state != RelayMember::State::Away;
    }

    LobbyInvitation& Answered(Call& call) {
        const auto found = std::ranges::find(book_.invitations, call.Id(), &LobbyInvitation::id);
        // Someone else's invitation gets the same 404 as an unknown id. The reference returned
        // holds only until the vector changes.
        if (found == book_.invitations.end() || found->invitee != call.player) throw Refusal(404, "not_found");
        return *found;
    }

    /// The invitation lasts as long as its lobby: a guest who loses the connection finds the way back.
    Json AcceptInvitation(Call& call) {
        LobbyInvitation& accepted = Answered(call);
        accepted.isAccepted = true;
        return {{"lobby", accepted.lobby}, {"invitee", call.player}};
    }

    Json DeclineInvitation(Call& call) {
        // A copy, since erasing the entry would leave a reference to it invalid before the answer
        // is built.
        const LobbyInvitation declined = Answered(call);
        std::erase_if(book_.invitations, [&](auto& other) { return other.id == declined.id; });
        return {{"lobby", declined.lobby}, {"invitee", call.player}};
    }

    /// Once a person has played a little, one of these practice players opens a lobby for them every so often.
    FriendlyLobby* HostNowAndThen(Call& call, std::vector<std::int64_t> hosts, int group) {
        const Json& rules = book_.Rules()["practice_hosts"];
        if (int(call.store.Get(call.player, "match_history").Size()) < rules.Get("after_matches", 0)) return nullptr;
        // A new pair starts at 0, which means never hosted, so the first lobby needs no wait. With
        // every_minutes at 10, the next comes no sooner than 600,000 milliseconds later.
        std::int64_t& last = lastHosted_[{call.player, group}];
        if (last && server_.Now() - last < rules.Get("every_minutes", 0) * kMinuteMillis) return nullptr;
        // Friends and members may be people, the caller among them; only practice players without
        // a seat can host.
        std::erase_if(hosts, [&](auto host) {
            return !server_.players.IsPracticePerson(host) || server_.players.IsSeated(host);
        });
        if (hosts.empty()) return nullptr;
        // The time is set only once a host is found, so a call that finds all of them busy doesn't
        // use up the wait.
        last = server_.Now();
        FriendlyLobby& lobby =
            book_.OpenForPracticePlayer(hosts[server_.random() % hosts.size()], group, /*shared=*/group != 0);
        lobby.discountPercent = DiscountOf(group);
        return &lobby;
    }

    groups::Group QueriedGroup(Call& call) {
        groups::Group group = groups::LoadGroup(server_, call.Number("group", 0));
        group.Require(call.player);
        return group;
    }

    // All lobbies go into one page, so the count equals the number of results.
    Json PageOfLobbies(const std::vector<FriendlyLobby*>& lobbies) const {
        Json results = Json::Array();
        for (auto* lobby : lobbies)
            results.Add(book_.Describe(*lobby));
        return {{"count", int(lobbies.size())}, {"results", results}};
    }

    Json ListGroupLobbies(Call& call) {
        const groups::Group group = QueriedGroup(call);
        std::vector<std::int64_t> members;
        for (auto& member : group.members)
            members.push_back(member.id);
        const int id = int(group.id);
        // A practice player hosts only if no lobby of the group waits. The group is then asked
        // again, to include the new lobby.
        if (book_.OfGroup(id, /*started=*/false).empty()) HostNowAndThen(call, members, id);
        return PageOfLobbies(book_.OfGroup(id, /*started=*/false));
    }

    Json ListGroupMatches(Call& call) {
        return PageOfLobbies(book_.OfGroup(int(QueriedGroup(call).id), /*started=*/true));
    }

    Server& server_;
    Relay& relay_;
    LobbyBook book_;
    // Group 0 stands for friends, so lobbies among friends and those of each group have separate
    // waits.
    std::map<std::pair<std::int64_t, int>, std::int64_t> lastHosted_;  // by person and group
};

}  // namespace

void Lobbies(Server& on, Relay& relay) { on.Keep(std::make_shared<LobbyRoutes>(on, relay)); }

}  // namespace practice
