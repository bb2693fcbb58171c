/*
 * Listens for changes of the user model and, for a leader whose clan's tag is not known yet,
 * requests the tag and stores it together with the leader's role.
 */
#include "social/clans/data/leaders_tag_loader.h"

#include "account/user/user_model_container.h"
#include "foundation/settings/feature_switches.h"
#include "social/clans/model/containers.h"
#include "social/clans/server/clan_data_adapter.h"

namespace social::clans {

using foundation::ServiceLocator;

LeadersTagLoader::LeadersTagLoader() {
    ServiceLocator::Find<account::UserModelContainer>().changed.Add(this, &LeadersTagLoader::LoadIfNeeded);
}

void LeadersTagLoader::LoadIfNeeded() {
    const bool leadsClan = ServiceLocator::Find<account::UserModelContainer>().User().leadsClan;
    const bool isActive = ServiceLocator::Find<foundation::ClanActivationService>().IsActive();
    // The user model may change again while a request is on its way; the last condition keeps a
    // second one from starting and replacing the task in loading_.
    if (!leadsClan || !isActive || Container<ClanTagContainer>().IsTagKnown() || (loading_ && !loading_->Done()))
        return;
    loading_ = Load();
}

engine::Task<> LeadersTagLoader::Load() {
    // The tag is checked again after the wait, since another load may have stored it meanwhile.
    const auto tag = co_await GetMyTagRequest().Send();
    // The clan's page knows more.
    if (!tag || Container<ClanTagContainer>().IsTagKnown()) co_return;
    // This also creates the membership if none has been loaded.
    Container<UserMembershipContainer>().ChangeClanRole(ClanRole::Leader);
    Container<ClanTagContainer>().InitializeTag(ClanDataAdapter::CreateTag(*tag.data, ClanRole::Leader));
}

}  // namespace social::clans
