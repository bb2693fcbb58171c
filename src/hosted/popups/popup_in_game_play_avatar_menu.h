#pragma once
#include "hosted/popups/match_popup.h"

namespace hosted {

/// The bubble beside another player's avatar.
class popup_InGamePlayAvatarMenu final : public MatchPopup {
public:
    static const engine::TypeOf<popup_InGamePlayAvatarMenu> type;

    struct Options {
        int userId = -1;  // on the main server
        bool isInChatView = false;
    };
    /// It opens towards the middle of the screen.
    void Setup(Options options, const engine::Node& avatar);
    static bool CanOpenPopup();

    void OnAddFriendClick();
    void OnUserProfileClick();
    void OnUserInviteGroupClick() { CloseWithAnswer(); }

private:
    bool IsAnotherPlayer() const;

    engine::Ref<engine::Node> ContentTransform;
    Options options_;
};

}  // namespace hosted
