#pragma once
#include "account/auth/player_object.h"
#include "foundation/data/data_manager.h"
#include "net/http/main_server_request.h"

/// Requests for profiles: the player's own, and those of others.
namespace account {

/// What is asked about the signed-in player.
struct OwnProfileRequest : net::GeneralPurposeMainServerRequest<SingleUserDataResponseData> {
    OwnProfileRequest(net::HTTPRequestType type, const std::string& path, engine::Json body = engine::Json::Object())
        : Request(type, "/api/player/" + foundation::Data<foundation::ID>() + "/" + path, std::move(body)) {}
};
struct GetThisUserProfileInfoRequest : OwnProfileRequest {
    GetThisUserProfileInfoRequest() : OwnProfileRequest(GET, "") {}
};
/// Changes only what it names: "profile_name", "avatar" {"current": id}, "frame", "nameplate", "age_range",
/// "is_searchable", "visible_name_theme".
struct EditProfileDataRequest : OwnProfileRequest {
    explicit EditProfileDataRequest(engine::Json changes) : OwnProfileRequest(POST, "update/", std::move(changes)) {}
};
/// Costs what GetEditProfileNameCostRequest says.
struct EditProfileNameRequest : OwnProfileRequest {
    explicit EditProfileNameRequest(const std::string& profileName)
        : OwnProfileRequest(POST, "change/profile_name/", {{"profile_name", profileName}}) {}
};

struct GetEditProfileNameCostResponseData {
    int changeProfileCost = 1000;
    template <class V> void Fields(V& v) { v("amount", changeProfileCost); }
};
struct GetEditProfileNameCostRequest : net::GeneralPurposeMainServerRequest<GetEditProfileNameCostResponseData> {
    GetEditProfileNameCostRequest()
        : Request(GET, "/api/player/" + foundation::Data<foundation::ID>() + "/change/profile_name/") {}
};

/// Another player, as popups, lists and chats show them. What the server didn't tell is empty or 0.
struct OtherUserProfileDataStructure {
    int ID = 0;
    std::string Username, FirstName, LastName, ZolvaneID, AvatarId, ProfileName;
    int Xp = 0, CupCount = 0, Level = 0, CityWins = 0, CityLoses = 0, VavuzWins = 0, VavuzLoses = 0;
    std::optional<bool> IsSearchable;
    std::string ProfileTheme;  // of a golden name
    bool operator==(const OtherUserProfileDataStructure&) const = default;
    template <class V> void Fields(V& v) {  // as it is kept on the device
        v("ID", ID), v("Username", Username), v("FirstName", FirstName), v("LastName", LastName),
            v("ZolvaneID", ZolvaneID);
        v("AvatarId", AvatarId), v("ProfileName", ProfileName), v("Xp", Xp), v("CupCount", CupCount), v("Level", Level);
        v("CityWins", CityWins), v("CityLoses", CityLoses), v("VavuzWins", VavuzWins), v("VavuzLoses", VavuzLoses);
        v("IsSearchable", IsSearchable), v("ProfileTheme", ProfileTheme);
    }
};
struct OtherUserProfileResponseData {
    OtherUserProfileDataStructure structure;
};
void FromJsonValue(const engine::Json& from, OtherUserProfileResponseData& to);
struct GetOtherUserProfileInfoRequest : net::GeneralPurposeMainServerRequest<OtherUserProfileResponseData> {
    explicit GetOtherUserProfileInfoRequest(const std::string& id) : Request(GET, "/api/player/" + id + "/") {}
};

}  // namespace account
