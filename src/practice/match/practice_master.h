#pragma once
#include <functional>
#include <map>
#include <random>

#include "practice/match/hearing.h"

namespace practice {

/// Leads a match when no person does. It keeps order: who points at others out of turn is warned, in private and then
/// in public, and at last loses the day's vote. It opens the first day with a few words, and puts nobody out.
class PracticeMaster {
public:
    using Act = std::function<void(const match::Message& request)>;
    PracticeMaster(const MatchRules& rules, Act act) : speed_(rules.speed), act_(std::move(act)) {}

    void HandleMessage(const match::Message& message, DateTime now);
    /// Runs the actions that are due. Must not be called from within HandleMessage.
    void Advance(DateTime now);
    DateTime Due() const { return plans_.empty() ? DateTime::max() : plans_.begin()->first; }

private:
    template <class R> void Plan(DateTime now, double seconds, R request);
    void OnInterruption(int seat, DateTime now);

    double speed_;
    Act act_;
    std::multimap<DateTime, match::Message> plans_;
    std::map<int, int> interruptions_;  // today, by seat
    int speaker_ = kNobody;             // nobody while the game master may not act
    bool wantsToSpeak_ = false;
};

}  // namespace practice
