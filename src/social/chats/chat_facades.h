#pragma once
#include "engine/view/graphics.h"
#include "social/chats/chat_manager.h"
#include "ui/facades/facade_component.h"

/// What the direct chat and the groups' chat share: preparing a list of rooms, and opening one room.
namespace social {

struct InitializeChatListDto {
    int CacheShouldFix = 0;  // the one room to load anew; 0 for all
    /// When that room is done. True: it is no longer the player's, and was removed.
    engine::Callback<void(bool)> CacheInitilizingEnded = {};
};

/// Clears broken rooms from a list; a subclass then fetches and fills its rooms.
class InitializeChatListComponent : public ui::FacadeComponent<InitializeChatListDto> {
public:
    static const engine::TypeOf<InitializeChatListComponent> type;

    struct SummeryModel {
        int Id = 0;
        int Count = 0;  // of unread messages
    };

    /// The scene's, also on a page that is hidden; or null.
    static InitializeChatListComponent* Find(ui::Identifiers::InitializeChatlist identifier);
    virtual ui::Identifiers::InitializeChatlist Identifier() const = 0;

    std::map<std::string, foundation::DateTime> fixingCache;  // the rooms that are loading, and since when

protected:
    void Operation() override;

    virtual ChatManager& Manager() = 0;
    virtual void StartGivingData() = 0;
    virtual bool RemoveCache(int id) = 0;
    virtual void AppendOrFixCache(const std::string& id, int unreadCount) = 0;
    virtual void ReloadChaches() = 0;

    bool FixAllCaches() const { return dto.CacheShouldFix == 0; }
    void FixSpecificCache(const std::vector<SummeryModel>& summaries);
    /// Call it when a room has been loaded.
    void CheckInitializeWillBeCompelete(const std::string& opponent);

    engine::Ref<engine::Node> socketConnectError;  // optional

private:
    void RemoveBrokenCaches();
    void ClearCache();
};

struct CreateChatViewDto {
    ChatRoom Chat;
    engine::Ref<engine::Node> NotSeenMessagesObj = {};  // the unread mark on the row that opened it
};

/// The view of one open room. It covers the HUD and the bar, which come back when it goes.
class CreateChatViewComponent : public ui::FacadeComponent<CreateChatViewDto> {
public:
    static const engine::TypeOf<CreateChatViewComponent> type;  // its operations: OnBack, OnSend

    /// The view of that kind that shows a room now, or null.
    static CreateChatViewComponent* FindOpen(ui::Identifiers::ChatView identifier);
    virtual ui::Identifiers::ChatView Identifier() const = 0;

    std::string Id() const { return dto.Chat ? dto.Chat->id : ""; }
    /// Shows the room's name and picture as they are now.
    virtual void ShowRoom();

    virtual void OnBack() = 0;
    /// It still moves out of the screen.
    virtual bool IsClosing() const { return false; }
    virtual void OnSend() {}
    virtual void OnSendSticker(const std::string& /*stickerId*/) {}
    virtual void OnUpdateLevelBar() {}

    void OnEnable() override;  // an override of these two calls the base
    void OnDisable() override;

protected:
    void Operation() override;

    /// Marks the room's unseen messages as read. Called only when it has some.
    virtual void ReadChat() = 0;

    engine::Ref<engine::Label> roomName;
    engine::Ref<engine::Image> avatarImage;  // optional
};

}  // namespace social
