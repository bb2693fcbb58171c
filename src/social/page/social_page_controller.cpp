#include "social/page/social_page_controller.h"

#include "engine/kernel/world.h"
#include "foundation/analytics/micro_events.h"
#include "net/socket/socket_io_manager.h"
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"
#include "social/lists/social_motion.h"
#include "social/page/create_social_leaderboard.h"
#include "ui/navigation/meta_page_refresh_scheduler.h"
#include "ui/navigation/page_loading_indicator.h"

using namespace engine;
using foundation::Listen;

namespace social {
namespace {

void LoadChatList(ui::Identifiers::InitializeChatlist which) {
    if (auto* loader = InitializeChatListComponent::Find(which)) loader->Execute({});
}

void StopDirectChat() {
    if (DirectChatPort* chat = SocialManager::TryGetDirectChat()) chat->Stop();
}

}  // namespace

const TypeOf<SocialTabView> SocialTabView::type{
    "Features.Social.SocialTabView",
    {Field("layout", &SocialTabView::layout), Field("label", &SocialTabView::label),
     Field("activeTab", &SocialTabView::activeTab), Field("selectedSize", &SocialTabView::selectedSize),
     Field("deselectedSize", &SocialTabView::deselectedSize), Field("duration", &SocialTabView::duration)}};

void SocialTabView::Show(bool selected, Change change) {
    const Vec2 from{layout->flexible.x, layout->preferred.y};
    const Vec2 to = selected ? selectedSize : deselectedSize;
    const auto resize = [this, from, to](double progress) {
        layout->flexible.x = std::lerp(from.x, to.x, progress);
        layout->preferred.y = std::lerp(from.y, to.y, progress);
        Layout::Mark(GetNode());
    };
    activeTab->SetActive(selected);
    label->SetLook(selected ? "tab" : "tab.off");
    sequence_.Kill();
    if (change == Change::Animated && Enabled())
        sequence_ = Tween::Steps(*this, duration, resize).SetEase(Ease::OutCubic);
    else
        resize(1);
}

const TypeOf<SocialPageController> SocialPageController::type{
    "Features.Social.SocialPageController",
    {Base<ui::SinglePageController>(), Field("tabs", &SocialPageController::tabs),
     Field("viewPanels", &SocialPageController::viewPanels), Field("createTab", &SocialPageController::createTab),
     Field("socketError", &SocialPageController::socketError),
     Field("chatViewParent", &SocialPageController::chatViewParent)}};

SocialPageController* SocialPageController::Find() { return World::Get().Find<SocialPageController>(true); }

std::optional<SocialUsers> SocialPageController::LatestFriends() {
    const SocialPageController* page = Find();
    return page ? page->createTab->Friends() : std::nullopt;
}

void SocialPageController::OnCreate() {
    for (int index = 0; index < std::ssize(tabs); ++index) {
        Button& button = *tabs[std::size_t(index)]->GetNode().Find<Button>();
        button.clicked.Add(this, [this, index] { OnSelectorBar(index); });
    }
    createTab->CreateFriendTabEnded.Add(this, [this](bool succeeded) { friendsDataInitialized_ |= succeeded; });
    createTab->FriendsUpdated.Add(this, &SocialPageController::OnFriendsUpdated);
    Listen<OnGetChat>(this, [this] { reloadChatList_.Ask(); });
    Listen<OnChat>(this, [this] { reloadChatList_.Ask(); });
    Listen<SocialManagerIsReady>(this, &SocialPageController::SubscribeToSocialManager);
    if (SocialManager::TryGet()) SubscribeToSocialManager();
    if (shownTab_ < 0) ShowTab(kFriendsTab);
}

// The lists have spinners and failure states of their own, which the strip's spinner would cover.
void SocialPageController::OnStart() {
    for (auto* indicator : GetNode().FindAll<ui::PageLoadingIndicator>())
        indicator->GetNode().FindOrAdd<CanvasGroup>().alpha = 0;
}

void SocialPageController::OnDestroy() { StopDirectChat(); }

void SocialPageController::SubscribeToSocialManager() {
    if (isFocused) StartDirectChat();
    if (DirectChatPort* chat = SocialManager::TryGetDirectChat())
        chat->presenceChanged.Add(createTab.Get(), &CreateTab_FriendsService::ApplyPresence);
    if (createTab->Friends()) OnFriendsUpdated(*createTab->Friends());
    if (shownTab_ == kChatsTab) InitializeChatsTab();
    LoadChatList(ui::Identifiers::InitializeChatlist::Group);
    // The socket repeats nothing that was said while it was down.
    foundation::ServiceLocator::Find<net::SocketIOManager>().OnConnected.Add(this, [this] {
        LoadChatList(ui::Identifiers::InitializeChatlist::Group);
        if (shownTab_ == kChatsTab && socketError->ActiveSelf()) InitializeChatsTab();
    });
}

void SocialPageController::OnFriendsUpdated(const SocialUsers& friends) {
    CreateSocialLeaderboard::RefreshIfShown();
    SocialManager* manager = SocialManager::TryGet();
    if (!manager) return;
    if (manager->DirectChat) manager->DirectChat->WatchPresence(PlayerIdsOf(friends));
    if (UpdateCacheNameAndAvatar(*manager->chatManager, friends)) ReloadChatList();
}

void SocialPageController::StartDirectChat() {
    DirectChatPort* chat = SocialManager::TryGetDirectChat();
    if (!chat || chat->IsActive()) return;
    chat->Start();
    LoadChatList(ui::Identifiers::InitializeChatlist::Social);
}

Task<> SocialPageController::PrepareState() {
    isFocused = true;
    if (auto& scheduler = ui::MetaPageRefreshScheduler::Instance) scheduler->OnPageNavigated(ui::GamePages::SOCIAL);
    StartDirectChat();
    RevealTab(shownTab_);
    foundation::Raise(analytics::VisitSocialPage(), this);
    co_return;
}

Task<> SocialPageController::OnChosen() {
    OnSelectorBar(kFriendsTab);
    co_return;
}

Task<> SocialPageController::OnBeforeStateChange() {
    isFocused = false;
    StopDirectChat();
    co_return;
}

void SocialPageController::OnBackButtonPressed() {
    if (auto* conversation = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social))
        conversation->OnBack();
    else
        SinglePageController::OnBackButtonPressed();
}

