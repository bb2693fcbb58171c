/*
 * Applies a reward by changing data held on the device. Operation picks the change by identifier,
 * and the two offers also need GroupId, which must be set before it runs.
 */
#include "social/groups/treasury/reward_component.h"

#include "foundation/data/data_manager.h"

using namespace engine;
using namespace foundation;

namespace social::groups {
namespace {

void Reward_SearchableService() { SetData<HasGroupSearchableOption>(true); }
void Reward_PermanentOfferService(int groupId) { ReplaceData<GroupsThatHavePermanentOffer>({groupId}); }
void Reward_TimeLimitedOfferService(int groupId) { ReplaceData<GroupsThatHaveTimeLimitedOffer>({groupId}); }

}  // namespace

const TypeOf<RewardComponent> RewardComponent::type{
    "Features.Groups.RewardComponent",
    {Base<ui::ComponentAbstract>(), Field("identifier", &RewardComponent::identifier),
     Field("GroupId", &RewardComponent::GroupId)}};

void RewardComponent::Operation() {
    using enum ui::Identifiers::Reward;
    switch (identifier) {
    case Searchable: return Reward_SearchableService();
    case PermanentOffer: return Reward_PermanentOfferService(GroupId);
    case TimeLimitedOffer: return Reward_TimeLimitedOfferService(GroupId);
    // Throws instead of falling to the default, which would pass it off as granted by the server.
    case Coin: throw std::logic_error("what a level's coins are is not defined");
    // Were FailForIdentifier to return, control would run on into the default.
    case Null: FailForIdentifier();
    default: return;  // the server grants the others
    }
}

}  // namespace social::groups
