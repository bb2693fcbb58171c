#pragma once
#include <typeindex>

#include "engine/kernel/template.h"
#include "match/core/model/game_model.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// Marks a place at the table where a seat can be. The match's scene has them in order; the first is the own one.
class PlayerPositionConfig final : public engine::Component {
public:
    static const engine::TypeOf<PlayerPositionConfig> type;
    PlayerRelativePositionToBoard playerRelativePositionToBoard{};
};

/// The root of all that belongs to one player at the table.
class PlayerInfoParentView final : public VornView {
public:
    static const engine::TypeOf<PlayerInfoParentView> type;
    engine::Task<> PlayScaleUpAnimation();
    engine::Task<> PlayScaleDownAnimation();
};

/// Makes the views at the seats and finds them again by the player's logical id and their class:
///
///     seats->GetOrCreateView<PlayerTimerView>(speaker).Start(turn);
///
/// A seat is made once with CreatePlayerInfoViewParent. Its views lie over each other by their classes' `layer`
/// (`static constexpr int layer = 8;`), and those without one on top.
class SeatViewFactory : public engine::Component {
public:
    static const engine::TypeOf<SeatViewFactory> type;

    PlayerInfoParentView& CreatePlayerInfoViewParent(int logicalId, int seatIndex);
    template <class V> V& CreateView(int logicalId) {
        Seat& seat = At(logicalId);
        int layer = kOnTop;
        if constexpr (requires { V::layer; }) layer = V::layer;
        V& view = *Build(V::type, seat, layer).template FindBelow<V>();
        seat.views[typeid(V)] = &view;
        return view;
    }
    /// Null when the player has none.
    template <class V> V* TryGetView(int logicalId) const {
        auto seat = seats_.find(logicalId);
        if (seat == seats_.end()) return nullptr;
        auto view = seat->second.views.find(typeid(V));
        return view == seat->second.views.end() ? nullptr : static_cast<V*>(view->second.Get());
    }
    /// Throws when the player has none.
    template <class V> V& GetView(int logicalId) const {
        if (V* view = TryGetView<V>(logicalId)) return *view;
        throw std::out_of_range("No view of type " + V::type.ShortName() + " found for player " + std::to_string(logicalId));
    }
    template <class V> V& GetOrCreateView(int logicalId) {
        V* view = TryGetView<V>(logicalId);
        return view ? *view : CreateView<V>(logicalId);
    }

    /// None for who has no seat.
    Direction GetPlayerDirection(int logicalId) const;
    /// Which player sits where: place by logical id.
    std::map<int, int> GetLogicalIdToSeatIdMapping() const;
    /// The node that all views of the seat lie below.
    engine::Node& SeatOf(int logicalId) const { return At(logicalId).parent->GetNode(); }

    std::vector<engine::Ref<PlayerPositionConfig>> playerPositionConfigs;  // set by the scene

private:
    static constexpr int kOnTop = 1000;
    struct Seat {
        int index = 0;
        engine::Ref<PlayerInfoParentView> parent;
        std::map<std::type_index, engine::Ref<VornView>> views;
        std::vector<std::pair<int, engine::Ref<engine::Node>>> layers;  // from the back to the front
    };
    const Seat& At(int logicalId) const;
    Seat& At(int logicalId) { return const_cast<Seat&>(std::as_const(*this).At(logicalId)); }
    engine::Node& Build(const engine::Type& view, Seat& seat, int layer);
    std::map<int, Seat> seats_;
};

/// The players: portraits, names and whatever happens to them.
class PlayerInfoVornViewFactory final : public SeatViewFactory {
public:
    static const engine::TypeOf<PlayerInfoVornViewFactory> type;
};
/// Their chairs, which stand behind the table.
class PlayerChairVornViewFactory final : public SeatViewFactory {
public:
    static const engine::TypeOf<PlayerChairVornViewFactory> type;
};

}  // namespace match
