#pragma once
#include "hosted/popups/match_popup.h"

namespace hosted {

/// The lottery of a tie: a reel of the tied players that stops at the one whom the host has drawn.
class Popup_RandomExit final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_RandomExit> type;

    /// `doneAction` runs once, when the popup is gone, whoever has closed it.
    void Setup(std::vector<PlayerData> playersData, int selectedPlayer, engine::Callback<void()> doneAction);

private:
    /// The reel has about a hundred places. A few portraits take turns to show those that are in the frame.
    struct Slot {
        engine::Ref<match::PlayerPortraitView> portrait;
        int player = -1;  // an index of the tied
    };
    void PlayReel(int selectedPlayerIndex);
    /// `place` is the one that stands in the middle of the frame.
    void SetReelPosition(double place);

    engine::Ref<engine::Node> contentParent;
    engine::Ref<engine::Label> text;
    std::vector<PlayerData> players_;
    std::vector<Slot> slots_;
};

}  // namespace hosted
