/*
 * Holds the setupers' work that needs more than a plain page request: the player's own tag, which
 * may take two requests in a row, and another clan's data.
 */
#include "social/clans/data/setupers.h"

namespace social::clans {
namespace {

engine::Task<RequesterResult<PlayerTagProfileData>> LoadPlayerTag() {
    const auto tag = co_await ClanTagDataGetterRequester::RequestGetPlayerTag();
    // An expired tag counts as none, just like a failed request: the result carries no data.
    if (!tag.IsSucceed() || tag.responseData->expirationTime <= ClanTimeNow())
        co_return RequesterResult<PlayerTagProfileData>();

    // The profile may be opened before the clan was ever loaded.
    if (!Container<ClanTagContainer>().IsPlayerTagStateKnown()) {
        // Asked once, then kept in the container, where TagAppearanceChangerService updates it.
        const auto isHidden = co_await ClanTagDataGetterRequester::RequestIsPlayerTagHidden();
        if (!isHidden.IsSucceed()) co_return RequesterResult<PlayerTagProfileData>();
        Container<ClanTagContainer>().InitializePlayerTagState(*isHidden.responseData);
    }
    co_return RequesterResult<PlayerTagProfileData>{PlayerTagProfileData{
        tag.responseData->name, Container<ClanTagContainer>().IsMyTagHidden(), tag.responseData->tagCosmetic}};
}

}  // namespace

void OthersClanDataSetupper::Setup(int clanId) {
    // If clan 7 is requested and then clan 9, the late response for 7 is discarded.
    DropPendingResponses();
    HandOn(OthersClanGetterRequester::RequestToGetOthersClan(clanId)).Forget();
}

void PlayerTagDataSetupper::Setup() { HandOn(LoadPlayerTag()).Forget(); }

}  // namespace social::clans
