#pragma once
#include "engine/motion/tween.h"
#include "engine/view/layout.h"
#include "social/chats/chat_manager.h"
#include "social/friends/create_tab_friends.h"
#include "ui/navigation/single_page_controller.h"

namespace social {

/// The list of conversations, anywhere in the page's chats panel.
struct ChatListPort {
    virtual ~ChatListPort() = default;
    virtual void ReloadChatList(const std::vector<ChatRoom>& chats, bool reveal) = 0;
    virtual void ShowChatTurnedOff(bool isTurnedOff) = 0;
    virtual void RemoveChatLists() = 0;
};

/// A tab button, which grows while it is selected.
class SocialTabView final : public engine::Component {
public:
    static const engine::TypeOf<SocialTabView> type;
    enum class Change { AtOnce, Animated };

    void Show(bool selected, Change change);
    void OnDisable() override { sequence_.Kill(true); }

private:
    engine::Ref<engine::LayoutElement> layout;
    engine::Ref<engine::Label> label;
    engine::Ref<engine::Node> activeTab;
    // The flexible width and the preferred height.
    engine::Vec2 selectedSize{1.25, 54}, deselectedSize{1, 46};
    double duration = 0.25;
    engine::Tween sequence_;
};

/// The page of friends, chats and the friends' ranking. It loads only while it is the current page.
class SocialPageController final : public ui::SinglePageController {
public:
    static const engine::TypeOf<SocialPageController> type;
    static constexpr int kFriendsTab = 0, kChatsTab = 1, kLeaderboardTab = 2;

    /// The home scene's, or null.
    static SocialPageController* Find();
    /// The friends as the home scene's page last had them; nothing before they have loaded.
    static std::optional<SocialUsers> LatestFriends();

    void OnSelectorBar(int index);

    void InitializeChatsTab();
    void ReloadChatList(bool reveal = false);
    void StartDirectChat();

    engine::Ref<CreateTab_FriendsService> createTab;
    engine::Ref<engine::Node> chatViewParent;  // covers the page, for an open conversation

    engine::Task<> PrepareState() override;
    engine::Task<> OnChosen() override;
    engine::Task<> OnBeforeStateChange() override;
    void OnBackButtonPressed() override;

    bool UsesBackgroundData() const override { return true; }
    bool CanRefreshData() const override { return isFocused; }
    bool IsDataInitialized() const override { return friendsDataInitialized_; }
    bool IsDataBusy() const override { return friendsDataBusy_ || createTab->IsBuilding(); }
    engine::Task<bool> InitializeData() override;
    engine::Task<bool> RefreshData() override;

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    void SubscribeToSocialManager();
    void OnFriendsUpdated(const SocialUsers& friends);
    void ShowTab(int index);
    void RevealTab(int index);
    ChatListPort* ChatList() const { return viewPanels[kChatsTab]->FindBelow<ChatListPort>(); }

    std::vector<engine::Ref<SocialTabView>> tabs;
    std::vector<engine::Ref<engine::Node>> viewPanels;
    engine::Ref<engine::Node> socketError;

    engine::OnceAFrame reloadChatList_{{this, [this] { ReloadChatList(); }}};
    int shownTab_ = -1;
    bool friendsDataInitialized_ = false;
    bool friendsDataBusy_ = false;
};

/// A refresh button. The one in a section's header builds the column that it stands in.
class RefreshSocialDataComponent final
    : public ui::SwitchedFacadeComponent<ui::Identifiers::Identifier_RefreshSocialData> {
public:
    static const engine::TypeOf<RefreshSocialDataComponent> type;

private:
    void Operation() override;
    engine::Task<> Rebuild(CreateTabComponent& tab);

    engine::Ref<engine::Node> icon;
    bool refreshing_ = false;
};

}  // namespace social
