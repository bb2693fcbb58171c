#pragma once
#include "foundation/services/event_manager.h"
#include "social/api/chat_requests.h"
#include "social/api/friendship_requests.h"

namespace social {

/// The player has accepted or ignored a friend request, on whatever screen.
struct FriendRequestAnswered : foundation::GameEvent {
    explicit FriendRequestAnswered(int requestId, int newFriend = 0) : requestId(requestId), newFriend(newFriend) {}
    int requestId;  // 0 when the player has asked somebody, who may have asked them before
    int newFriend;  // their id, once the request is accepted
};

/// The social screens' calls to the main server. It keeps nothing between them. When the answer to a change is lost, it
/// asks the server whether the change was made, and tells a late outcome (`isLate`) itself.
class SocialServerManager final : public engine::Object, public foundation::Service {
public:
    template <class T = net::NoData> using Response = engine::Task<net::Reply<T>>;

    static SocialServerManager& Get() { return foundation::ServiceLocator::Find<SocialServerManager>(); }

    // Nothing after a failure. Entries that name no player are left out.
    engine::Task<std::optional<SocialUsers>> GetFriendsFromServer();
    engine::Task<std::optional<SocialUsers>> GetFriendRequests();
    engine::Task<std::optional<SocialUsers>> GetRecentlyPlaymate();

    /// Shows a toast when the two are friends already.
    engine::Task<FriendRequestResult> AddFriend(FriendAddress to);
    /// Gives the new friend's entry.
    Response<SocialUsersDataStructure> AcceptFriendRequest(int requestId, int senderId);
    Response<> IgnoreFriendRequest(int requestId);
    /// A success also when the friendship had ended before.
    Response<> Unfriend(int friendId);

    Response<GetChatsResponse> ListChats(const RequestToLoadOlderMessages& page);
    Response<GetConversationsResponse> GetConversations();
    Response<GetSummaryResponse> GetSummary();
    Response<ReadChatResponse> ReadChats(const std::vector<std::string>& chatIds);
    Response<ReportChatResponse> ReportChat(const std::string& messageId);
    Response<DeleteConversationResponse> DeleteConversation(int contact);
};

/// The signed-in player's id; 0 when there is none.
int OwnPlayerId();

}  // namespace social
