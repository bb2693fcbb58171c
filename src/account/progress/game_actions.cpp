/*
 * Evaluates registered actions against the conditions for their class, and looks up what an
 * outcome is worth. OutcomeFactory chains the two lookups: a type without a key gives 0, and a key
 * without a reward throws.
 */
#include "account/progress/game_actions.h"

#include <stdexcept>

namespace account {

int KeyRelationLookupRepository::Lookup(std::type_index outcomeType) const {
    const auto found = storage.find(outcomeType);
    return found == storage.end() ? 0 : found->second;
}

const ActXpDto& OutcomeLookupRepository::Lookup(int key) const {
    const auto found = storage.find(key);
    if (found == storage.end()) throw std::out_of_range(fmt::format("act {} has no reward", key));
    return found->second;
}

std::vector<std::optional<GameActionOutcome>> GameActionProcessor::EvaluateActions() const {
    std::vector<std::optional<GameActionOutcome>> outcomes;
    for (const auto& condition : conditions_) {
        for (const auto& registered : gameActions_) {
            const GameAction& action = *registered;
            // Compares the object's own class, so an action of a derived class doesn't match.
            if (condition->GetSupportedActionType() == typeid(action)) outcomes.push_back(condition->Evaluate(action));
        }
    }
    return outcomes;
}

}  // namespace account
