#pragma once
#include <set>

#include "practice/clans/clan_book.h"

namespace practice {

/// One clan's chat: its members' messages and its notices, in the order in which they were stored. Every change is
/// pushed to the members who have joined the room, and what a member may not do throws a Refusal.
class ClanChatRoom {
public:
    static constexpr const char* kSpace = "/clan";
    using MessageId = std::int64_t;
    struct Draft {
        std::int64_t sender = 0;
        std::string clientId, text, sticker;  // the sticker is a currency's name
        MessageId replyTo = 0;
        std::optional<std::int64_t> sentAt;  // for a past that the server invents
        bool notifies = true;
    };

    /// The first use gives the chat the clan's notices so far and, among simulated players, some talk.
    ClanChatRoom(Server& server, std::int64_t clan);
    static void CreateTables(Store& store);

    /// A client id that the sender has used before gives that message again.
    MessageId Send(const Draft& draft);
    void Edit(std::int64_t player, MessageId message, const std::string& text);
    void Delete(std::int64_t player, MessageId message);
    /// The player's present reaction is withdrawn by giving it again.
    void React(std::int64_t player, MessageId message, const std::string& reaction);
    void Report(std::int64_t player, MessageId message);
    /// Also puts those out of the room who are no members any more; one who was kicked is told first.
    void Announce(const ClanNotice& notice);

    /// From the cursor on, without it; 0 is the end at which the page begins.
    std::vector<MessageId> Page(MessageId cursor, bool isAscending, int limit) const;
    Json Describe(MessageId message, std::int64_t reader) const;

    /// Membership is checked at each push, not only here.
    void Admit(Member& connection) const;
    std::vector<SocketIoServer::MemberPtr> Connections() const;
    std::vector<std::int64_t> SimulatedMembers() const;

    const std::int64_t clan;

private:
    struct Stored {
        std::int64_t sender = 0;
        std::string type, body, clientId;  // the body is the text, the sticker, or a notice's JSON
        std::int64_t sentAt = 0, editedAt = 0;
        MessageId replyTo = 0;
    };
    std::optional<Stored> Find(MessageId message) const;
    Stored RequireMessage(MessageId message) const;
    Stored RequireOwn(std::int64_t player, MessageId message) const;
    void Seed();
    void TellStory(const Json& lines);
    void StoreNotice(const ClanNotice& notice);
    void Push(const std::string& event, MessageId message) const;
    void NotifyMembers(const Draft& draft) const;
    bool IsMember(std::int64_t player) const;

    Server& server_;
    Store& store_;
};

/// The simulated members' part: they answer a player, welcome a newcomer, and talk now and then while somebody listens.
class ClanChatPeople {
public:
    explicit ClanChatPeople(Server& server) : server_(server) {}
    void Answer(std::int64_t clan, std::int64_t player, ClanChatRoom::MessageId message);
    void Welcome(const ClanNotice& notice);
    void KeepTalking(std::int64_t clan);

private:
    /// `speak` gets the room and one of its simulated members, if it has any.
    void After(const char* delay, std::int64_t clan, std::function<void(ClanChatRoom&, std::int64_t)> speak);
    std::string ChooseLine(const char* topic);

    Server& server_;
    std::set<std::int64_t> talkingClans_;
};

class ClanNews;
void ServeClanChat(Server& on, ClanNews& news);

}  // namespace practice
