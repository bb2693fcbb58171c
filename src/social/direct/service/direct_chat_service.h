#pragma once
#include "engine/kernel/once_a_second.h"
#include "foundation/application/keep_current.h"
#include "social/chats/social_manager.h"
#include "social/direct/conversation/social_direct_chat_controller.h"
#include "social/direct/service/direct_chat_socket.h"

namespace social {

/// The server's settings. Until they have come, everything is on.
class DirectChatConfiguration final : public chat::ChatObject {
public:
    explicit DirectChatConfiguration(DirectChatApi& api) : api_(api) {}
    engine::Task<> LoadAsync();
    /// Turns off the feature that a refusal says is disabled, until the next load.
    void Learn(const DirectChatApiException& refusal);

    DirectChatConfigurationDto Current;
    engine::Event<> Changed;

private:
    DirectChatApi& api_;
};

/// The root of the one-to-one chat. It runs while the social page is in front; stopped, it only finishes sending what
/// the player has written, and keeps its caches.
class DirectChatService final : public DirectChatPort {
public:
    static constexpr foundation::TimeSpan AwayLongEnough{3000};

    explicit DirectChatService(ChatManager& chatManager);
    /// Null before the social socket has connected.
    static DirectChatService* TryGet() { return dynamic_cast<DirectChatService*>(SocialManager::TryGetDirectChat()); }

    bool IsActive() const override { return isActive_; }
    void Start() override;
    void Stop() override;
    bool IsFeatureEnabled() const override { return Configuration.Current.feature_enabled; }
    void CountUnread() override;
    void OpenChat(BtnPrivateChatDto with) override;
    engine::Task<bool> ShowConversation(int conversationId) override;
    void WatchPresence(const std::vector<int>& playerIds) override { FriendsPresence.Watch(playerIds); }
    void OverlayPresence(SocialUsers& friends) const override { FriendsPresence.Overlay(friends); }
    int HideBatchLimit() const override { return Configuration.Current.hide_batch_limit; }
    engine::Task<std::optional<HistoryPage>> GetMessages(int conversationId, int limit, std::string cursor) override;
    engine::Task<bool> HideMessages(int conversationId, std::vector<std::string> messageIds) override;
    void ForgetMessages(int conversationId) override;
    engine::Task<> RefreshConversation(int conversationId) override { return Inbox.RefreshAsync(conversationId); }

    int MyId() const;
    int TotalUnread() const { return totalUnread_; }
    const std::vector<DirectChatReactionTypeDto>& ReactionTypes() const { return reactionTypes_; }
    engine::Task<bool> SetMutedAsync(int conversationId, bool muted);

    /// The room's conversation, showing at once what it showed last time.
    SocialDirectChatController& OpenConversation(const ChatCache& room);
    /// One with something on its way lives on, so that it still goes out.
    void CloseConversation(int conversationId);
    /// A text that was sent there and hasn't got through. Empty while it is on its way.
    std::string UnsentTextIn(int conversationId) const;

    HttpDirectChatApi Api{{this, &DirectChatService::CanSend}};
    DirectChatConfiguration Configuration{Api};
    DirectChatReceipts Receipts{Api};
    ChatManagerInboxStore Store;
    DirectChatInbox Inbox{Api, Store, Receipts, {this, &DirectChatService::MyId}};
    DirectChatSocket Socket;
    DirectChatFriendsPresence FriendsPresence{Socket.Emitter()};

    engine::Event<const DirectChatEvent&> ChatEventReceived;
    engine::Event<> ResyncRequired, ReactionTypesChanged;
    engine::Event<int> TotalUnreadChanged;

private:
    void OnRetire() override;
    bool IsSending() const;
    bool CanSend() const { return isActive_ || (isFinishing_ && IsSending()); }
    void OnChatEvent(const DirectChatEvent& event);
    void OnResyncRequired();
    void OnFocusChanged(bool hasFocus);
    void OnConfigurationChanged();
    void ShowRoomsAnew();
    void LoadSettingsAndSummary();
    engine::Task<> LoadReactionTypes();
    engine::Task<bool> RefreshSummary();
    engine::Task<> LoadStickerNames();
    std::string StickerSlugOf(const std::string& name) const;
    void SetTotalUnread(int total);

    HttpDirectChatApi summaries_;  // which also come while the chat is stopped
    foundation::CurrentQuestion unreadQuestion_{{this, &DirectChatService::RefreshSummary}};
    engine::OnceASecond countAgain_{{this, [this] { unreadQuestion_.Ask(); }}};
    bool isActive_ = false;
    bool isFinishing_ = false;  // messages that were on their way when it was stopped still go out
    int greetedId_ = 0, totalUnread_ = 0;
    std::optional<foundation::DateTime> leftAt_;
    std::optional<engine::Task<>> stickersLoading_, reactionTypesLoading_, opening_;
    std::string openingWith_;  // the id of the player whose chat is opening
    std::vector<DirectChatReactionTypeDto> reactionTypes_;
    std::map<std::string, std::string> stickerSlugsByName_;
    std::map<int, DirectChatMessages> newestMessages_;
    std::map<int, engine::Own<SocialDirectChatController>> conversations_;
};

}  // namespace social
