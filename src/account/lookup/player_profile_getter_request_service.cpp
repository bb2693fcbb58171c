#include "account/lookup/player_profile_getter_request_service.h"

#include "account/user/user_model.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"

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

ProfileTask ProfileOf(engine::Task<net::Reply<ProfileResponse>> request) {
    const auto response = co_await request;
    if (!response) foundation::LogWarning("Unhandled error: {}", response.text);
    co_return response.data;
}

}  // namespace

void ProfileResponse::AfterRead(const engine::Json& from) {
    ProfileTheme = ProfileThemeReader::ReadThemeNameFrom(from);
}

ProfileTask PlayerProfileGetterRequesterImplementation::SendRequest(std::string profileId) {
    return ProfileOf(PlayerProfileGetterRequest(profileId).Send());
}

ProfileTask PlayerProfileGetterWithOrganizationIdRequesterImplementation::SendRequest(std::string organizationId) {
    return ProfileOf(PlayerProfileGetterWithOrganizationIdRequest(organizationId).Send());
}

}  // namespace account
