/*
 * Builds the account's chat state when the social socket connects and takes it down when the
 * account ends. The installer waits until the game features are set up, then listens for connects;
 * the first one makes and registers the manager, and each one has the unread messages counted
 * again. The free functions reach the chats through that manager or get the list passed in, so
 * they also work out what to do before it exists.
 */
#include "social/chats/social_manager.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/services/game_events.h"
#include "net/socket/socket_io_manager.h"
#include "social/api/chat_requests.h"
#include "social/direct/service/direct_chat_service.h"
#include "social/groups/api/group_server_manager.h"
#include "social/groups/chat/group_manager.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::Listen;
using foundation::ServiceLocator;

namespace social {
namespace {

void ExpireCachedProfile(const std::string& playerId) {
    auto& cache = ServiceLocator::Find<foundation::FeatureLevelCacheScheduler>();
    cache.ScheduleCacheUntilADeadline(foundation::DateTime(), "other_profile_cache" + playerId, "");
}

}  // namespace

SocialManager::SocialManager() {
    chatManager->LoadStoredChats();
    // The rooms are loaded before the service gets the list by reference. The service is also
    // declared after the list, so it is destroyed first.
    DirectChat = Make<DirectChatService>(*chatManager);
    groupManager = groups::GroupManager::Start();
    UpdateGroupThresholds();
    Listen<RequestToLoadOlderMessages>(this, [](const RequestToLoadOlderMessages& page) {
        ServiceLocator::Find<net::SocketIOManager>().Emit("list_chat", ToJson(page));
    });
}

void SocialManager::UpdateGroupThresholds() { groups::GroupServerManager::Get().RetrieveGroupLevels().Forget(); }

SocialManagerInstaller::SocialManagerInstaller() {
    Listen<foundation::GameFeaturesSetupSuccess>(this, [this] {
        auto& socket = ServiceLocator::Find<net::SocketIOManager>();
        socket.OnConnected.Add(this, &SocialManagerInstaller::RegisterRequireServices);
    });
    foundation::WhenAccountEnds({this, [] { ServiceLocator::UnRegisterAll<SocialManager>(); }});
}

void SocialManagerInstaller::RegisterRequireServices() {
    // The socket can connect again during one account. The check keeps the manager and its rooms
    // from being made twice.
    if (!SocialManager::TryGet()) {
        ServiceLocator::Register(Make<SocialManager>());
        foundation::LogInfo("socialManagerRegistered registered.");
        // Raised only after registration, so that a listener can already get the manager.
        foundation::Raise(SocialManagerIsReady(), this);
    }
    SocialManager::TryGetDirectChat()->CountUnread();
}

void OpenPrivateChat(BtnPrivateChatDto with) {
    if (DirectChatPort* chat = SocialManager::TryGetDirectChat())
        chat->OpenChat(std::move(with));
    else
        ui::Toast(ui::ToastKey::ServerConnectionError);
}

bool UpdateCacheNameAndAvatar(ChatManager& rooms, const SocialUsers& friends) {
    bool changed = false;
    for (const auto& entry : friends) {
        const PlayerProfile& player = entry.profile;
        const ChatRoom room = rooms.FindChat(std::to_string(player.ID));
        // Friends without a room are passed over; no room is made for them. An unchanged one is
        // skipped as well, so its cached profile stays and nothing is stored needlessly.
        if (!room || (room->name == player.ProfileName && room->avatar == player.AvatarId)) continue;
        room->name = player.ProfileName;
        room->avatar = player.AvatarId;
        ExpireCachedProfile(room->id);
        changed = true;
    }
    if (changed) rooms.UpdateChatListCache();
    return changed;
}

}  // namespace social
