#pragma once
#include "engine/kernel/callback.h"
#include "social/clans/model/results.h"
#include "social/clans/registries.h"

namespace social::clans {

/// Which outcomes a listener hears of. A late one comes when the player was let go and does something else: who hears
/// of it opens nothing, and closes only the form whose work is done.
enum class Hears { InTime, Late, Both };

/// Tells its listeners how an action has ended, in the order of their registration. A listener leaves with its owner.
template <class... Arguments> class ClanActionNotifier : public ClanNotifier {
public:
    template <class Owner, class F> void RegisterListener(Owner* owner, F listener, Hears what = Hears::InTime) {
        if (what != Hears::Late) inTime_.Add(owner, listener);
        if (what != Hears::InTime) late_.Add(owner, listener);
    }
    void UnRegisterListener(const engine::Object* owner) {
        inTime_.Remove(owner);
        late_.Remove(owner);
    }
    void Notify(Arguments... arguments) const { inTime_.Raise(arguments...); }
    void NotifyLate(Arguments... arguments) const { late_.Raise(arguments...); }

private:
    engine::Event<Arguments...> inTime_, late_;
};

/// Of an action that ended after the player was let go.
struct LateClanOutcome {
    std::string action;  // one of the texts clans.action
    bool isDone = false;
};
struct LateClanOutcomeNotifier final : ClanActionNotifier<const LateClanOutcome&> {};

using SucceedNotifier = ClanActionNotifier<const ClanActionSucceedResult&>;
using FailureNotifier = ClanActionNotifier<const ClanActionFailureResult&>;

struct ClanCreationSucceedNotifier final : SucceedNotifier {};
struct ClanCreationFailureNotifier final : FailureNotifier {};
struct ClanJoinSucceedNotifier final : SucceedNotifier {};
struct ClanJoinFailureNotifier final : FailureNotifier {};
struct ClanLeaveSucceedNotifier final : SucceedNotifier {};
struct ClanLeaveFailureNotifier final : FailureNotifier {};
struct ClanKickMemberSucceedNotifier final : SucceedNotifier {};
struct ClanKickMemberFailureNotifier final : FailureNotifier {};
struct ClanMemberTransferOwnershipSucceedNotifier final : SucceedNotifier {};
struct ClanMemberTransferOwnershipFailureNotifier final : FailureNotifier {};
struct ClanAcceptJoinRequestSucceedNotifier final : ClanActionNotifier<int> {};  // the request's id
struct ClanAcceptJoinRequestFailureNotifier final : FailureNotifier {};
struct ClanDeclineJoinRequestSucceedNotifier final : ClanActionNotifier<int> {};  // the request's id
struct ClanDeclineJoinRequestFailureNotifier final : FailureNotifier {};
struct ClanDisbandSucceedNotifier final : SucceedNotifier {};
struct ClanDisbandFailureNotifier final : FailureNotifier {};
struct ClanNameEditionSucceedNotifier final : ClanActionNotifier<const std::string&> {};  // the new name
struct ClanNameEditionFailureNotifier final : FailureNotifier {};
struct ClanCosmeticEditionSucceedNotifier final : ClanActionNotifier<> {};
struct ClanCosmeticEditionFailureNotifier final : FailureNotifier {};
struct ClanChangeMemberAdditionPolicySucceedNotifier final : ClanActionNotifier<> {};
struct ClanChangeMemberAdditionPolicyFailureNotifier final : FailureNotifier {};
struct ClanSubmitTagSucceedNotifier final : SucceedNotifier {};
struct ClanSubmitTagFailureNotifier final : FailureNotifier {};
struct ClanExtendTagSucceedNotifier final : SucceedNotifier {};
struct ClanExtendTagFailureNotifier final : FailureNotifier {};
struct ClanRenewTagSucceedNotifier final : SucceedNotifier {};
struct ClanRenewTagFailureNotifier final : FailureNotifier {};
struct ClanRelinquishTagSucceedNotifier final : SucceedNotifier {};
struct ClanRelinquishTagFailureNotifier final : FailureNotifier {};

}  // namespace social::clans
