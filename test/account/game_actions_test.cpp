#include "account/progress/game_actions.h"

#include <gtest/gtest.h>

namespace account {
namespace {

struct Voted : GameAction {};
struct VotedTwice : Voted {};
struct Survived : GameAction {};
struct GoodVote : GameActionOutcomeType {};
struct Survival : GameActionOutcomeType {};

/// Player 0 earns nothing.
template <class Action, class OutcomeType> struct Earns final : GameActionConditionFor<Action> {
    using GameActionConditionFor<Action>::GameActionConditionFor;
    std::optional<GameActionOutcome> EvaluateAction(const Action& action) const override {
        if (action.owner.Id == 0) return std::nullopt;
        return this->Factory().template Create<OutcomeType>(action.owner);
    }
};

template <class Action> std::shared_ptr<Action> DoneBy(int player) {
    auto action = std::make_shared<Action>();
    action->owner.Id = player;
    return action;
}

TEST(GameActions, OutcomesComeByConditionAndThenByAction) {
    auto factory = std::make_shared<OutcomeFactory>();
    factory->keys.storage = {{typeid(GoodVote), 1}, {typeid(Survival), 2}};
    factory->rewards.storage = engine::FromJson<std::map<int, ActXpDto>>(
        engine::Json::Parse(R"({"1": {"act": {"id": 1, "code": "vote"}, "maturity": 10}, "2": {"maturity": 5}})"));
    GameActionProcessor processor(
        {std::make_shared<Earns<Voted, GoodVote>>(factory), std::make_shared<Earns<Survived, Survival>>(factory)});
    processor.RegisterGameAction(DoneBy<Voted>(1));
    processor.RegisterGameAction(DoneBy<Survived>(2));
    processor.RegisterGameAction(DoneBy<VotedTwice>(3));
    processor.RegisterGameAction(DoneBy<Voted>(0));
    processor.RegisterGameAction(DoneBy<Voted>(4));

    for (int round = 0; round < 2; ++round) {
        std::string earned;
        for (auto& outcome : processor.EvaluateActions())
            earned += outcome ? fmt::format("{}:{} ", outcome->owner.Id, outcome->reward.maturity) : "- ";
        EXPECT_EQ(earned, "1:10 - 4:10 2:5 ");
    }

    factory->keys.storage.erase(typeid(Survival));
    EXPECT_THROW(processor.EvaluateActions(), std::out_of_range);
    factory->rewards.storage[0].coin = 3;
    EXPECT_EQ(factory->Create<Survival>({2}).reward.coin, 3) << "a class without a key has act 0";
}

}  // namespace
}  // namespace account
