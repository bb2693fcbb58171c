#pragma once
#include <set>

#include "engine/kernel/task.h"
#include "social/clans/actions/notifiers.h"
#include "social/clans/model/permissions.h"

namespace social::clans {

struct ClanActionLogger {
    static void Log(const ClanAction& clanAction);
};

/// One thing that a player does to a clan. Its operation returns at once and sends a request, whatever the player's
/// role. After a success it changes the containers. It ends with exactly one notification, of success or of failure; a
/// call that repeats one still in flight is dropped, so that a double tap pays once.
class ClanActor : public engine::Object {
public:
    /// The record of the last call.
    const ClanAction& GetClanAction() const { return action_; }
    ClanActionFeasibilityCheckerResult CheckClanActionExecutionFeasibility() const;

protected:
    explicit ClanActor(ClanActionKind kind) { action_.kind = kind; }

    /// Marks a call as in flight for as long as it lives, and makes its record.
    class Attempt {
    public:
        /// Calls with different subjects, such as two join requests, may overlap.
        explicit Attempt(ClanActor& actor, int subject = 0);
        ~Attempt();
        Attempt(const Attempt&) = delete;
        bool IsRepeat() const { return !actor_; }

    private:
        engine::Ref<ClanActor> actor_;
        int subject_;
    };

    void LogAction() const { ClanActionLogger::Log(action_); }
    /// Why the price can't be paid: it is unknown, or the wallet holds too little.
    static std::optional<ClanActionFailureResult> CheckPrice(const std::optional<Cost>& cost);
    /// Takes from the wallet on the device what the server has charged.
    static void Pay(const Cost& cost);

    ClanAction action_;

private:
    std::set<int> inFlight_;
};

}  // namespace social::clans
