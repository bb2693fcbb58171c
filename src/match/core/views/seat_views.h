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
    engine::Vec2 makesRoom;  // how far its seat moves aside when the last place, the game master's, is taken too
};

/// The root of all that belongs to one player at the table.
class PlayerInfoParentView final : public VornView {
public:
    static const engine::TypeOf<PlayerInfoParentView> type;
    // Each ends the other.
    engine::Task<> PlayScaleUpAnimation() { return Scale(0, 1, 0.3); }
    engine::Task<> PlayScaleDownAnimation() { return Scale(1, 0, 1); }
    void ResetView() override {}

private:
    engine::Task<> Scale(double from, double to, double seconds);
};

/// Makes the views at the seats and finds them again by the player's logical id and their class:
///
///     seats->GetOrCreateView<PlayerTimerView>(speaker).StartCountdown(start, end);
///
/// A seat is made once with CreatePlayerInfoViewParent. Its views lie over each other by their classes' `layer`
/// (`static constexpr int layer = 8;`), and those without one on top. What must be seen (`static constexpr bool
/// standsOut = true;`) lies over all seats.
class SeatViewFactory : public engine::Component {
public:
    static const engine::TypeOf<SeatViewFactory> type;

    PlayerInfoParentView& CreatePlayerInfoViewParent(int logicalId, int seatIndex);
    template <class V> V& CreateView(int logicalId) {
        Seat& seat = At(logicalId);
        int layer = kOnTop;
        if constexpr (requires { V::layer; }) layer = V::layer;
        constexpr bool kStandsOut = requires { V::standsOut; };
        V& view =
            *Build(V::type, seat, kStandsOut && signs ? SignsOf(seat) : seat.parts, layer).template FindBelow<V>();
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
        throw std::out_of_range(fmt::format("No view of type {} found for player {}", V::type.ShortName(), logicalId));
    }
    template <class V> V& GetOrCreateView(int logicalId) {
        V* view = TryGetView<V>(logicalId);
        return view ? *view : CreateView<V>(logicalId);
    }

    /// None for a player without a seat.
    Direction GetPlayerDirection(int logicalId) const;
    /// Which player sits where: place by logical id.
    const std::map<int, int>& GetLogicalIdToSeatIdMapping() const { return places_; }
    /// Check ids from the server with this before creating a view for them.
    bool HasSeat(int logicalId) const { return seats_.contains(logicalId); }
    /// The node that all views of the seat lie below.
    engine::Node& SeatOf(int logicalId) const { return At(logicalId).parent->GetNode(); }

    std::vector<engine::Ref<PlayerPositionConfig>> playerPositionConfigs;  // set by the scene
    engine::Ref<engine::Node> signs;                                       // over all places; optional

private:
    static constexpr int kOnTop = 1000;
    struct Stack {
        engine::Ref<engine::Node> node;
        std::vector<std::pair<int, engine::Ref<engine::Node>>> layers;  // from the back to the front
    };
    struct Seat {
        PlayerRelativePositionToBoard position{};
        engine::Ref<PlayerInfoParentView> parent;
        Stack parts, signs;
        std::map<std::type_index, engine::Ref<VornView>> views;
    };
    const Seat& At(int logicalId) const;
    Seat& At(int logicalId) { return const_cast<Seat&>(std::as_const(*this).At(logicalId)); }
    static engine::Node& Build(const engine::Type& view, const Seat& seat, Stack& stack, int layer);
    Stack& SignsOf(Seat& seat) const;
    std::map<int, Seat> seats_;
    std::map<int, int> places_;
};

/// The players: portraits, names and whatever happens to them.
class PlayerInfoVornViewFactory final : public SeatViewFactory {
public:
    static const engine::TypeOf<PlayerInfoVornViewFactory> type;
};
/// Their chairs, each behind its player, where it stays when the player is hidden.
class PlayerChairVornViewFactory final : public SeatViewFactory {
public:
    static const engine::TypeOf<PlayerChairVornViewFactory> type;
};

}  // namespace match
