#include "account/auth/profile_requests.h"

#include "account/auth/player_record.h"
#include "account/user/user_model.h"
#include "engine/kernel/paragraph.h"
#include "engine/kernel/strings.h"

namespace account {

using engine::Json;

namespace {

struct GetProfileDocumentRequest : net::Request<Json> {
    GetProfileDocumentRequest() : Request(GET, Path("/api/player/{}/", foundation::Data<foundation::ID>())) {}
};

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

}  // namespace

engine::Task<net::RawReply> SaveProfileChanges(Json changes, net::WhoWaits who) {
    const auto findSaved = [](const Json& profile, const Json& wanted) {
        return Holds(profile, wanted) ? std::optional(engine::FromJson<SingleUserDataResponseData>(profile))
                                      : std::nullopt;
    };
    co_return co_await net::SendOnce(EditProfileDataRequest(changes), GetProfileDocumentRequest(), changes, findSaved,
                                     who);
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
