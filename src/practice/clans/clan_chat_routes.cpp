/*
 * Opens the clan chat to clients over HTTP and a socket. A request goes through serve, which
 * settles the news and opens the room of the caller's own clan, so handlers never choose a clan
 * themselves. For the socket a client first fetches a token over HTTP, connects with it and then
 * joins its clan's room. ServeClanChat ties both to one ClanChatPeople and passes clan notices on
 * to the rooms.
 */
#include "practice/chat/chat_presence.h"
#include "practice/chat/conversation.h"
#include "practice/clans/clan_call.h"
#include "practice/clans/clan_chat_room.h"
#include "practice/short_text.h"
#include "practice/tokens.h"

namespace practice {
namespace {

constexpr const char* kClanSocketTokenKind = "clan_socket";
constexpr int kClanSocketTokenSeconds = 300;
constexpr int kLargestClanChatPage = 100;

Json ClanChatHistory(Call& call, ClanChatRoom& room) {
    // Without a limit the page has up to 100 items; 500 is cut to 100 and 0 raised to 1.
    const int limit = std::clamp(call.Number("limit", kLargestClanChatPage), 1, kLargestClanChatPage);
    Json results = Json::Array();
    for (const auto message : room.Page(MessageIdOf(call.Query("cursor")), call.Query("direction") == "asc", limit))
        results.Add(room.Describe(message, call.player));
    return {{"results", results}};
}

Json SendToClan(Call& call, ClanChatRoom& room, ClanChatPeople& people, ClanChatRoom::Draft draft) {
    draft.sender = call.player;
    draft.clientId = ShortText(call.body["metadata"]["client_message_id"], "client_message_id");
    // Send takes a repeated client id for the same message, so with an empty id a player's second
    // message would vanish into the first.
    if (draft.clientId.empty()) throw Refusal(400, "invalid", "client_message_id");
    const auto message = room.Send(draft);
    people.Answer(room.clan, call.player, message);
    return room.Describe(message, call.player);
}

void ServeClanChatCalls(Server& on, ClanNews& news, ClanChatPeople& people) {
    const auto serve = [&](const char* method, const std::string& path, auto handler) {
        // RequireMembership throws for a caller without a clan before a room is built. The handler
        // is copied because the route outlives this function's locals.
        on.On(method, "/api/clan/" + path, [&news, handler](Call& call) -> Answer {
            news.Settle();
            ClanChatRoom room(call.server, ClanCall{call, news}.RequireMembership().clan);
            return handler(call, room);
        });
    };
    serve("GET", "socket-token/", [](Call& call, ClanChatRoom&) {
        // The token is made for the player and device, not for the clan; join_room looks up the
        // membership again.
        const Client caller{call.player, call.device};
        return Json{{"token", Tokens(call.server).Make(caller, kClanSocketTokenKind, kClanSocketTokenSeconds)}};
    });
    serve("GET", "chat/", ClanChatHistory);
    serve("GET", "chat/reaction-type/",
          [](Call& call, ClanChatRoom&) { return DirectChatRules(call.server)["reaction_types"]; });
    serve("POST", "chat/", [&people](Call& call, ClanChatRoom& room) {
        return SendToClan(call, room, people,
                          {.text = CheckedMessageBody(call, "message"), .replyTo = MessageIdOf(call.body["reply_to"])});
    });
    serve("POST", "chat/send-sticker/", [&people](Call& call, ClanChatRoom& room) {
        return SendToClan(call, room, people, {.sticker = OwnedStickerOf(call)});
    });
    serve("PATCH", "chat/{id}/", [](Call& call, ClanChatRoom& room) {
        room.Edit(call.player, call.Id(), CheckedMessageBody(call, "message"));
        return room.Describe(call.Id(), call.player);
    });
    serve("DELETE", "chat/{id}/", [](Call& call, ClanChatRoom& room) {
        room.Delete(call.player, call.Id());
        return Json::Object();
    });
    serve("POST", "chat/{id}/report-chat/", [](Call& call, ClanChatRoom& room) {
        room.Report(call.player, call.Id());
        return Json::Object();
    });
    serve("POST", "chat/{id}/react/", [](Call& call, ClanChatRoom& room) {
        room.React(call.player, call.Id(), CheckedReaction(call));
        return Json::Object();
    });
}

// The player is in the list too; without a clan the list is empty.
std::vector<std::int64_t> ClanMatesOf(Server& server, std::int64_t player) {
    ClanBook book(server);
    std::vector<std::int64_t> players;
    if (const auto own = book.MembershipOf(player))
        for (const ClanMembership& member : book.MembersOf(own->clan))
            players.push_back(member.player);
    return players;
}

void ServeClanChatSocket(Server& on, ClanChatPeople& people) {
    auto& socket = on.Space(ClanChatRoom::kSpace);
    socket.refuse = [&on](Member& member) -> std::optional<Json> {
        member.auth = Json();  // from here on it holds the room, which no client may name itself
        member.player = on.PlayerOf(member.request.Header("authorization"));
        const auto admitted = Tokens(on).Read(member.request.Header("additional_token"), kClanSocketTokenKind);
        // Both credentials have to name the same player. The first test is needed because two
        // lookups that both gave 0 would count as equal.
        if (member.player && member.player == admitted.player) return std::nullopt;
        return Json{{"message", "NOT AUTHORIZED"}};
    };
    socket.events["join_room"] = [&on, &people](Member& member, const Json::List& arguments) {
        const auto own = ClanBook(on).MembershipOf(member.player);
        // The emptiness check has to stand before arguments[0]. clan_id is the public form, so a
        // member of clan 7 joins with CLN-4107, and another clan's id gives clan_error.
        if (own && !arguments.empty() && arguments[0]["clan_id"] == Json(PublicClanId(own->clan))) {
            ClanChatRoom(on, own->clan).Admit(member);
            people.KeepTalking(own->clan);
        } else {
            member.Emit("clan_error", {Json{{"event", "join_room"}, {"error", "not_in_clan"}}});
        }
        return Json();
    };
    ServeChatPresence(on, ClanChatRoom::kSpace, [&on](std::int64_t player) { return ClanMatesOf(on, player); });
}

}  // namespace

void ServeClanChat(Server& on, ClanNews& news) {
    ClanChatRoom::CreateTables(on.store);
    // One object serves the routes, the socket and the listener, so talkingClans_ can hold each
    // clan to a single round of small talk. The route and socket handlers have plain references to
    // it, so it must outlive them.
    const auto people = std::make_shared<ClanChatPeople>(on);
    on.Keep(people);
    ServeClanChatCalls(on, news, *people);
    ServeClanChatSocket(on, *people);
    // Announce stores the notice before Welcome starts its delay, so a greeting comes after it in
    // the chat.
    news.listeners.push_back([&on, people](const ClanNotice& notice) {
        ClanChatRoom(on, notice.clan).Announce(notice);
        people->Welcome(notice);
    });
}

}  // namespace practice
