/*
 * Fetches player profiles over HTTP by either of two IDs. Both services send their GET request
 * through LookUp, which waits for the reply and reduces it to the data and whether the server
 * answered. The first service passes on the profile alone, while the second also keeps that flag.
 */
#include "account/lookup/player_profile_getter_request_service.h"

#include "account/user/user_model.h"
#include "foundation/util/log.h"
#include "net/http/refusal.h"

namespace account {
namespace {

struct PlayerProfileGetterRequest : net::Request<ProfileResponse> {
    explicit PlayerProfileGetterRequest(const std::string& playerId)
        : Request(GET, Path("/api/player/{}/", playerId)) {}
};

struct PlayerProfileGetterWithOrganizationIdRequest : net::Request<ProfileResponse> {
    explicit PlayerProfileGetterWithOrganizationIdRequest(const std::string& organizationId)
        : Request(GET, Path("/api/player/retrieve_by_zolvane_id/{}/", organizationId)) {}
};

engine::Task<ProfileLookup> LookUp(engine::Task<net::Reply<ProfileResponse>> request) {
    const auto response = co_await request;
    if (!response) foundation::LogWarning("Unhandled error: {}", response.text);
    // A refusal counts as an answer too, so WasAnswered is false only when the reply is neither a
    // success nor a refusal.
    co_return ProfileLookup{response.data, response || net::IsRefusal(response)};
}

}  // namespace

void ProfileResponse::AfterRead(const engine::Json& from) {
    // ProfileTheme is not among the FIELDS, so it is read from the raw JSON here.
    ProfileTheme = ProfileThemeReader::ReadThemeNameFrom(from);
}

ProfileTask PlayerProfileGetterRequesterImplementation::SendRequest(std::string profileId) {
    co_return (co_await LookUp(PlayerProfileGetterRequest(profileId).Send())).Profile;
}

engine::Task<ProfileLookup> PlayerProfileGetterWithOrganizationIdRequesterImplementation::SendRequest(
    std::string organizationId) {
    return LookUp(PlayerProfileGetterWithOrganizationIdRequest(organizationId).Send());
}

}  // namespace account
