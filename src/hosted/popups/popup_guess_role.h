#pragma once
#include "hosted/popups/match_popup.h"

namespace hosted {

/// A button for each role of the match.
class Popup_GuessRole final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_GuessRole> type;
    using Picked = engine::Callback<void(RoleList)>;

    /// Asks for a player's role. When the phase's time is up it closes without an answer.
    void Setup(const std::vector<RoleList>& inGameRoles, int selectedPlayerId, Picked doneAction,
               engine::Callback<std::int64_t()> getRemainTime);
    /// Asks which role a reported player has claimed.
    void SetupReport(const std::vector<RoleList>& roles, Picked doneAction);

private:
    void CreateRoleButtons(const std::vector<RoleList>& roles, Picked doneAction);
    engine::Task<> WatchTime(engine::Callback<std::int64_t()> getRemainTime);

    engine::Ref<engine::Node> roleButtonParent, closeButton;
    engine::Ref<engine::Label> title, selectedPlayer;
    engine::Ref<match::PlayerPortraitView> portrait;
};

}  // namespace hosted
