#include "match/core/views/seat_views.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<PlayerPositionConfig> PlayerPositionConfig::type{"Vorn.PlayerPositionConfig",
    {Field("playerRelativePositionToBoard", &PlayerPositionConfig::playerRelativePositionToBoard)}};
const TypeOf<PlayerInfoParentView> PlayerInfoParentView::type{"Vorn.PlayerInfoParentView", {Base<VornView>()}};
const TypeOf<SeatViewFactory> SeatViewFactory::type{"Vorn.SeatViewFactory", {Field("playerPositionConfigs", &SeatViewFactory::playerPositionConfigs)}};
const TypeOf<PlayerInfoVornViewFactory> PlayerInfoVornViewFactory::type{"Vorn.PlayerInfoVornViewFactory", {Base<SeatViewFactory>()}};
const TypeOf<PlayerChairVornViewFactory> PlayerChairVornViewFactory::type{"Vorn.PlayerChairVornViewFactory", {Base<SeatViewFactory>()}};

Task<> PlayerInfoParentView::PlayScaleUpAnimation() {
    GetNode().rect.scale = {0, 0};
    return Tween::Scale(GetNode(), {1, 1}, 0.3).SetEase(Ease::OutBack).Finished();
}

Task<> PlayerInfoParentView::PlayScaleDownAnimation() {
    GetNode().rect.scale = {1, 1};
    return Tween::Scale(GetNode(), {0, 0}, 1).SetEase(Ease::OutBack).Finished();
}

PlayerInfoParentView& SeatViewFactory::CreatePlayerInfoViewParent(int logicalId, int seatIndex) {
    Node& place = playerPositionConfigs.at(std::size_t(seatIndex))->GetNode();
    auto& parent = Templates::Build<PlayerInfoParentView>(place);
    seats_[logicalId] = {.index = seatIndex, .parent = &parent, .views = {{typeid(PlayerInfoParentView), &parent}}};
    return parent;
}

const SeatViewFactory::Seat& SeatViewFactory::At(int logicalId) const {
    auto seat = seats_.find(logicalId);
    if (seat == seats_.end()) throw std::out_of_range("player " + std::to_string(logicalId) + " has no seat");
    return seat->second;
}

Node& SeatViewFactory::Build(const Type& view, Seat& seat, int layer) {
    const auto position = playerPositionConfigs[std::size_t(seat.index)]->playerRelativePositionToBoard;
    Node& made = Templates::Build(Vorn::VornViewConfig::Of(view).For(position), seat.parent->GetNode());
    std::erase_if(seat.layers, [](auto& other) { return !other.second; });
    auto above = std::ranges::find_if(seat.layers, [&](auto& other) { return other.first > layer; });
    if (above != seat.layers.end()) made.SetIndex(above->second->Index());
    seat.layers.insert(above, {layer, &made});
    return made;
}

Direction SeatViewFactory::GetPlayerDirection(int logicalId) const {
    using enum PlayerRelativePositionToBoard;
    auto seat = seats_.find(logicalId);
    if (seat == seats_.end()) return Direction::None;
    switch (playerPositionConfigs[std::size_t(seat->second.index)]->playerRelativePositionToBoard) {
        case North: return Direction::North;
        case South: return Direction::South;
        case NorthEast: case East: case SouthEast: return Direction::East;
        default: return Direction::West;
    }
}

std::map<int, int> SeatViewFactory::GetLogicalIdToSeatIdMapping() const {
    std::map<int, int> mapping;
    for (auto& [id, seat] : seats_) mapping[id] = seat.index;
    return mapping;
}

}  // namespace match
