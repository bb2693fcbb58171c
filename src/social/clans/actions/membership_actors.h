/*
 * Declares the actors behind a clan's founding, joining, leaving and administration. Each class
 * hands its action kind to the ClanActor base and offers one public method that returns void.
 * Except in ClanJoiner, that method starts a private task and detaches it with Forget, so a caller
 * can neither wait for the end nor catch what goes wrong in it. Arguments travel by value, because
 * a detached task may still need them after the caller has moved on.
 */
#pragma once
#include "social/clans/actions/clan_actor.h"

namespace social::clans {

class ClanCreator final : public ClanActor {
public:
    ClanCreator() : ClanActor(ClanActionKind::CreateClanAction) {}
    /// Of `clan`, the name and the avatar are used.
    void CreateClan(Clan clan, ClanMemberAdditionPolicy policy) { DoPermittedAction(std::move(clan), policy).Forget(); }

private:
    // Takes the clan by value so that the task can own it. A reference would point at CreateClan's
    // own parameter, which is gone once that call has returned, while the task may still be
    // waiting.
    engine::Task<> DoPermittedAction(Clan clan, ClanMemberAdditionPolicy policy);
};

/// Joins an open clan, or asks one that takes requests. The joined clan arrives with the next load.
class ClanJoiner final : public ClanActor {
public:
    ClanJoiner() : ClanActor(ClanActionKind::JoinClanAction) {}
    // An empty policy is a valid argument, so a caller need not know how the clan admits members.
    void JoinClan(int clanId, std::optional<ClanMemberAdditionPolicy> policy);

private:
    engine::Task<> OpenToJoinCLanJoiner(int clanId);
    engine::Task<> RequestToJoinClanJoiner(int clanId);
    // Returns nothing to await, unlike the two tasks above.
    void ClosedToJoinClanJoiner();
};

class ClanLeaver final : public ClanActor {
public:
    ClanLeaver() : ClanActor(ClanActionKind::LeaveClanAction) {}
    void LeaveClan() { DoPermittedAction().Forget(); }

private:
    engine::Task<> DoPermittedAction();
};

class ClanMemberKicker final : public ClanActor {
public:
    ClanMemberKicker() : ClanActor(ClanActionKind::KickMemberClanAction) {}
    /// Only the member's id is used.
    void KickMember(Member member) { DoPermittedAction(std::move(member)).Forget(); }

private:
    engine::Task<> DoPermittedAction(Member member);
};

class ClanOwnershipTransferor final : public ClanActor {
public:
    ClanOwnershipTransferor() : ClanActor(ClanActionKind::PromoteMemberClanAction) {}
    // A transfer goes by the kind PromoteMemberClanAction; code that picks out this action by its
    // kind must look for that one.
    void TransferOwnership(int memberId) { DoPermittedAction(memberId).Forget(); }

private:
    engine::Task<> DoPermittedAction(int memberId);
};

class ClanJoinRequestAcceptor final : public ClanActor {
public:
    ClanJoinRequestAcceptor() : ClanActor(ClanActionKind::AcceptJoinClanRequestAction) {}
    // Both ids are plain ints, so the compiler accepts them swapped: the request comes first, the
    // player second.
    void AcceptJoinRequest(int requestId, int playerId) { DoPermittedAction(requestId, playerId).Forget(); }

private:
    engine::Task<> DoPermittedAction(int requestId, int playerId);
};

class ClanJoinRequestDecliner final : public ClanActor {
public:
    ClanJoinRequestDecliner() : ClanActor(ClanActionKind::DeclineJoinClanRequestAction) {}
    void DeclineJoinRequest(int requestId) { DoPermittedAction(requestId).Forget(); }

private:
    engine::Task<> DoPermittedAction(int requestId);
};

class ClanDisbander final : public ClanActor {
public:
    // Disbanding goes by the kind DeleteClanAction.
    ClanDisbander() : ClanActor(ClanActionKind::DeleteClanAction) {}
    void DisbandClan() { DoPermittedAction().Forget(); }

private:
    engine::Task<> DoPermittedAction();
};

/// The server charges the price; the wallet on the device follows with its next refresh.
class ClanNameEditor final : public ClanActor {
public:
    ClanNameEditor() : ClanActor(ClanActionKind::EditClanNameAction) {}
    // The name is moved on into the task, so a caller that passes a temporary pays for no copy.
    void ChangeClanName(std::string newClanName) { DoPermittedAction(std::move(newClanName)).Forget(); }

private:
    engine::Task<> DoPermittedAction(std::string newClanName);
};

class ClanCosmeticEditor final : public ClanActor {
public:
    ClanCosmeticEditor() : ClanActor(ClanActionKind::EditCosmeticClanAction) {}
    void ChangeClanCosmetic(ClanAsset newClanAsset) { DoPermittedAction(std::move(newClanAsset)).Forget(); }

private:
    engine::Task<> DoPermittedAction(ClanAsset newClanAsset);
};

class ClanMemberAdditionPolicyChanger final : public ClanActor {
public:
    ClanMemberAdditionPolicyChanger() : ClanActor(ClanActionKind::ChangeMemberAdditionPolicyClanAction) {}
    void ChangePolicy(ClanMemberAdditionPolicy newPolicy) { DoPermittedAction(newPolicy).Forget(); }

private:
    engine::Task<> DoPermittedAction(ClanMemberAdditionPolicy newPolicy);
};

}  // namespace social::clans
