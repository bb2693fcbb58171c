/*
 * Carries out what players do to a clan: create, join, leave, kick, hand over, answer join
 * requests, disband and edit. The actions follow one path: begin the record, await the server's
 * answer, and on failure notify and leave the containers as they are. On success they first bring
 * the containers up to date, where there is something to change, and then notify, so that
 * listeners read the new state. The held clan can be replaced or vanish while a request runs, so
 * it is looked up again after each wait instead of being kept.
 */
#include "social/clans/actions/membership_actors.h"

#include "social/clans/model/containers.h"
#include "social/clans/server/requesters.h"

namespace social::clans {

using engine::Task;

namespace {

// Returns a reference to the container's own clan, so changes made through it are changes to the
// held clan.
std::optional<Clan>& HeldClan() { return Container<ClanContainer>().RetrieveClan(); }

/// Without a clan it is 0, which the server refuses.
int HeldClanId() { return HeldClan() ? HeldClan()->id : 0; }

// The pointer leads into the held clan. Don't keep it across a co_await, as a load may replace the
// clan meanwhile.
Member* HeldMember(int memberId) { return HeldClan() ? HeldClan()->FindMember(memberId) : nullptr; }

}  // namespace

Task<> ClanCreator::DoPermittedAction(Clan clan, ClanMemberAdditionPolicy policy) {
    BeginRecord();
    auto& failed = Notifier<ClanCreationFailureNotifier>();
    // Refused on the device, before the price is looked up or anything is sent.
    if (clan.clanName.empty()) co_return failed.Notify({FailureKind::ClanNameIsEmptyError});
    const auto cost = Container<CostContainer>().RetrieveCost(CostKind::CreateClanCost);
    // An unknown price is refused here too, which is what makes reading the cost further down
    // valid.
    if (const auto refusal = co_await CheckPrice(cost)) co_return failed.Notify(*refusal);

    const auto result = co_await ClanCreateRequester::RequestToCreateClan(clan, policy);
    if (!result.IsSucceed()) co_return Tell<ClanCreationFailureNotifier>(result, result.failure);

    // Charged only now, so a refused creation costs nothing on the device.
    Pay(*cost);
    // The clan that was passed in has no valid id until the server assigns one.
    clan.id = *result.responseData;
    // Changes the player's own membership and uses the returned member as the new clan's only one.
    clan.members = {Container<UserMembershipContainer>().ChangeClanRole(ClanRole::Leader)};
    Container<ClanContainer>().SetClan(std::move(clan));
    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(policy);
    Tell<ClanCreationSucceedNotifier>(result, SucceedKind::ClanCreationSucceed);
}

// Returns at once; the outcome arrives as a notification. An absent policy falls into the last
// branch and is treated like a closed clan.
void ClanJoiner::JoinClan(int clanId, std::optional<ClanMemberAdditionPolicy> policy) {
    if (policy == ClanMemberAdditionPolicy::AddEveryonePolicy)
        OpenToJoinCLanJoiner(clanId).Forget();
    else if (policy == ClanMemberAdditionPolicy::RequestOnlyPolicy)
        RequestToJoinClanJoiner(clanId).Forget();
    else
        ClosedToJoinClanJoiner();
}

Task<> ClanJoiner::OpenToJoinCLanJoiner(int clanId) {
    BeginRecord();
    const auto result = co_await ClanJoinRequester::RequestToJoinClan(clanId);
    if (!result.IsSucceed()) co_return Tell<ClanJoinFailureNotifier>(result, result.failure);

    // The policy is known without asking, because only this one leads here. The clan itself isn't
    // filled in; only the policy and the player's role change.
    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(ClanMemberAdditionPolicy::AddEveryonePolicy);
    Container<UserMembershipContainer>().ChangeClanRole(ClanRole::NormalMember);
    Tell<ClanJoinSucceedNotifier>(result, SucceedKind::JoinedToClanSucceed);
}

Task<> ClanJoiner::RequestToJoinClanJoiner(int clanId) {
    // Joining and asking to join share one action kind, so a late outcome needs this name to tell
    // them apart.
    const std::string asking = "AskToJoinClan";
    BeginRecord();
    const auto result = co_await ClanCreateJoiningRequestRequester::RequestToCreateJoinRequest(clanId);
    if (!result.IsSucceed()) co_return TellOf<ClanJoinFailureNotifier>(asking, result, result.failure);
    // No container changes: a request that was sent doesn't make the player a member yet.
    TellOf<ClanJoinSucceedNotifier>(asking, result, SucceedKind::JoinRequestSentSucceeded);
}

// Sends nothing and begins no record, so GetClanAction still gives the previous one.
void ClanJoiner::ClosedToJoinClanJoiner() {
    Notifier<ClanJoinFailureNotifier>().Notify({FailureKind::ClanIsClosedToJoinError});
}

Task<> ClanLeaver::DoPermittedAction() {
    BeginRecord();
    const auto result = co_await ClanLeaveRequester::RequestToLeaveClan(HeldClanId());
    if (!result.IsSucceed()) co_return Tell<ClanLeaveFailureNotifier>(result, result.failure);

    // Happens only after success; after a failure the player still holds the clan.
    ForgetClan();
    Tell<ClanLeaveSucceedNotifier>(result, SucceedKind::ClanLeaveSucceed);
}

Task<> ClanMemberKicker::DoPermittedAction(Member member) {
    BeginRecord();
    // Must follow BeginRecord, which clears the target.
    action_.target = member;
    const auto result = co_await ClanKickMemberRequester::RequestToKickMember(member.id);
    if (!result.IsSucceed()) co_return Tell<ClanKickMemberFailureNotifier>(result, result.failure);

    // The clan may have gone during the request, and then there is no list to take the member
    // from.
    if (HeldClan()) HeldClan()->RemoveMemberFromClan(member.id);
    Tell<ClanKickMemberSucceedNotifier>(result, SucceedKind::KickMemberSucceed);
    LogAction();
}

Task<> ClanOwnershipTransferor::DoPermittedAction(int memberId) {
    BeginRecord();
    // Copies the member into the record before the request, so the record shows the role held
    // before the transfer. A member who isn't found leaves the target unset, but the request is
    // sent all the same.
    if (const Member* target = HeldMember(memberId)) action_.target = *target;
    const auto result = co_await ClanTransferOwnershipRequester::RequestToTransferOwnership(HeldClanId(), memberId);
    if (!result.IsSucceed()) co_return Tell<ClanMemberTransferOwnershipFailureNotifier>(result, result.failure);

    // The player's role is kept in two places, the membership container and the clan's member
    // list, and both must change. The returned id finds the player in that list.
    const int ownId = Container<UserMembershipContainer>().ChangeClanRole(ClanRole::NormalMember).id;
    if (Member* own = HeldMember(ownId)) own->ChangeClanRole(ClanRole::NormalMember);
    // Looked up anew, because the pointer from before the request may no longer be valid.
    if (Member* target = HeldMember(memberId)) target->ChangeClanRole(ClanRole::Leader);
    Tell<ClanMemberTransferOwnershipSucceedNotifier>(result, SucceedKind::OwnerTransferSucceed);
    LogAction();
}

Task<> ClanJoinRequestAcceptor::DoPermittedAction(int requestId, int playerId) {
    BeginRecord();
    const auto result = co_await ClanAcceptJoinRequestRequester::RequestToAcceptJoinRequest(requestId, playerId);
    if (!result.IsSucceed()) co_return Tell<ClanAcceptJoinRequestFailureNotifier>(result, result.failure);

    // A load that ended during the request may have brought the member already.
    if (HeldClan() && !HeldMember(result.responseData->id)) HeldClan()->AddMemberToClan(*result.responseData);
    // Removed only after success, so a request whose acceptance failed stays in the list and can
    // be tried again.
    Container<JoinRequestsContainer>().Remove(requestId);
    Tell<ClanAcceptJoinRequestSucceedNotifier>(result, requestId);
}

Task<> ClanJoinRequestDecliner::DoPermittedAction(int requestId) {
    BeginRecord();
    const auto result = co_await ClanDeclineJoinRequestRequester::RequestToDeclineJoinRequest(requestId);
    // After a failure the join request stays in its container.
    if (!result.IsSucceed()) co_return Tell<ClanDeclineJoinRequestFailureNotifier>(result, result.failure);

    Container<JoinRequestsContainer>().Remove(requestId);
    Tell<ClanDeclineJoinRequestSucceedNotifier>(result, requestId);
}

Task<> ClanDisbander::DoPermittedAction() {
    BeginRecord();
    const auto result = co_await ClanDisbandRequester::RequestToDisbandClan(HeldClanId());
    if (!result.IsSucceed()) co_return Tell<ClanDisbandFailureNotifier>(result, result.failure);

    // Clears the same state as leaving does, since the player has no clan afterwards either way.
    ForgetClan();
    Tell<ClanDisbandSucceedNotifier>(result, SucceedKind::ClanDisbandSucceed);
}

Task<> ClanNameEditor::DoPermittedAction(std::string newClanName) {
    BeginRecord();
    const auto result = co_await ClanEditNameRequester::RequestToEditClanName(HeldClanId(), newClanName);
    if (!result.IsSucceed()) co_return Tell<ClanNameEditionFailureNotifier>(result, result.failure);

    // The held name changes only once the server has accepted it, so there is nothing to roll back
    // after a failure.
    if (HeldClan()) HeldClan()->clanName = newClanName;
    Tell<ClanNameEditionSucceedNotifier>(result, newClanName);
    LogAction();
}

Task<> ClanCosmeticEditor::DoPermittedAction(ClanAsset newClanAsset) {
    BeginRecord();
    const auto result = co_await ClanEditCosmeticRequester::RequestToChangeClanCosmetics(newClanAsset.id);
    if (!result.IsSucceed()) co_return Tell<ClanCosmeticEditionFailureNotifier>(result, result.failure);

    // The request sends only the asset's id, while the held clan takes the whole asset.
    if (HeldClan()) HeldClan()->clanCosmeticModel.ChangeClanAsset(newClanAsset);
    Tell<ClanCosmeticEditionSucceedNotifier>(result);
    LogAction();
}

Task<> ClanMemberAdditionPolicyChanger::DoPermittedAction(ClanMemberAdditionPolicy newPolicy) {
    BeginRecord();
    const auto result =
        co_await ClanChangeMemberAdditionPolicyRequester::RequestToChangeMemberAdditionPolicy(HeldClanId(), newPolicy);
    if (!result.IsSucceed()) co_return Tell<ClanChangeMemberAdditionPolicyFailureNotifier>(result, result.failure);

    // The policy has a container of its own, so no held clan is needed to update it.
    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(newPolicy);
    Tell<ClanChangeMemberAdditionPolicySucceedNotifier>(result);
    LogAction();
}

}  // namespace social::clans
