#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace inbox {

using TapPayload = std::map<std::string, std::string>;

/// The values of a payload's "type".
namespace NotificationTapTypes {
inline constexpr auto ChatMessage = "chat_message", ClanChat = "clan_chat", FriendRequest = "friend_request",
                      InboxMessage = "inbox_message", MatchInvitation = "match_invitation",
                      ClanJoinRequest = "clan_join_request";
}

enum class NotificationTapDestination {
    None,
    Unknown,
    DirectChat,
    ClanChat,
    FriendRequest,
    Inbox,
    MatchInvitation,
    ClanJoinRequest
};

/// Where a tapped notification leads. Only the ids that belong to its destination are set.
struct NotificationTapRoute {
    static constexpr auto TypeKey = "type", ConversationIdKey = "conversation_id", SourceKey = "source",
                          NewsIdKey = "news_id", LobbyIdKey = "lobby_id", InvitationIdKey = "invitation_id",
                          JoinRequestIdKey = "join_request_id";

    NotificationTapDestination Destination = NotificationTapDestination::None;
    std::string Type;
    std::optional<int> ConversationId, NewsId, LobbyId, InvitationId, JoinRequestId;

    static NotificationTapRoute From(const TapPayload& data);
    /// Nothing unless the value is a positive number in plain digits.
    static std::optional<int> Id(const TapPayload& data, const std::string& key);
    std::string ToString() const;
};

/// A payload as a notification's intent data: "news_id=42&type=inbox_message".
namespace NotificationTapData {
std::string Encode(const TapPayload& data);
TapPayload Decode(const std::string& text);
}  // namespace NotificationTapData

/// The ids of the last taps, so that none is routed twice.
class NotificationTapHistory {
public:
    static constexpr std::size_t Kept = 20;

    explicit NotificationTapHistory(const std::string& saved);
    bool Contains(const std::string& tapId) const;
    /// False for an id that is empty or known.
    bool Add(const std::string& tapId);
    std::string Save() const;
    static std::string Normalized(std::string tapId);

private:
    std::vector<std::string> handled_;
};

}  // namespace inbox
