#pragma once
#include <typeindex>

#include "match/core/model/gameplay_states.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// Puts back a view when a phase begins that ends its state. Whoever shows a view says to which state it belongs, and
/// need not think of its end:
///
///     cleaner->RegisterViewToGetClean<VotingTurnState>(button);
///
/// What ends earlier, as by the player's own choice, is cleaned by hand: `cleaner->CleanState<VotingTurnState>()`.
class UIStateCleaner final : public engine::Object {
public:
    template <class State> void RegisterViewToGetClean(VornView& view) {
        static_assert(std::is_base_of_v<GameplayState, State>);
        Register(typeid(State), State::closedBy, view);
    }
    template <class... States> void CleanState() { (Clean(typeid(States)), ...); }
    void BeginPhase(Phase phase) {
        for (auto& [type, state] : states_)
            if (state.closedBy.Has(phase)) Clean(state);
    }

private:
    struct State {
        Phases closedBy{};
        std::vector<engine::Ref<VornView>> views;
    };
    void Register(std::type_index type, Phases closedBy, VornView& view) {
        auto& state = states_.try_emplace(type, closedBy).first->second;
        if (std::ranges::find(state.views, engine::Ref<VornView>(&view)) == state.views.end())
            engine::AddPruned(state.views, engine::Ref<VornView>(&view), [](auto& known) { return bool(known); });
    }
    void Clean(std::type_index type) {
        if (auto found = states_.find(type); found != states_.end()) Clean(found->second);
    }
    static void Clean(const State& state) {
        for (auto& view : std::vector(state.views))
            if (view) engine::Guarded("a view at the end of its phase", [&] { view->ResetView(); });
    }
    std::map<std::type_index, State> states_;
};

}  // namespace match
