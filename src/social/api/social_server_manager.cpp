#include "social/api/social_server_manager.h"

#include "account/user/user_model.h"
#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "social/popups/social_base_popup.h"
#include "ui/toasts/toasts.h"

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

std::string MessageError(const std::string& responseBody) {
    const Json body = Json::TryParse(responseBody).value_or(Json());
    for (const char* key : {"detail", "message"})
        if (std::string text = body.Get(key, ""); !text.empty()) return text;
    return Texts::Get("friends.server_error");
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
    if (result.isFriendAlready) ui::Toast(ui::ToastKey::AlreadyFriends);
    if (result.isSent) foundation::Raise(FriendRequestAnswered(), this);
    co_return result;
}

SocialServerManager::Response<SocialUsersDataStructure> SocialServerManager::AcceptFriendRequest(int requestId) {
    const auto response = co_await social::AcceptFriendRequest(requestId).Send();
    if (response) foundation::Raise(FriendRequestAnswered(), this);
    co_return response;
}

SocialServerManager::Response<> SocialServerManager::IgnoreFriendRequest(int requestId) {
    social::IgnoreFriendRequest request(requestId);
    request.SetHandleError(false);
    const auto response = co_await request.Send();
    if (response) foundation::Raise(FriendRequestAnswered(), this);
    co_return response;
}

Task<bool> SocialServerManager::Unfriend(int friendId) {
    const auto response = co_await UnfriendRequestAndResponse(friendId).Send();
    co_return response.success || response.code == "friendship_not_found";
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
