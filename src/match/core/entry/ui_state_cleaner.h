#pragma once
#include <typeindex>

#include "match/core/model/gameplay_states.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// Puts back the views that don't belong to the phase that begins. Whoever shows a view says to which state it belongs,
/// and need not think of its end:
///
///     cleaner->RegisterViewToGetClean<VotingTurnState>(button);
///
/// What ends earlier, as by the player's own choice, is cleaned by hand: `cleaner->CleanState<VotingTurnState>()`.
class UIStateCleaner final : public engine::Object {
public:
    template <class State> void RegisterViewToGetClean(VornView& view) {
        static_assert(std::is_base_of_v<GameplayState, State>);
        Register(typeid(State), State::lives, view);
    }
    template <class State> void CleanState() {
        if (auto found = states_.find(typeid(State)); found != states_.end()) Clean(found->second);
    }
    /// Puts back all that doesn't live in this phase.
    void CloseAllBut(Phase phase) {
        for (auto& [type, state] : states_)
            if (!state.lives.Has(phase)) Clean(state);
    }

private:
    struct State {
        Phases lives{};
        std::vector<engine::Ref<VornView>> views;
    };
    void Register(std::type_index type, Phases lives, VornView& view) {
        auto& state = states_.try_emplace(type, lives).first->second;
        if (std::ranges::find(state.views, engine::Ref<VornView>(&view)) == state.views.end())
            engine::AddPruned(state.views, engine::Ref<VornView>(&view), [](auto& known) { return bool(known); });
    }
    static void Clean(const State& state) {
        for (auto& view : std::vector(state.views))
            if (view) engine::Guarded("a view at the end of its phase", [&] { view->ResetView(); });
    }
    std::map<std::type_index, State> states_;
};

}  // namespace match
