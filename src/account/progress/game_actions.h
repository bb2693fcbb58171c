// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <map>
#include <memory>
#include <optional>
#include <typeindex>
#include <vector>

#include "engine/kernel/record.h"

/// Turns what players did into what it earns them. The rules are conditions, one for each class of action; the amounts
/// are the server's.
namespace account {

struct ActDto {
    int id = 0;
    std::string name;
    std::string code;
    FIELDS(id, name, code)
};

/// What an act is worth.
struct ActXpDto {
    std::optional<ActDto> act;
    int cup = 0;
    int maturity = 0;
    int coin = 0;
    FIELDS(act, cup, maturity, coin)
};

struct ActionOwner {
    int Id = 0;
};

/// Base of all that a player can do.
struct GameAction {
    virtual ~GameAction() = default;
    ActionOwner owner;
};

struct GameActionOutcome {
    ActionOwner owner;
    ActXpDto reward;
};

/// Base of the empty classes that name a kind of outcome.
struct GameActionOutcomeType {};

/// The act key of each kind of outcome.
struct KeyRelationLookupRepository {
    std::map<std::type_index, int> storage;
    /// 0 for a class that has none.
    int Lookup(std::type_index outcomeType) const;
};

/// The reward of each act key.
struct OutcomeLookupRepository {
    std::map<int, ActXpDto> storage;
    /// Throws std::out_of_range for a key that has none.
    const ActXpDto& Lookup(int key) const;
};

struct OutcomeFactory {
    OutcomeLookupRepository rewards;
    KeyRelationLookupRepository keys;

    template <class OutcomeType> GameActionOutcome Create(ActionOwner owner) const {
        return {owner, rewards.Lookup(keys.Lookup(typeid(OutcomeType)))};
    }
};

class GameActionCondition {
public:
    virtual ~GameActionCondition() = default;
    /// Nothing when the action earns nothing.
    virtual std::optional<GameActionOutcome> Evaluate(const GameAction& action) const = 0;
    virtual std::type_index GetSupportedActionType() const = 0;
};

/// Base of the conditions for one class of action.
template <class Action> class GameActionConditionFor : public GameActionCondition {
public:
    explicit GameActionConditionFor(std::shared_ptr<const OutcomeFactory> factory) : factory_(std::move(factory)) {}
    std::optional<GameActionOutcome> Evaluate(const GameAction& action) const final {
        return EvaluateAction(dynamic_cast<const Action&>(action));
    }
    std::type_index GetSupportedActionType() const final { return typeid(Action); }

protected:
    virtual std::optional<GameActionOutcome> EvaluateAction(const Action& action) const = 0;
    const OutcomeFactory& Factory() const { return *factory_; }

private:
    std::shared_ptr<const OutcomeFactory> factory_;
};

class GameActionProcessor {
public:
    using Conditions = std::vector<std::shared_ptr<const GameActionCondition>>;
    explicit GameActionProcessor(Conditions conditions) : conditions_(std::move(conditions)) {}
    void RegisterGameAction(std::shared_ptr<const GameAction> action) { gameActions_.push_back(std::move(action)); }
    /// One result for each action of exactly a condition's class: by condition first, then in the order of the actions.
    /// The actions stay registered.
    std::vector<std::optional<GameActionOutcome>> EvaluateActions() const;

private:
    Conditions conditions_;
    std::vector<std::shared_ptr<const GameAction>> gameActions_;
};

}  // namespace account
