#pragma once
#include "engine/view/graphics.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// A player away from the seat: in a dialog, or in the middle of the table. Face, colours, name and number are those of
/// the seat.
class PlayerPortraitView final : public VornView {
public:
    static const engine::TypeOf<PlayerPortraitView> type;
    /// For who has no seat it shows an empty place, which asks for a choice.
    void SetPlayer(int logicalId);
    // Without the model of a server-run match.
    void ShowPerson(int logicalId, const std::string& name, const std::string& avatarId);
    void ShowNobody();
    void SetVotesCount(int count);

private:
    engine::Ref<engine::Node> player, nobody, votes;
    engine::Ref<engine::Image> face;
    engine::Ref<engine::Label> playerName, playerNumber, votesCount;
};

/// Lets a node spring up to its size.
void PopIn(engine::Node& node);

}  // namespace match
