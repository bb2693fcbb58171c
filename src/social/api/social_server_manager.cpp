#include "social/api/social_server_manager.h"

#include "account/user/user_model.h"
#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "net/http/send_once.h"
#include "social/popups/social_base_popup.h"
#include "ui/toasts/late_outcome.h"

using namespace engine;

namespace social {
namespace {

struct ProfileFields : PlayerProfile {
    FIELDS(kSnakeCase, kLenient, (ID, "id"), Username, FirstName, LastName, (ZolvaneID, "zolvane_id"),
           (AvatarId, "avatar.current"), ProfileName, Xp, (CupCount, "cup"), Level, CityWins, CityLoses, VavuzWins,
           VavuzLoses)
};

struct EntryFields {
    int Id = 0, Status = 0;
    foundation::DateTime CreatedTime;
    FIELDS(kSnakeCase, kLenient, Id, CreatedTime, (Status, "state"), Status)
};

Task<std::optional<SocialUsers>> LoadPlayers(net::Request<SocialUsers> request) {
    request.SetHandleError(false);
    auto response = co_await request.Send();
    if (response) std::erase_if(*response, [](const auto& entry) { return entry.profile.ID == 0; });
    co_return response.data;
}

/// A list to ask after a lost answer. Its own failure isn't told.
template <class List> List Quiet(List request) {
    request.SetHandleError(false);
    return request;
}

}  // namespace

PlayerProfile SocialProfilesDeserializer::GetDeserializedProfile(const Json& profile) {
    if (!profile.IsMap()) return {};
    PlayerProfile read = FromJson<ProfileFields>(profile);
    read.ProfileTheme = account::ProfileThemeReader::ReadThemeNameFrom(profile);
    return read;
}

void ChatContact::AfterRead(const Json& from) { profile_theme = account::ProfileThemeReader::ReadThemeNameFrom(from); }

FindPlayerRequest::FindPlayerRequest(const FriendAddress& to) : Request(POST, "/api/player/friendship/request/") {
    if (!to.playerId.empty()) Body().Set("player_id", to.playerId);
    if (!to.zolvaneId.empty()) Body().Set("zolvane_id", to.zolvaneId);
    if (!to.mobileNumber.empty()) Body().Set("mobile_number", to.mobileNumber);
    SetHandleError(false);
}

AcceptFriendRequest::AcceptFriendRequest(int requestId)
    : Request(POST, Path("/api/social/friendship/request/{}/accept/", requestId)) {
    for (const std::string_view code : kShownReasons)
        AddSpecificError(std::string(code), [](std::string detail) { Popup_SocialMessage::Show(detail); });
}

int OwnPlayerId() { return std::atoi(foundation::Data<foundation::ID>().c_str()); }

Task<std::optional<SocialUsers>> SocialServerManager::GetFriendsFromServer() {
    return LoadPlayers(GetFriendListRequest());
}

Task<std::optional<SocialUsers>> SocialServerManager::GetFriendRequests() {
    return LoadPlayers(GetFriendRequestListRequest());
}

Task<std::optional<SocialUsers>> SocialServerManager::GetRecentlyPlaymate() {
    return LoadPlayers(RecentlyPlaymateRequestResponse());
}

Task<FriendRequestResult> SocialServerManager::AddFriend(FriendAddress to) {
    const auto result = co_await foundation::ServiceLocator::Find<AddFriendRequesterService>().SendRequest(to);
    if (result.isLate) ui::ToastLateOutcome(Texts::Get("friends.action.add"), result.isSent);
    if (result.isFriendAlready) ui::Toast(ui::ToastKey::AlreadyFriends);
    if (result.isSent) foundation::Raise(FriendRequestAnswered(0), this);
    co_return result;
}

SocialServerManager::Response<SocialUsersDataStructure> SocialServerManager::AcceptFriendRequest(int requestId,
                                                                                                 int senderId) {
    const auto findFriend = [](const SocialUsers& friends, int player) {
        const auto found = std::ranges::find(friends, player, [](const auto& entry) { return entry.profile.ID; });
        return found == friends.end() ? std::nullopt : std::optional(*found);
    };
    auto sent =
        net::SendOnce(social::AcceptFriendRequest(requestId), Quiet(GetFriendListRequest()), senderId, findFriend);
    const auto response = co_await ui::ToastWhenLate(sent, Texts::Get("friends.action.accept"));
    if (!response) co_return response;
    const int newFriend = response.data->profile.ID;
    if (newFriend) foundation::ServiceLocator::Find<AddFriendRequesterService>().BeginFriendship(newFriend);
    foundation::Raise(FriendRequestAnswered(requestId, newFriend), this);
    co_return response;
}

SocialServerManager::Response<> SocialServerManager::IgnoreFriendRequest(int requestId) {
    const auto isGone = [](const SocialUsers& requests, int request) {
        return !std::ranges::count(requests, request, &SocialUsersDataStructure::id);
    };
    auto sent = net::SendOnce(Quiet(social::IgnoreFriendRequest(requestId)), Quiet(GetFriendRequestListRequest()),
                              requestId, isGone);
    const auto response = co_await ui::ToastWhenLate(sent, Texts::Get("friends.action.ignore"));
    if (response) foundation::Raise(FriendRequestAnswered(requestId), this);
    co_return response;
}

SocialServerManager::Response<> SocialServerManager::Unfriend(int friendId) {
    const auto isNoFriend = [](const SocialUsers& friends, int player) {
        return std::ranges::none_of(friends, [player](const auto& entry) { return entry.profile.ID == player; });
    };
    auto sent =
        net::SendOnce(UnfriendRequestAndResponse(friendId), Quiet(GetFriendListRequest()), friendId, isNoFriend);
    auto response = co_await ui::ToastWhenLate(sent, Texts::Get("friends.action.remove"));
    if (response.code == "friendship_not_found") response.data = net::NoData();
    co_return response;
}

SocialServerManager::Response<GetChatsResponse> SocialServerManager::ListChats(const RequestToLoadOlderMessages& page) {
    return ListChatsRequestAndResponse(page).Send();
}

SocialServerManager::Response<GetConversationsResponse> SocialServerManager::GetConversations() {
    return GetConversationsRequestAndResponse().Send();
}

SocialServerManager::Response<GetSummaryResponse> SocialServerManager::GetSummary() {
    return GetSummaryRequestAndResponse().Send();
}

SocialServerManager::Response<ReadChatResponse> SocialServerManager::ReadChats(
    const std::vector<std::string>& chatIds) {
    return ReadChatsRequestAndResponse(chatIds).Send();
}

SocialServerManager::Response<ReportChatResponse> SocialServerManager::ReportChat(const std::string& messageId) {
    return ReportChatRequestAndResponse(messageId).Send();
}

SocialServerManager::Response<DeleteConversationResponse> SocialServerManager::DeleteConversation(int contact) {
    return DeleteConversationRequestAndResponse(contact).Send();
}

}  // namespace social

void JsonForm<social::SocialUsersDataStructure>::Read(const Json& from, social::SocialUsersDataStructure& to) {
    if (!from.IsMap()) return;
    const auto entry = FromJson<social::EntryFields>(from);
    const Json& player = from.Has("sender") ? from["sender"] : from.Has("second_player") ? from["second_player"] : from;
    to = {.id = entry.Id,
          .profile = social::SocialProfilesDeserializer::GetDeserializedProfile(player),
          .createdTime = entry.CreatedTime,
          .status = entry.Status,
          .serverStatus = entry.Status};
}

Json JsonForm<social::SocialUsersDataStructure>::Write(const social::SocialUsersDataStructure& entry) {
    Json json = ToJson(social::EntryFields{entry.id, entry.serverStatus, entry.createdTime});
    json.Set("sender", ToJson(social::ProfileFields{entry.profile}));
    return json;
}
