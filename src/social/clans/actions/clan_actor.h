#pragma once
#include "engine/kernel/enums.h"
#include "engine/kernel/task.h"
#include "social/clans/actions/notifiers.h"
#include "social/clans/model/permissions.h"

namespace social::clans {

struct ClanActionLogger {
    static void Log(const ClanAction& clanAction);
};

/// One thing that a player does to a clan. Its operation returns at once and sends a request, whatever the player's
/// role. After a success it changes the containers. It ends with exactly one notification, of success or of failure. A
/// second tap during the request sends nothing and has no outcome of its own, so that it doesn't pay twice.
class ClanActor : public engine::Object {
public:
    /// The record of the last call.
    const ClanAction& GetClanAction() const { return action_; }
    ClanActionFeasibilityCheckerResult CheckClanActionExecutionFeasibility() const;

protected:
    explicit ClanActor(ClanActionKind kind) { action_.kind = kind; }

    void BeginRecord();
    /// Ends the action with its notification.
    template <class N, class Data, class... Outcome>
    void Tell(const RequesterResult<Data>& result, const Outcome&... outcome) const {
        TellOf<N>(engine::EnumName(action_.kind), result, outcome...);
    }
    /// The same, where the kind doesn't say what was done.
    template <class N, class Data, class... Outcome>
    static void TellOf(const std::string& action, const RequesterResult<Data>& result, const Outcome&... outcome) {
        if (result.IsSucceed()) OvertakeLoads();
        if (!result.isLate) return Notifier<N>().Notify({outcome}...);
        Notifier<N>().NotifyLate({outcome}...);
        Notifier<LateClanOutcomeNotifier>().Notify({action, result.IsSucceed()});
    }
    static void OvertakeLoads();
    void LogAction() const { ClanActionLogger::Log(action_); }
    /// Why the price can't be paid: it is unknown, or the wallet holds too little, also after another look.
    static engine::Task<std::optional<ClanActionFailureResult>> CheckPrice(std::optional<Cost> cost);
    /// Takes from the wallet on the device what the server has charged.
    static void Pay(const Cost& cost);

    ClanAction action_;
};

}  // namespace social::clans
