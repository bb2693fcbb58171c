/*
 * Lets the simulated members of a clan speak some time after something has happened. The entry
 * points hand a callback to After, which waits, opens the room afresh and picks a random simulated
 * member. The callbacks then check whether speaking still makes sense and send through
 * ClanChatRoom::Send, as a player's message does.
 */
#include "practice/chat/conversation.h"
#include "practice/clans/clan_chat_room.h"

// What the simulated members say, and how long they take, is in resources/practice/clan_chat.json.
namespace practice {
namespace {

// The client id is random because Send takes a repeated id from the same sender for the same
// message and would store nothing.
ClanChatRoom::Draft SpokenLine(Server& server, std::int64_t person, std::string text) {
    MarkChatting(server, person);
    return {.sender = person, .clientId = "said-" + std::to_string(server.random()), .text = std::move(text)};
}

}  // namespace

void ClanChatPeople::Answer(std::int64_t clan, std::int64_t player, ClanChatRoom::MessageId message) {
    After("answer", clan, [=, this](ClanChatRoom& room, std::int64_t person) {
        // If messages 7 and 8 come in quick succession, the callback for 7 finds 8 as the newest
        // and stays silent. A notice stored in between silences it too.
        if (room.Page(0, false, 1) != std::vector{message}) return;  // only the last word gets an answer
        const Json heard = room.Describe(message, player);
        const Json& line =
            ChooseChatAnswer(server_, {{"message_type", heard["message_type"]}, {"body", heard["message"]}});
        auto draft = SpokenLine(server_, person, line.Get("text", ""));
        draft.sticker = line.Get("sticker", "");
        if (line.Get("quotes", false)) draft.replyTo = message;
        if (line.Has("reaction")) room.React(person, message, line["reaction"].String());
        room.Send(draft);
    });
}

void ClanChatPeople::Welcome(const ClanNotice& notice) {
    if (notice.type != "user_joined" && notice.type != "join_req_accept") return;
    // With initiator 5 and target 9 the newcomer is 9; with target 0 it is 5.
    const std::int64_t newcomer = notice.target ? notice.target : notice.initiator;
    After("welcome", notice.clan, [=, this](ClanChatRoom& room, std::int64_t person) {
        const auto own = ClanBook(server_).MembershipOf(newcomer);
        if (!own || own->clan != room.clan || own->isOwner) return;
        if (server_.players.IsPracticePerson(newcomer)) {
            room.Send(SpokenLine(server_, newcomer, ChooseLine("arrivals")));
            return;
        }
        const std::string name = server_.players.Profile(newcomer).Get("profile_name", "");
        // Name and line are joined without a space, so the "welcomes" lines have to bring their
        // own.
        room.Send(SpokenLine(server_, person, name + ChooseLine("welcomes")));
    });
}

void ClanChatPeople::KeepTalking(std::int64_t clan) {
    if (!talkingClans_.insert(clan).second) return;
    After("small_talk", clan, [this](ClanChatRoom& room, std::int64_t person) {
        if (room.Connections().empty()) return;
        auto draft = SpokenLine(server_, person, ChooseLine("small_talk"));
        draft.notifies = false;  // it never ends
        room.Send(draft);
    });
    // This timer is separate because After skips its callback in a clan without simulated members,
    // and the clan must leave talkingClans_ regardless. The erasing comes first, or KeepTalking
    // would return at once and the talk would end. With nobody connected it does end, until the
    // next join_room.
    server_.After(server_.Data("clan_chat.json")["seconds_until"]["small_talk"].Number(), [this, clan] {
        talkingClans_.erase(clan);
        if (!ClanChatRoom(server_, clan).Connections().empty()) KeepTalking(clan);
    });
}

void ClanChatPeople::After(const char* delay, std::int64_t clan,
                           std::function<void(ClanChatRoom&, std::int64_t)> speak) {
    server_.ActAfter(server_.Data("clan_chat.json")["seconds_until"][delay].Number(), [this, clan, speak] {
        ClanChatRoom room(server_, clan);
        const auto people = room.SimulatedMembers();
        if (!people.empty()) speak(room, people[server_.random() % people.size()]);
    });
}

std::string ClanChatPeople::ChooseLine(const char* topic) {
    return server_.PickLine(server_.Data("clan_chat.json")[topic]).String();
}

}  // namespace practice
