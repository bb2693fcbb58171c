/*
 * Registers developer commands that open group screens directly or grant a group's level reward on
 * demand.
 */
#include "engine/kernel/world.h"
#include "foundation/devtools/dev_options.h"
#include "social/groups/group_screens.h"
#include "social/groups/treasury/reward_component.h"

namespace social::groups {
namespace {

// The reward component needs a node to live on, so one is made for a single Execute and destroyed
// right after it.
void GrantLevelReward(std::string reward, int groupId) {
    engine::Node& holder = engine::World::Get().Lasting().AddChild("GroupReward");
    auto& component = holder.Add<RewardComponent>();
    component.GroupId = groupId;
    // A name that matches no Reward falls back to Coin.
    component.identifier = engine::EnumValue<ui::Identifiers::Reward>(reward).value_or(ui::Identifiers::Reward::Coin);
    component.Execute();
    holder.Destroy();
}

const devtools::DevelopmentOptionsDefinition kGroupOptions{
    "Features.Groups.GroupsDevOptions",
    {{"Groups", "Open Group Profile", ShowGroupProfile, {"group id"}},
     {"Groups", "Open Mock Group Shop", OpenGroupShopWithMockData},
     {"Groups",
      "Grant Level Reward",
      GrantLevelReward,
      {"Searchable, PermanentOffer or TimeLimitedOffer", "group id"}}}};

}  // namespace
}  // namespace social::groups