Task<bool> SocialPageController::InitializeData() {
    if (!CanRefreshData()) co_return false;
    if (friendsDataInitialized_) co_return true;
    const bool succeeded = co_await createTab->Build({.ForceRebuild = true});
    friendsDataInitialized_ |= succeeded;
    co_return succeeded;
}

Task<bool> SocialPageController::RefreshData() {
    if (!CanRefreshData()) co_return false;
    friendsDataBusy_ = true;
    auto refresh = FriendsPageDataRefresher::Get().Refresh(*createTab);
    co_await refresh.Finished();
    friendsDataBusy_ = false;
    co_return co_await refresh;
}

void SocialPageController::OnSelectorBar(int index) {
    ShowTab(index);
    if (index == kChatsTab) InitializeChatsTab();
    if (index == kFriendsTab && isFocused && !friendsDataInitialized_ && !IsDataBusy()) createTab->Execute({});
}

void SocialPageController::ShowTab(int index) {
    const bool animate = shownTab_ >= 0 && shownTab_ != index;
    shownTab_ = index;
    for (std::size_t tab = 0; tab < tabs.size(); ++tab) {
        viewPanels[tab]->SetActive(int(tab) == index);
        tabs[tab]->Show(int(tab) == index, animate ? SocialTabView::Change::Animated : SocialTabView::Change::AtOnce);
    }
    if (!animate) return;
    SocialMotion::Open(*viewPanels[std::size_t(index)]);
    RevealTab(index);
}

void SocialPageController::RevealTab(int index) {
    if (index == kFriendsTab) createTab->column->Reveal();
}

void SocialPageController::InitializeChatsTab() {
    const bool isConnected = foundation::ServiceLocator::Find<net::SocketIOManager>().Connected;
    socketError->SetActive(!isConnected);
    if (isConnected)
        WaitFrame({this, [this] { ReloadChatList(true); }}, 1);
    else if (ChatListPort* chatList = ChatList())
        chatList->RemoveChatLists();
}

void SocialPageController::ReloadChatList(bool reveal) {
    SocialManager* manager = SocialManager::TryGet();
    ChatListPort* chatList = ChatList();
    if (!manager || !chatList) return;
    const bool isTurnedOff = manager->DirectChat && !manager->DirectChat->IsFeatureEnabled();
    std::vector<ChatRoom> chats;
    if (!isTurnedOff)
        std::ranges::copy_if(manager->chatManager->LoadChats(), std::back_inserter(chats), &ChatCache::HasMessages);
    chatList->ShowChatTurnedOff(isTurnedOff);
    chatList->ReloadChatList(chats, reveal);
}

const TypeOf<RefreshSocialDataComponent> RefreshSocialDataComponent::type{
    "Features.Social.RefreshSocialDataComponent",
    {Base<ui::ComponentAbstract>(), Field("identifier", &RefreshSocialDataComponent::identifier),
     Field("icon", &RefreshSocialDataComponent::icon)}};

void RefreshSocialDataComponent::Operation() {
    using enum ui::Identifiers::Identifier_RefreshSocialData;
    switch (identifier) {
    case Friends:
    case Groups: return Rebuild(*GetNode().FindAbove<CreateTabComponent>()).Forget();
    case Chats: return GetNode().FindAbove<SocialPageController>()->InitializeChatsTab();
    case Leaderboard: return CreateSocialLeaderboard::RefreshIfShown();
    default: FailForIdentifier();
    }
}

Task<> RefreshSocialDataComponent::Rebuild(CreateTabComponent& tab) {
    if (std::exchange(refreshing_, true)) co_return;
    SocialMotion::Spin(*icon);
    const bool succeeded = co_await tab.Build();
    refreshing_ = false;
    SocialMotion::StopSpinning(*icon);
    SocialMotion::Bounce(*icon);
    if (succeeded) tab.column->Reveal();
}

}  // namespace social
