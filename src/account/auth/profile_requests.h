#pragma once
#include "account/auth/player_object.h"
#include "foundation/data/data_manager.h"
#include "net/http/send_once.h"

/// Requests for profiles: the player's own, and those of others.
namespace account {

/// Changes the signed-in player's profile.
struct OwnProfileRequest : net::GeneralPurposeMainServerRequest<SingleUserDataResponseData> {
    OwnProfileRequest(net::HTTPRequestType type, const std::string& path, engine::Json body = engine::Json::Object())
        : Request(type, Path("/api/player/{}/", foundation::Data<foundation::ID>()) + path, std::move(body)) {}
};
/// See LoadOwnProfile, which stores the response.
struct GetThisUserProfileInfoRequest : net::GeneralPurposeMainServerRequest<engine::Json> {
    GetThisUserProfileInfoRequest() : Request(GET, Path("/api/player/{}/", foundation::Data<foundation::ID>())) {}
};
/// Fetches the own profile and stores it. A response that a change has overtaken is dropped, and asked for again.
engine::Task<net::Reply<engine::Json>> LoadOwnProfile();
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
/// These send them. When the answer is lost, the profile tells whether the changes were made.
engine::Task<net::RawReply> SaveProfileChanges(engine::Json changes, net::WhoWaits who = net::WhoWaits::Player);
engine::Task<net::RawReply> SaveProfileName(std::string profileName);

struct GetEditProfileNameCostResponseData {
    int changeProfileCost = 1000;
    FIELDS((changeProfileCost, "amount"))
};
struct GetEditProfileNameCostRequest : net::GeneralPurposeMainServerRequest<GetEditProfileNameCostResponseData> {
    GetEditProfileNameCostRequest()
        : Request(GET, Path("/api/player/{}/change/profile_name/", foundation::Data<foundation::ID>())) {}
};

/// Another player, as popups, lists and chats show them. What the response lacks is empty or 0.
struct OtherUserProfileDataStructure {
    int ID = 0;
    std::string Username, FirstName, LastName, ZolvaneID, AvatarId, ProfileName;
    int Xp = 0, CupCount = 0, Level = 0, CityWins = 0, CityLoses = 0, VavuzWins = 0, VavuzLoses = 0;
    std::optional<bool> IsSearchable;
    std::string ProfileTheme;  // of a golden name
    bool operator==(const OtherUserProfileDataStructure&) const = default;
    // as it is kept on the device
    FIELDS(ID, Username, FirstName, LastName, ZolvaneID, AvatarId, ProfileName, Xp, CupCount, Level, CityWins,
           CityLoses, VavuzWins, VavuzLoses, IsSearchable, ProfileTheme)
};
struct OtherUserProfileResponseData {
    OtherUserProfileDataStructure structure;
    FIELDS()
    void AfterRead(const engine::Json& from);
};
struct GetOtherUserProfileInfoRequest : net::GeneralPurposeMainServerRequest<OtherUserProfileResponseData> {
    explicit GetOtherUserProfileInfoRequest(const std::string& id) : Request(GET, Path("/api/player/{}/", id)) {}
};

}  // namespace account
