#pragma once
#include "foundation/services/service_locator.h"
#include "social/api/friendship_requests.h"
#include "social/chats/chat_manager.h"

namespace social {

/// Whom a one-to-one chat is opened with.
struct BtnPrivateChatDto {
    std::string PlayerId;
    std::string OpponnentProfileName, OpponnentProfileTheme, Avatar;
    engine::Callback<void()> CloseProfilePopup = {};
    engine::Callback<void(bool)> ShowBusy = {};
};

/// The direct chat as the social page, the profile and the confirmations use it.
struct DirectChatPort : engine::Object {
    struct HistoryPage {
        struct Message {
            std::string id;
            bool isDeleted = false;
        };
        std::vector<Message> results;  // newest first
        bool hasNext = false;
    };

    virtual bool IsActive() const = 0;
    virtual void Start() = 0;
    virtual void Stop() = 0;
    virtual bool IsFeatureEnabled() const = 0;
    /// Asks the server, unless the chat runs and knows.
    virtual void CountUnread() = 0;
    virtual void OpenChat(BtnPrivateChatDto with) = 0;
    /// Opens one of the player's conversations over the social page, which must show. False: there is no such one.
    virtual engine::Task<bool> ShowConversation(int conversationId) = 0;

    // The friends' live presence.
    virtual void WatchPresence(const std::vector<int>& playerIds) = 0;
    virtual void OverlayPresence(SocialUsers& friends) const = 0;
    engine::Event<> presenceChanged;

    // For clearing a conversation. A failure is nothing, or false.
    virtual int HideBatchLimit() const = 0;
    virtual engine::Task<std::optional<HistoryPage>> GetMessages(int conversationId, int limit, std::string cursor) = 0;
    virtual engine::Task<bool> HideMessages(int conversationId, std::vector<std::string> messageIds) = 0;
    virtual void ForgetMessages(int conversationId) = 0;
    virtual engine::Task<> RefreshConversation(int conversationId) = 0;
};

/// The account's live chat state. It exists from the first connect of the social socket until the account ends.
class SocialManager final : public engine::Object, public foundation::Service {
public:
    SocialManager();

    /// Null before the socket has connected.
    static SocialManager* TryGet() { return foundation::ServiceLocator::TryFind<SocialManager>(); }
    static DirectChatPort* TryGetDirectChat() { return TryGet() ? TryGet()->DirectChat.get() : nullptr; }

    /// Fetches the experience that each group level needs. The stored numbers stay after a failure.
    void UpdateGroupThresholds();

    engine::Own<ChatManager> chatManager = engine::Make<ChatManager>();
    engine::Own<ChatManager> groupManager;
    engine::Own<DirectChatPort> DirectChat;
};

/// Raised when the manager has been made and registered.
struct SocialManagerIsReady : foundation::GameEvent {};

/// Makes and ends the `SocialManager`.
class SocialManagerInstaller final : public engine::Object, public foundation::Service {
public:
    SocialManagerInstaller();
    void RegisterRequireServices();
};

/// Opens the one-to-one chat, or says why it can't be opened now.
void OpenPrivateChat(BtnPrivateChatDto with);

/// Takes over the names and avatars of a fresh list of friends. True when a room has changed.
bool UpdateCacheNameAndAvatar(ChatManager& rooms, const SocialUsers& friends);

}  // namespace social
