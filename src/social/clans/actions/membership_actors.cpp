#include "social/clans/actions/membership_actors.h"

#include "social/clans/model/containers.h"
#include "social/clans/server/requesters.h"

namespace social::clans {

using engine::Task;

namespace {

std::optional<Clan>& HeldClan() { return Container<ClanContainer>().RetrieveClan(); }

/// Without a clan it is 0, which the server refuses.
int HeldClanId() { return HeldClan() ? HeldClan()->id : 0; }

Member* HeldMember(int memberId) { return HeldClan() ? HeldClan()->FindMember(memberId) : nullptr; }

}  // namespace

Task<> ClanCreator::DoPermittedAction(Clan clan, ClanMemberAdditionPolicy policy) {
    const Attempt attempt(*this);
    if (attempt.IsRepeat()) co_return;
    auto& failed = Notifier<ClanCreationFailureNotifier>();
    if (clan.clanName.empty()) co_return failed.Notify({FailureKind::ClanNameIsEmptyError});
    const auto cost = Container<CostContainer>().RetrieveCost(CostKind::CreateClanCost);
    if (const auto refusal = CheckPrice(cost)) co_return failed.Notify(*refusal);

    const auto result = co_await ClanCreateRequester::RequestToCreateClan(clan, policy);
    if (!result.IsSucceed()) co_return failed.Notify(result.failure);

    Pay(*cost);
    clan.id = *result.responseData;
    clan.members = {Container<UserMembershipContainer>().ChangeClanRole(ClanRole::Leader)};
    Container<ClanContainer>().SetClan(std::move(clan));
    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(policy);
    Notifier<ClanCreationSucceedNotifier>().Notify({SucceedKind::ClanCreationSucceed});
}

void ClanJoiner::JoinClan(int clanId, std::optional<ClanMemberAdditionPolicy> policy) {
    if (policy == ClanMemberAdditionPolicy::AddEveryonePolicy)
        OpenToJoinCLanJoiner(clanId).Forget();
    else if (policy == ClanMemberAdditionPolicy::RequestOnlyPolicy)
        RequestToJoinClanJoiner(clanId).Forget();
    else
        ClosedToJoinClanJoiner();
}

Task<> ClanJoiner::OpenToJoinCLanJoiner(int clanId) {
    const Attempt attempt(*this, clanId);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanJoinRequester::RequestToJoinClan(clanId);
    if (!result.IsSucceed()) co_return Notifier<ClanJoinFailureNotifier>().Notify(result.failure);

    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(ClanMemberAdditionPolicy::AddEveryonePolicy);
    Container<UserMembershipContainer>().ChangeClanRole(ClanRole::NormalMember);
    Notifier<ClanJoinSucceedNotifier>().Notify({SucceedKind::JoinedToClanSucceed});
}

Task<> ClanJoiner::RequestToJoinClanJoiner(int clanId) {
    const Attempt attempt(*this, clanId);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanCreateJoiningRequestRequester::RequestToCreateJoinRequest(clanId);
    if (!result.IsSucceed()) co_return Notifier<ClanJoinFailureNotifier>().Notify(result.failure);
    Notifier<ClanJoinSucceedNotifier>().Notify({SucceedKind::JoinRequestSentSucceeded});
}

void ClanJoiner::ClosedToJoinClanJoiner() {
    Notifier<ClanJoinFailureNotifier>().Notify({FailureKind::ClanIsClosedToJoinError});
}

Task<> ClanLeaver::DoPermittedAction() {
    const Attempt attempt(*this);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanLeaveRequester::RequestToLeaveClan(HeldClanId());
    if (!result.IsSucceed()) co_return Notifier<ClanLeaveFailureNotifier>().Notify(result.failure);

    ForgetClan();
    Notifier<ClanLeaveSucceedNotifier>().Notify({SucceedKind::ClanLeaveSucceed});
}

Task<> ClanMemberKicker::DoPermittedAction(Member member) {
    const Attempt attempt(*this, member.id);
    if (attempt.IsRepeat()) co_return;
    action_.target = member;
    const auto result = co_await ClanKickMemberRequester::RequestToKickMember(member.id);
    if (!result.IsSucceed())
        co_return Notifier<ClanKickMemberFailureNotifier>().Notify({FailureKind::PlayerPermissionDeniedError});

    if (HeldClan()) HeldClan()->RemoveMemberFromClan(member.id);
    Notifier<ClanKickMemberSucceedNotifier>().Notify({SucceedKind::KickMemberSucceed});
    LogAction();
}

Task<> ClanOwnershipTransferor::DoPermittedAction(int memberId) {
    const Attempt attempt(*this);
    if (attempt.IsRepeat()) co_return;
    if (const Member* target = HeldMember(memberId)) action_.target = *target;
    const auto result = co_await ClanTransferOwnershipRequester::RequestToTransferOwnership(HeldClanId(), memberId);
    if (!result.IsSucceed()) co_return Notifier<ClanMemberTransferOwnershipFailureNotifier>().Notify({});

    const int ownId = Container<UserMembershipContainer>().ChangeClanRole(ClanRole::NormalMember).id;
    if (Member* own = HeldMember(ownId)) own->ChangeClanRole(ClanRole::NormalMember);
    if (Member* target = HeldMember(memberId)) target->ChangeClanRole(ClanRole::Leader);
    Notifier<ClanMemberTransferOwnershipSucceedNotifier>().Notify({SucceedKind::OwnerTransferSucceed});
    LogAction();
}

Task<> ClanJoinRequestAcceptor::DoPermittedAction(int requestId) {
    const Attempt attempt(*this, requestId);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanAcceptJoinRequestRequester::RequestToAcceptJoinRequest(requestId);
    if (!result.IsSucceed()) co_return Notifier<ClanAcceptJoinRequestFailureNotifier>().Notify(result.failure);

    // A load that ended during the request may have brought the member already.
    if (HeldClan() && !HeldMember(result.responseData->id)) HeldClan()->AddMemberToClan(*result.responseData);
    Container<JoinRequestsContainer>().Remove(requestId);
    Notifier<ClanAcceptJoinRequestSucceedNotifier>().Notify(requestId);
}

Task<> ClanJoinRequestDecliner::DoPermittedAction(int requestId) {
    const Attempt attempt(*this, requestId);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanDeclineJoinRequestRequester::RequestToDeclineJoinRequest(requestId);
    if (!result.IsSucceed()) co_return Notifier<ClanDeclineJoinRequestFailureNotifier>().Notify(result.failure);

    Container<JoinRequestsContainer>().Remove(requestId);
    Notifier<ClanDeclineJoinRequestSucceedNotifier>().Notify(requestId);
}

Task<> ClanDisbander::DoPermittedAction() {
    const Attempt attempt(*this);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanDisbandRequester::RequestToDisbandClan(HeldClanId());
    if (!result.IsSucceed()) co_return Notifier<ClanDisbandFailureNotifier>().Notify({});

    ForgetClan();
    Notifier<ClanDisbandSucceedNotifier>().Notify({SucceedKind::ClanDisbandSucceed});
}

Task<> ClanNameEditor::DoPermittedAction(std::string newClanName) {
    const Attempt attempt(*this);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanEditNameRequester::RequestToEditClanName(HeldClanId(), newClanName);
    if (!result.IsSucceed()) co_return Notifier<ClanNameEditionFailureNotifier>().Notify(result.failure);

    if (HeldClan()) HeldClan()->clanName = newClanName;
    Notifier<ClanNameEditionSucceedNotifier>().Notify(newClanName);
    LogAction();
}

Task<> ClanCosmeticEditor::DoPermittedAction(ClanAsset newClanAsset) {
    const Attempt attempt(*this, newClanAsset.id);
    if (attempt.IsRepeat()) co_return;
    const auto result = co_await ClanEditCosmeticRequester::RequestToChangeClanCosmetics(newClanAsset.id);
    if (!result.IsSucceed()) co_return Notifier<ClanCosmeticEditionFailureNotifier>().Notify({});

    if (HeldClan()) HeldClan()->clanCosmeticModel.ChangeClanAsset(newClanAsset);
    Notifier<ClanCosmeticEditionSucceedNotifier>().Notify();
    LogAction();
}

Task<> ClanMemberAdditionPolicyChanger::DoPermittedAction(ClanMemberAdditionPolicy newPolicy) {
    const Attempt attempt(*this, int(newPolicy));
    if (attempt.IsRepeat()) co_return;
    const auto result =
        co_await ClanChangeMemberAdditionPolicyRequester::RequestToChangeMemberAdditionPolicy(HeldClanId(), newPolicy);
    if (!result.IsSucceed()) co_return Notifier<ClanChangeMemberAdditionPolicyFailureNotifier>().Notify({});

    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(newPolicy);
    Notifier<ClanChangeMemberAdditionPolicySucceedNotifier>().Notify();
    LogAction();
}

}  // namespace social::clans
