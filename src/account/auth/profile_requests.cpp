#include "account/auth/profile_requests.h"

#include "account/auth/player_record.h"
#include "account/user/user_model.h"
#include "engine/kernel/paragraph.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace account {

using engine::Json;

namespace {

/// The server may keep a text with fewer blanks.
bool Holds(const Json& profile, const Json& changes) {
    return std::ranges::all_of(changes.Members(), [&](const auto& change) {
        const auto& [name, wanted] = change;
        const Json& present = profile[name];
        if (wanted.IsMap()) return Holds(present, wanted);
        if (wanted.IsString())
            return engine::SingleParagraph(present.Or(std::string())) == engine::SingleParagraph(wanted.String());
        return present == wanted;
    });
}

engine::Task<net::RawReply> Save(OwnProfileRequest request, Json changes, net::WhoWaits who) {
    const auto findSaved = [](const Json& profile, const Json& wanted) {
        return Holds(profile, wanted) ? std::optional(engine::FromJson<SingleUserDataResponseData>(profile))
                                      : std::nullopt;
    };
    const int changesBefore = ProfileChanges::Get().count;
    const auto reply = co_await net::SendOnce(request, GetThisUserProfileInfoRequest(), changes, findSaved, who);
    const bool hasOvertakenAnother = ProfileChanges::Get().count > changesBefore + 1;
    if (reply && hasOvertakenAnother) co_await LoadOwnProfile();
    co_return reply;
}

}  // namespace

engine::Task<net::Reply<Json>> LoadOwnProfile() {
    const int& changes = ProfileChanges::Get().count;
    int changesBefore = 0;
    net::Reply<Json> reply;
    do {
        changesBefore = changes;
        reply = co_await GetThisUserProfileInfoRequest().Send();
    } while (reply && changes != changesBefore);
    if (!reply) co_return reply;
    try {
        StoreOwnProfile(*reply);
    } catch (const std::exception& error) {
        foundation::LogWarning("The own profile can't be read: {}", error.what());
        reply.data.reset();
        reply.success = false;
    }
    co_return reply;
}

engine::Task<net::RawReply> SaveProfileChanges(Json changes, net::WhoWaits who) {
    return Save(EditProfileDataRequest(changes), changes, who);
}

engine::Task<net::RawReply> SaveProfileName(std::string profileName) {
    return Save(EditProfileNameRequest(profileName), {{"profile_name", profileName}}, net::WhoWaits::Player);
}

void OtherUserProfileResponseData::AfterRead(const Json& from) {
    const auto record = PlayerRecord::Read(from);
    structure = {.ID = record.NumericId,
                 .ZolvaneID = record.ZolvaneId,
                 .AvatarId = record.AvatarId,
                 .ProfileName = record.ProfileName,
                 .CupCount = record.Cup,
                 .CityWins = record.CityWins,
                 .VavuzWins = record.VavuzWins,
                 .IsSearchable = !engine::EqualsIgnoringCase(record.IsSearchable, "false"),
                 .ProfileTheme = ProfileThemeReader::ReadThemeNameFrom(from)};
}

}  // namespace account
