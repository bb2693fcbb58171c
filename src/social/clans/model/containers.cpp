/*
 * Implements the container operations that need more than a plain assignment, and the two helpers
 * that span them: one makes a member from the signed-in user, the other clears the clan's data.
 */
#include "social/clans/model/containers.h"

#include "account/user/user_model_container.h"

namespace social::clans {

// The reference points into the container, so a later Initialize changes what it shows or ends it.
const Member& UserMembershipContainer::ChangeClanRole(ClanRole role) {
    std::optional<Member>& member = *member_;
    if (!member) member = OwnMember(role);
    member->ChangeClanRole(role);
    return *member;
}

void JoinRequestsContainer::Initialize(std::vector<ClanJoinRequest> clanJoinRequests, int totalNumberOfJoinRequests) {
    *requests_ = std::move(clanJoinRequests);
    *total_ = totalNumberOfJoinRequests;
}

// The total stays as last loaded, so it may exceed the list by more than the other pages.
void JoinRequestsContainer::Remove(int requestId) {
    std::erase_if(*requests_, [&](const ClanJoinRequest& request) { return request.id == requestId; });
}

TimeSpan ClanTagContainer::GetTagExtensionDuration() const {
    if (!IsThereAnyTag()) return {};
    // A tag of 4 letters takes the duration stored under 4; without such an entry the extension is
    // zero.
    const auto found = rules_.extensionDurations.find(LetterCount((*tag_)->name));
    return found == rules_.extensionDurations.end() ? TimeSpan() : found->second;
}

Member OwnMember(ClanRole role) {
    const auto& user = foundation::ServiceLocator::Find<account::UserModelAttributeFetcherService>().User();
    return {.userModel = user, .clanRole = role};
}

// The tag becomes unknown, not known to be absent, so LeadersTagLoader may ask for it again. Tag
// rules, costs, the level and the player's choice to hide the tag remain.
void ForgetClan() {
    Container<ClanContainer>().SetClan(std::nullopt);
    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(std::nullopt);
    Container<UserMembershipContainer>().Initialize(std::nullopt);
    Container<ClanTagContainer>().ForgetTag();
    Container<JoinRequestsContainer>().Initialize({}, 0);
    Container<ClanActionsHistoryContainer>().Initialize({});
}

}  // namespace social::clans
