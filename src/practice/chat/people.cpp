/*
 * Gives a player some first conversations and makes practice people respond to messages sent to
 * them. LetPersonAnswer queues four delayed steps on the person's side of the conversation:
 * delivery, reading, typing and the answer, which AnswerMessage picks through ChooseChatAnswer and
 * sends. SeedConversations writes its stories with the same kind of draft, once per player. Clock
 * times are in milliseconds, while the delays are in seconds.
 */
#include "practice/chat/conversation.h"
#include "practice/social/friends.h"

// How the practice people chat. What they say and how long they take is in resources/practice/direct_chat.json.
namespace practice {
namespace {

constexpr std::int64_t kChatMinuteMillis = 60'000;
constexpr const char* kLastChatKey = "last chatted";

Conversation::Draft DraftOfLine(const Json& line, std::string clientId) {
    return {.clientId = std::move(clientId), .body = line.Get("text", ""), .sticker = line.Get("sticker", "")};
}

// The message is read when the answer is due, so the line is chosen from its content at that time.
// Its id makes the client id, as in answer-57.
void AnswerMessage(Server& server, Conversation& side, Conversation::MessageId message) {
    const Json line = ChooseChatAnswer(server, side.Message(message));
    auto draft = DraftOfLine(line, "answer-" + std::to_string(message));
    if (line.Get("quotes", false)) draft.replyTo = message;
    if (line.Has("reaction")) side.React(message, line["reaction"].String());
    side.SignalTyping("typing_stop");
    side.Send(draft);
}

}  // namespace

/// One of the lines of the first topic whose word is in the message. The last topic has no words, and fits all.
const Json& ChooseChatAnswer(Server& server, const Json& message) {
    const std::string heard = message["message_type"] == Json("sticker") ? "[sticker]" : message.Get("body", "");
    const auto isHeard = [&](const Json& word) { return heard.find(word.String()) != heard.npos; };
    const Json::List& topics = DirectChatRules(server)["answers"].Items();
    // The search stops before the last topic, so finding nothing leaves the iterator on that one,
    // and it can be used without a check. The list of answers must not be empty.
    const auto topic = std::ranges::find_if(topics.begin(), topics.end() - 1, [&](const Json& candidate) {
        return std::ranges::any_of(candidate["words"].Items(), isHeard);
    });
    return server.PickLine((*topic)["lines"]);
}

void SeedConversations(Server& server, std::int64_t player) {
    if (!server.store.Get(player, "first conversations").IsNull()) return;
    // Set before the friendship check, so a story skipped below is not told later if the two
    // become friends.
    server.store.Set(player, "first conversations", true);
    for (const Json& story : DirectChatRules(server)["first_conversations"].Items()) {
        if (!AreFriends(server, player, story["with"].Int())) continue;
        Conversation own = Conversation::Between(server, player, story["with"].Int());
        Conversation other = own.OtherSide();
        Conversation::MessageId last = 0;
        for (const Json& line : story["lines"].Items()) {
            // The previous message's id keeps the client ids apart: in conversation 12, if the
            // first line becomes message 80, the first two lines get first-12-0 and first-12-80.
            auto draft = DraftOfLine(line, fmt::format("first-{}-{}", own.id, last));
            draft.sentAt = server.Now() - line["minutes_ago"].Int() * kChatMinuteMillis;
            if (line.Get("quotes", false)) draft.replyTo = last;
            last = (line.Get("own", false) ? own : other).Send(draft);
        }
        // The other side is marked as having read the whole story, while a story with unread set
        // leaves the player's own mark alone.
        other.Acknowledge(last, last);
        if (!story.Get("unread", false)) own.Acknowledge(last, last);
    }
}

void MarkChatting(Server& server, std::int64_t person) { server.store.Set(person, kLastChatKey, server.Now()); }

bool IsChatting(Server& server, std::int64_t person) {
    // Three minutes are 180,000 ms, and the chat is over once exactly that much has passed.
    // Without a stored time 0 is used, which lies far enough back to give false.
    constexpr std::int64_t kStaysMinutes = 3;
    return server.Now() - server.store.Get(person, kLastChatKey).Or<std::int64_t>(0) <
           kStaysMinutes * kChatMinuteMillis;
}

void LetPersonAnswer(Server& server, const Conversation& conversation, Conversation::MessageId message) {
    if (!server.players.IsPracticePerson(conversation.peer)) return;
    MarkChatting(server, conversation.peer);
    // Each delay counts from now and not from the step before, so the numbers in seconds_until
    // decide the order of the steps. The side and the action are copied, because they run after
    // this function has returned.
    const auto after = [&](const char* delay, std::function<void(Conversation&)> act) {
        const double seconds = DirectChatRules(server)["seconds_until"][delay].Number();
        server.ActAfter(seconds, [side = conversation.OtherSide(), act]() mutable { act(side); });
    };
    // Of several messages in a row, only the last gets an answer.
    const auto isLast = [message](const Conversation& side) { return side.Page(0, false, 1) == std::vector{message}; };
    after("delivered", [message](Conversation& side) { side.Acknowledge(message, 0); });
    after("read", [message](Conversation& side) { side.Acknowledge(message, message); });
    // If the player sends 57 and then 58 before this runs, the newest id is 58 and the step for 57
    // does nothing.
    after("typing", [isLast](Conversation& side) {
        if (isLast(side)) side.SignalTyping("typing_start");
    });
    after("answer", [&server, isLast, message](Conversation& side) {
        if (isLast(side)) AnswerMessage(server, side, message);
    });
}

}  // namespace practice
