/*
 * Connects the player's profile to the clans' data: a request goes out through
 * PlayerTagDataSetupper, and its answer returns through the propagator and is raised as tagLoaded.
 */
#include "social/clans/data/tag_appearance_changer_service.h"

#include "foundation/settings/feature_switches.h"
#include "social/clans/data/setupers.h"

namespace social::clans {

TagAppearanceChangerService::TagAppearanceChangerService() {
    Propagator<PlayerTagProfileDataPropagator>().Register(
        this, [this](const std::optional<PlayerTagProfileData>& tag) { tagLoaded.Raise(tag); });
}

// With clans switched off, the answer is raised within the call, so listeners must be added before
// it.
void TagAppearanceChangerService::RequestTag() {
    if (foundation::ServiceLocator::Find<foundation::ClanActivationService>().IsActive())
        Setuper<PlayerTagDataSetupper>().Setup();
    else
        tagLoaded.Raise(std::nullopt);
}

engine::Task<bool> TagAppearanceChangerService::ChangeAppearanceStatus(bool isTagHidden) {
    const auto result = co_await TagAppearanceChangerRequester::RequestToChangeTagAppearance(isTagHidden);
    // The stored state changes only after the server has agreed. tagLoaded is not raised here.
    if (result.IsSucceed()) Container<ClanTagContainer>().InitializePlayerTagState(isTagHidden);
    co_return result.IsSucceed();
}

}  // namespace social::clans
