#pragma once
#include "engine/kernel/type.h"

namespace match {

struct View {
    virtual ~View() = default;
    /// Returns the view to its idle state.
    virtual void ResetView() = 0;
};

/// The base of all that the match shows: a component whose template is named like it.
class VornView : public engine::Component, public View {
public:
    static const engine::TypeOf<VornView> type;
    void ResetView() override { GetNode().SetActive(false); }
};

/// Where a seat lies around the table, as seen on the screen.
enum class PlayerRelativePositionToBoard { North, NorthEast, East, SouthEast, South, SouthWest, West, NorthWest };

namespace Vorn {

/// From which templates a view is built. The usual one is named like its class. Others are found by their names, for
/// seats where the view has to look another way: "PlayerTimerView_Flipped" on the left and at the top, or "..._Down" at
/// the top, "..._Left" on the right and "..._Right" on the left, each pointing to the table.
struct VornViewConfig {
    std::string ViewPrefab, FlippedViewPrefab, DownSidePrefab, LeftSidePrefab, RightSidePrefab;
    static VornViewConfig Of(const engine::Type& view);
    const std::string& For(PlayerRelativePositionToBoard position) const;
};

}  // namespace Vorn
}  // namespace match
