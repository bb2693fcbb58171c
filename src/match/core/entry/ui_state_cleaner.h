#pragma once
#include <typeindex>

#include "match/core/views/vorn_view.h"

namespace match {

/// Puts back all views that belong to a phase of the match when that is over. Phases are named by marker classes:
///
///     cleaner->RegisterViewToGetClean<VotingTurnState>(button);    // by whoever shows it
///     cleaner->CleanState<VotingTurnState>();                      // by whoever begins the next phase
class UIStateCleaner final : public engine::Object {
public:
    template <class State> void RegisterViewToGetClean(VornView& view) { Register(typeid(State), view); }
    template <class State> void CleanState() { Clean(typeid(State)); }

private:
    void Register(std::type_index state, VornView& view) {
        auto& views = views_[state];
        if (std::ranges::find(views, engine::Ref<VornView>(&view)) == views.end())
            engine::AddPruned(views, engine::Ref<VornView>(&view), [](auto& known) { return bool(known); });
    }
    void Clean(std::type_index state) {
        auto found = views_.find(state);
        if (found == views_.end()) return;
        for (auto& view : std::vector(found->second))
            if (view) engine::Guarded("a view at the end of its phase", [&] { view->ResetView(); });
    }
    std::map<std::type_index, std::vector<engine::Ref<VornView>>> views_;
};

}  // namespace match
