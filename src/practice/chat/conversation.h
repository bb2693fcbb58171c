#pragma once
#include "practice/server.h"

namespace practice {

void DirectChatRoutes(Server& on);
void OlderChatRoutes(Server& on);

const Json& DirectChatRules(const Server& server);  // resources/practice/direct_chat.json
/// Fixed in width, so that ids sort by age as text. 0 is no message, and gives null.
Json MessageIdText(std::int64_t message);
std::int64_t MessageIdOf(const Json& text);  // 0 for anything else

// Checks that the other chats share. Each throws a Refusal.
void SpendOnMessage(Server& server, std::int64_t sender);  // of the sender's budget
std::string CheckedMessageBody(const Call& call, const char* member);
std::string OwnedStickerOf(Call& call);  // the name of "sticker_id", which is a currency's id or name
std::string CheckedReaction(const Call& call);

/// A position in a change feed: the time of a change, and the id of what changed.
struct FeedPosition {
    std::int64_t time = 0, id = 0;
};

/// A one-to-one conversation, as one of its two members sees it. Every change is pushed to those whom it concerns, and
/// what a member may not do throws a Refusal.
class Conversation {
public:
    using MessageId = std::int64_t;
    struct Draft {
        std::string clientId, body, sticker, clientTime;  // the sticker is a currency's name
        MessageId replyTo = 0;
        std::optional<std::int64_t> sentAt;  // for a past that the server invents
    };

    static void CreateTables(Store& store);
    /// Finds it or begins it.
    static Conversation Between(Server& server, std::int64_t player, std::int64_t peer);
    /// Refuses a player who is no member.
    Conversation(Server& server, std::int64_t id, std::int64_t player);
    Conversation OtherSide() const { return {server_, id, peer}; }

    Json Describe() const;
    Json Message(MessageId message) const;
    int UnreadCount() const;
    std::vector<MessageId> Page(MessageId cursor, bool ascending, int limit) const;
    std::vector<FeedPosition> ChangesAfter(FeedPosition position, int limit) const;
    void RequireWritable() const;

    /// The message that the player has sent under this client id, or 0.
    MessageId FindSent(const std::string& clientId) const;
    MessageId Send(const Draft& draft);
    void Edit(MessageId message, const std::string& body);
    void Delete(const std::vector<MessageId>& messages);
    void Hide(const std::vector<MessageId>& messages);
    /// An empty slug withdraws the reaction.
    Json React(MessageId message, const std::string& slug);
    void Report(MessageId message, const std::string& reason, const std::string& text);
    void Acknowledge(MessageId delivered, MessageId read);
    void Mute(bool muted);
    void SignalTyping(const std::string& event) const;

    const std::int64_t id, player;
    std::int64_t peer = 0;

private:
    struct Stored {
        std::int64_t sender = 0;
        bool isSticker = false, isVisible = false;
    };
    Stored Look(MessageId message) const;
    Stored RequireVisible(MessageId message) const;
    void RequireOwn(MessageId message) const;
    Json ReplyPreview(MessageId message) const;
    Json ReactionCounts(MessageId message) const;
    /// Puts the conversation, and the message if there is one, at the end of their feeds.
    void Touch(MessageId message = 0);
    void Push(std::int64_t to, const std::string& type, Json event) const;
    void PushToBoth(const std::string& type, const Json& event) const;
    void PushMessage(const std::string& type, MessageId message) const;

    Server& server_;
    Store& store_;
};

/// Gives a new account its first conversations, once.
void SeedConversations(Server& server, std::int64_t player);
/// If the peer is a practice person, they receive the message, read it, type and answer.
void LetPersonAnswer(Server& server, const Conversation& conversation, Conversation::MessageId message);
/// Whether a practice person has been chatting in the last minutes, which keeps them online.
bool IsChatting(Server& server, std::int64_t person);
void MarkChatting(Server& server, std::int64_t person);
/// A line of the rules that answers a message with "message_type" and "body".
const Json& ChooseChatAnswer(Server& server, const Json& message);

}  // namespace practice
