/*
 * Builds the views at the seats and keeps a record for each player: where the seat lies, its
 * parent node, the stacks its views are layered in, and the views by class.
 * CreatePlayerInfoViewParent has to come first, since creating a view goes through At, which
 * throws for a player without a seat. Build then picks the template that suits the seat's position
 * and sorts the new node into its stack. The two concrete factories add nothing but their types,
 * and each instance has its own seats.
 */
#include "match/core/views/seat_views.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<PlayerPositionConfig> PlayerPositionConfig::type{
    "Vorn.PlayerPositionConfig",
    {Field("playerRelativePositionToBoard", &PlayerPositionConfig::playerRelativePositionToBoard),
     Field("makesRoom", &PlayerPositionConfig::makesRoom)}};
const TypeOf<PlayerInfoParentView> PlayerInfoParentView::type{"Vorn.PlayerInfoParentView", {Base<VornView>()}};
// Without `signs`, views that stand out go into the seat's own stack like the others.
const TypeOf<SeatViewFactory> SeatViewFactory::type{
    "Vorn.SeatViewFactory",
    {Field("playerPositionConfigs", &SeatViewFactory::playerPositionConfigs),
     Optional("signs", &SeatViewFactory::signs)}};
const TypeOf<PlayerInfoVornViewFactory> PlayerInfoVornViewFactory::type{"Vorn.PlayerInfoVornViewFactory",
                                                                        {Base<SeatViewFactory>()}};
const TypeOf<PlayerChairVornViewFactory> PlayerChairVornViewFactory::type{"Vorn.PlayerChairVornViewFactory",
                                                                          {Base<SeatViewFactory>()}};

Task<> PlayerInfoParentView::Scale(double from, double to, double seconds) {
    // The ease overshoots, and a negative scale would flip the seat.
    auto set = [this](double size) { GetNode().rect.scale = Vec2{1, 1} * std::max(size, 0.0); };
    // An earlier animation would go on writing the same scale. After it is ended, the start size
    // is set at once, so the seat does not wait for the tween's first step.
    Tween::Kill(*this);
    set(from);
    return Tween::Number(*this, from, to, seconds, set).SetEase(Ease::OutBack).Finished();
}

PlayerInfoParentView& SeatViewFactory::CreatePlayerInfoViewParent(int logicalId, int seatIndex) {
    // `at` throws for an index beyond the configured places, and for a negative one too, which
    // turns into a huge unsigned number.
    PlayerPositionConfig& place = *playerPositionConfigs.at(std::size_t(seatIndex));
    // Taking the last place shifts the places themselves, not the seats in them. The exchange
    // zeroes each offset as it is used, so taking that place again moves nothing further.
    if (&place == playerPositionConfigs.back().Get())
        for (auto& other : playerPositionConfigs)
            other->GetNode().rect.position += std::exchange(other->makesRoom, {});
    auto& parent = Templates::Build<PlayerInfoParentView>(place.GetNode());
    // This replaces any record the player had, along with the views known in it, so call it once
    // for each id.
    seats_[logicalId] = {.position = place.playerRelativePositionToBoard,
                         .parent = &parent,
                         .parts = {.node = &parent.GetNode()},
                         .views = {{typeid(PlayerInfoParentView), &parent}}};
    places_[logicalId] = seatIndex;
    return parent;
}

const SeatViewFactory::Seat& SeatViewFactory::At(int logicalId) const {
    auto seat = seats_.find(logicalId);
    if (seat == seats_.end()) throw std::out_of_range(fmt::format("player {} has no seat", logicalId));
    return seat->second;
}

Node& SeatViewFactory::Build(const Type& view, const Seat& seat, Stack& stack, int layer) {
    Node& made = Templates::Build(Vorn::VornViewConfig::Of(view).For(seat.position), *stack.node);
    // Entries whose node is gone must leave first, because the code below asks a neighbour for its
    // index.
    std::erase_if(stack.layers, [](auto& other) { return !other.second; });
    // Layers are kept in rising order. With 1, 8 and 1000 present, a new 8 goes before the 1000,
    // taking over its index, and so lies in front of the older 8. If nothing is higher, the node
    // stays where the template was built.
    auto above = std::ranges::find_if(stack.layers, [&](auto& other) { return other.first > layer; });
    if (above != stack.layers.end()) made.SetIndex(above->second->Index());
    stack.layers.insert(above, {layer, &made});
    return made;
}

SeatViewFactory::Stack& SeatViewFactory::SignsOf(Seat& seat) const {
    // Made on first use, with the name and rect of the seat's place, and reused from then on.
    // CreateView calls this only when `signs` is set.
    if (!seat.signs.node) {
        const Node& place = *seat.parent->GetNode().Parent();
        seat.signs.node = &signs->AddChild(place.name);
        seat.signs.node->rect.CopyFrom(place.rect);
    }
    return seat.signs;
}

Direction SeatViewFactory::GetPlayerDirection(int logicalId) const {
    using enum PlayerRelativePositionToBoard;
    auto seat = seats_.find(logicalId);
    if (seat == seats_.end()) return Direction::None;
    // Corners count as the side they are on: NorthEast gives East, and NorthWest falls to the
    // default, West.
    switch (seat->second.position) {
    case North: return Direction::North;
    case South: return Direction::South;
    case NorthEast:
    case East:
    case SouthEast: return Direction::East;
    default: return Direction::West;
    }
}

}  // namespace match
