#include "practice/chat/conversation.h"
#include "practice/social/groups.h"

namespace practice::groups {
namespace {

constexpr std::size_t kKeptMessages = 500, kMaxMessageBytes = 2000;

std::string ChatRecord(const Group& group) { return "group chat " + std::to_string(group.id); }

/// A message's id is its group's, a dash and its number there.
std::string MessageId(const Group& group, std::int64_t number) { return fmt::format("{}-{}", group.id, number); }

std::int64_t NumberOfMessage(const std::string& id) { return std::atoll(id.substr(id.find('-') + 1).c_str()); }

std::vector<std::int64_t> SimulatedMembers(Server& server, const Group& group) {
    std::vector<std::int64_t> people;
    for (const Membership& member : group.members)
        if (server.players.IsPracticePerson(member.id)) people.push_back(member.id);
    return people;
}

/// The stored chat: "last" is the newest number given, "messages" are oldest first. A group of simulated players has
/// talked before anybody looks.
Json LoadChat(Server& server, const Group& group) {
    constexpr std::int64_t kFirstMessages = 30, kGapMillis = 420'000;
    Json chat = server.store.Get(0, ChatRecord(group));
    if (!chat.IsNull()) return chat;
    const std::int64_t count = server.players.IsPracticePerson(group.members.front().id) ? kFirstMessages : 0;
    const auto people = SimulatedMembers(server, group);
    const Json& lines = Rules(server)["chatter"];
    Json messages = Json::Array();
    for (std::int64_t number = 1; number <= count; ++number)
        messages.Add({{"id", MessageId(group, number)},
                      {"type", "chat"},
                      {"sender", people[std::size_t(number) % people.size()]},
                      {"message", lines[std::size_t(number + 3 * group.id) % lines.Size()]},
                      {"client_sent_time", Timestamp(server.Now() - (count + 1 - number) * kGapMillis)}});
    chat = {{"last", count}, {"messages", messages}};
    server.store.Set(0, ChatRecord(group), chat);
    return chat;
}

/// Gives the message its id and time, stores it, and counts it for all but whom it comes from.
Json Append(Server& server, Group& group, std::int64_t from, Json message) {
    Json chat = LoadChat(server, group);
    Json::List messages = chat["messages"].Items();
    const std::int64_t number = chat["last"].Int() + 1;
    message.Set("id", MessageId(group, number));
    message.Set("client_sent_time", Timestamp(server.Now()));
    messages.push_back(message);
    if (messages.size() > kKeptMessages) messages.erase(messages.begin());
    server.store.Set(0, ChatRecord(group), {{"last", number}, {"messages", messages}});
    for (Membership& member : group.members)
        if (member.id != from) ++member.heard;
    return message;
}

Json SocketCard(Server& server, std::int64_t player) {
    const Json card = server.players.Card(player);
    return {{"id", player}, {"profile_Name", card["profile_name"]}, {"avatar", card["avatar"]}};
}

void Say(Server& server, Group group, std::int64_t sender, const std::string& text) {
    group.Require(sender);
    if (text.empty() || text.size() > kMaxMessageBytes) throw Refusal(400, "invalid");
    const Json stored = Append(server, group, sender, {{"type", "chat"}, {"sender", sender}, {"message", text}});
    SaveGroup(server, group);
    const Json event{{"id", stored["id"]},
                     {"message", text},
                     {"date", stored["client_sent_time"]},
                     {"room", std::to_string(group.id)},
                     {"sender", SocketCard(server, sender)}};
    for (const Membership& member : group.members)
        server.Push(member.id, member.id == sender ? "chat__group" : "get_chat__group", event);
}

/// One of the simulated members says the next of those lines. They take turns, so no chance is used up.
void LetSomebodySay(Server& server, const Group& group, const char* lines) {
    const auto people = SimulatedMembers(server, group);
    if (people.empty()) return;
    const auto turn = std::size_t(LoadChat(server, group)["last"].Int() + 1);
    const Json& choices = Rules(server)[lines];
    Say(server, group, people[turn % people.size()],
        choices[(turn + 3 * std::size_t(group.id)) % choices.Size()].String());
}

/// Groups that simulated players lead take turns to talk, while a real member is there to hear it.
void KeepGroupsBusy(Server& server, std::size_t round) {
    Later(server, "chatter_every_seconds", [&server, round] {
        KeepGroupsBusy(server, round + 1);
        std::vector<Group> heard = AllGroups(server);
        std::erase_if(heard, [&](const Group& group) {
            const auto listens = [&](auto& member) { return server.IsOnline(member.id); };
            return !server.players.IsPracticePerson(group.members.front().id) ||
                   std::ranges::none_of(group.members, listens);
        });
        if (!heard.empty()) LetSomebodySay(server, heard[round % heard.size()], "chatter");
    });
}

void ReceiveMessage(Server& server, std::int64_t sender, const Json& message) {
    const std::int64_t groupId = IdOf(message["room"]);
    try {
        SpendOnMessage(server, sender);
        server.store.InTransaction(
            [&] { Say(server, LoadGroup(server, groupId), sender, message.Get("message", "")); });
    } catch (const Refusal&) {
        return server.Say("a group message was refused");
    }
    Later(server, "answer_after_seconds",
          [&server, groupId] { LetSomebodySay(server, LoadGroup(server, groupId), "replies"); });
}

Group GroupOfQuery(Call& call, Role least) {
    Group group = LoadGroup(call.server, call.Number("group_id", 0));
    group.Require(call.player, least);
    return group;
}

Json ListMessages(Call& call) {
    const Json chat = LoadChat(call.server, GroupOfQuery(call, Role::Member));
    const std::string offset = call.Query("offset");
    const auto limit = std::size_t(std::clamp(call.Number("limit", 20), 1, 100));
    Json page = Json::Array();
    for (std::size_t index = chat["messages"].Size(); index-- > 0 && page.Size() < limit;) {
        Json message = chat["messages"][index];
        if (!offset.empty() && NumberOfMessage(message["id"].String()) >= NumberOfMessage(offset)) continue;
        if (message["sender"].IsInt()) message.Set("sender", call.players.Card(message["sender"].Int()));
        page.Add(message);
    }
    return {{"chat_messages", page}};
}

Json DeleteMessage(Call& call) {
    const Group group = GroupOfQuery(call, Role::Admin);
    Json chat = LoadChat(call.server, group);
    Json::List messages = chat["messages"].Items();
    if (!std::erase_if(messages, [&](const Json& one) { return one["id"] == Json(call.Query("message_ids")); }))
        throw Refusal(404, "not_found", "چنین پیامی نیست");
    chat.Set("messages", messages);
    call.store.Set(0, ChatRecord(group), chat);
    return Json::Object();
}

Json ReportMessage(Call& call) {
    const std::string& id = call.path.at("message");
    Group group = LoadGroup(call.server, std::atoll(id.c_str()));
    group.Require(call.player);
    const Json chat = LoadChat(call.server, group);
    if (std::ranges::none_of(chat["messages"].Items(), [&](const Json& one) { return one["id"] == Json(id); }))
        throw Refusal(404, "not_found", "چنین پیامی نیست");
    Json reported = call.store.Get(call.player, "reported group messages");
    reported.Set(id, call.server.Now());
    call.store.Set(call.player, "reported group messages", reported);
    return Json::Object();
}

Json Summary(Call& call) {
    Json counts = Json::Array();
    for (Group& group : GroupsOf(call.server, call.player))
        counts.Add({{"group_id", group.id}, {"count", group.Find(call.player)->heard}});
    return counts;
}

}  // namespace

void Announce(Server& server, Group& group, const std::string& event, std::int64_t about, const std::string& text,
              const Json& gift) {
    Json line{{"type", event == "group_leveled_up" ? "level_up" : "system"}, {"message", text}};
    if (!gift.IsNull())
        line = {{"type", "donation"}, {"message", text}, {"sender", about}, {"config", {{"package", gift}}}};
    line = Append(server, group, about, line);
    const Json notice{{"group_id", group.id},
                      {"date", line["client_sent_time"]},
                      {"user", SocketCard(server, about)},
                      {"message", {{"id", line["id"]}, {"type", line["type"]}, {"message", text}}},
                      {"package", gift}};
    for (const Membership& member : group.members)
        server.Push(member.id, event, notice);
}

void GroupChatRoutes(Server& on) {
    on.Get("/api/social/group/chat", ListMessages);
    on.On("DELETE", "/api/social/group/chat/", DeleteMessage);
    on.Get("/api/social/group/chat/summary/", Summary);
    on.Get("/api/social/group/chat/{message}/report/", ReportMessage);
    on.Space("/social").events["chat"] = [&on](Member& member, const Json::List& arguments) {
        if (!arguments.empty()) ReceiveMessage(on, member.player, arguments[0]);
        return Json();
    };
    KeepGroupsBusy(on, 0);
}

}  // namespace practice::groups
