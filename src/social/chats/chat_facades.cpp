#include "social/chats/chat_facades.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "net/socket/socket_io_manager.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/util/player_golden_name.h"

using namespace engine;

namespace social {
namespace {

void ShowHudAndNavigator(bool shown) {
    if (auto* pages = World::Get().Find<ui::PagesHolderAndNavigator>()) pages->ShowHudAndNavigation(shown);
}

}  // namespace

const TypeOf<InitializeChatListComponent> InitializeChatListComponent::type{
    "Features.Social.InitializeChatListComponent",
    {Base<ui::ComponentAbstract>(), Optional("socketConnectError", &InitializeChatListComponent::socketConnectError)}};

InitializeChatListComponent* InitializeChatListComponent::Find(ui::Identifiers::InitializeChatlist identifier) {
    for (InitializeChatListComponent* loader : World::Get().FindAll<InitializeChatListComponent>(true))
        if (loader->Identifier() == identifier) return loader;
    return nullptr;
}

void InitializeChatListComponent::Operation() {
    fixingCache.clear();
    RemoveBrokenCaches();
    ClearCache();
    StartGivingData();
    foundation::LogInfo("#IntializeChatList# {} Execute", EnumName(Identifier()));
}

void InitializeChatListComponent::RemoveBrokenCaches() {
    const auto isBroken = [](const ChatRoom& room) { return room->id.empty(); };
    if (std::erase_if(Manager().chatList, isBroken) > 0) Manager().UpdateChatListCache();
}

// What an earlier version stored is dropped once.
void InitializeChatListComponent::ClearCache() {
    if (foundation::Data<foundation::InitializeChats>()) return;
    Manager().chatList.clear();
    Manager().UpdateChatListCache();
    foundation::SetData<foundation::InitializeChats>(true);
}

void InitializeChatListComponent::FixSpecificCache(const std::vector<SummeryModel>& summaries) {
    foundation::LogInfo("#InitializeChatList# Fix specific cache : {}", dto.CacheShouldFix);
    const auto summary = std::ranges::find(summaries, dto.CacheShouldFix, &SummeryModel::Id);
    if (summary != summaries.end())
        AppendOrFixCache(std::to_string(summary->Id), summary->Count);
    else if (dto.CacheInitilizingEnded.Alive())
        dto.CacheInitilizingEnded(RemoveCache(dto.CacheShouldFix));
}

void InitializeChatListComponent::CheckInitializeWillBeCompelete(const std::string& opponent) {
    fixingCache.erase(opponent);
    if (foundation::ServiceLocator::Find<net::SocketIOManager>().Connected) {
        ReloadChaches();
        if (socketConnectError) socketConnectError->SetActive(false);
    }
    if (!FixAllCaches() && std::to_string(dto.CacheShouldFix) == opponent) dto.CacheInitilizingEnded(false);
}

using RoomView = CreateChatViewComponent;

const TypeOf<CreateChatViewComponent> CreateChatViewComponent::type{
    "Features.Social.CreateChatViewComponent",
    {Base<ui::ComponentAbstract>(), Field("roomName", &RoomView::roomName),
     Optional("avatarImage", &RoomView::avatarImage), engine::Operation("OnBack", &RoomView::OnBack),
     engine::Operation("OnSend", &RoomView::OnSend)}};

namespace {

/// Asked for with every message, so that the scene needn't be searched.
struct EnabledRoomViews final : foundation::StateService<EnabledRoomViews> {
    std::vector<Ref<CreateChatViewComponent>> views;
};

}  // namespace

CreateChatViewComponent* CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView identifier) {
    for (auto& view : EnabledRoomViews::Get().views)
        if (view->Identifier() == identifier && view->dto.Chat) return view.Get();
    return nullptr;
}

void CreateChatViewComponent::Operation() {
    ShowRoom();
    if (dto.Chat->notSeenMessagesCount > 0 || !dto.Chat->notSeenMessages.empty()) ReadChat();
    ShowHudAndNavigator(false);
    ChatManager::RemoveMessagesOutOfChunk(dto.Chat->messages);
}

void CreateChatViewComponent::ShowRoom() {
    roomName->SetText(dto.Chat->name);
    ui::PlayerGoldenNameTheme::Apply(*roomName, dto.Chat->profileTheme);
    if (avatarImage) assets::AvatarImage::SetAvatarIcon(*avatarImage, dto.Chat->avatar);
}

void CreateChatViewComponent::OnEnable() {
    EnabledRoomViews::Get().views.push_back(this);
    if (dto.Chat) ShowHudAndNavigator(false);
}

void CreateChatViewComponent::OnDisable() {
    if (auto* enabled = foundation::ServiceLocator::TryFind<EnabledRoomViews>()) std::erase(enabled->views, this);
    if (dto.Chat) ShowHudAndNavigator(true);
}

}  // namespace social
