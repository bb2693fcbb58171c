#pragma once
#include "account/lookup/player_profile_getter_request_service.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "match/core/model/state_attributes.h"
#include "match/core/views/popup_view.h"

namespace match {

/// The card about another player at the table. It stays open across phases.
class InGameProfileView final : public PopupView {
public:
    static const engine::TypeOf<InGameProfileView> type;
    /// As the table knows the player. The rest is left open until the profile has come.
    void SetPlayer(const PlayerVisualAttributes& who);
    void SetProfile(const account::ProfileResponse& profile);
    void SetSendFriendRequestAction(engine::Callback<void()> action);
    /// A tap on the ID copies it, and then runs this.
    void SetZolvaneIdClickAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Image> avatar;
    engine::Ref<engine::Label> username, zolvaneId, medalCount, trophyCount, cityWinCount, vavuzWinCount;
    engine::Ref<engine::Button> sendFriendRequest, zolvaneIdButton;
};

}  // namespace match
