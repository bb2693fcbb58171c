/*
 * Places a small menu beside an avatar and carries out what is tapped in it. Setup keeps the
 * options that the click handlers read later, so it has to run before a click. The handlers close
 * the menu first and act only if that succeeded.
 */
#include "hosted/popups/popup_in_game_play_avatar_menu.h"

#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "social/profile/popup_profile.h"
#include "social/profile/show_profile_service.h"

namespace hosted {

using namespace engine;
using AvatarMenu = popup_InGamePlayAvatarMenu;

const TypeOf<popup_InGamePlayAvatarMenu> popup_InGamePlayAvatarMenu::type{
    "Features.Hosted.popup_InGamePlayAvatarMenu",
    {Base<MatchPopup>(), Field("ContentTransform", &AvatarMenu::ContentTransform),
     Operation("OnAddFriendClick", &AvatarMenu::OnAddFriendClick),
     Operation("OnUserProfileClick", &AvatarMenu::OnUserProfileClick),
     Operation("OnUserInviteGroupClick", &AvatarMenu::OnUserInviteGroupClick)}};

void popup_InGamePlayAvatarMenu::Setup(Options options, const Node& avatar) {
    constexpr double kFromAvatar = 100;
    options_ = options;
    if (!CanOpenPopup()) CloseWithAnswer();
    const Rect& screen = GetNode().rect;
    const Vec2 place = screen.FromWorld(avatar.rect.WorldPosition()) - screen.Local().Center();
    // The place is measured from the screen's centre, so the sign of x tells the half. An avatar
    // at 300 gets pivot 1 and position 200, one at -300 gets pivot 0 and position -200.
    const bool opensLeft = place.x > 0;
    ContentTransform->rect.pivot = {opensLeft ? 1.0 : 0.0, 0.5};
    ContentTransform->rect.position = {place.x + (opensLeft ? -kFromAvatar : kFromAvatar), place.y};
}

bool popup_InGamePlayAvatarMenu::CanOpenPopup() {
    return !foundation::Popups().GetPopup<social::Popup_InGamePlayProfile>();
}

// An id of -1 means that none was given. The player's own id is compared as text.
bool popup_InGamePlayAvatarMenu::IsAnotherPlayer() const {
    return options_.userId != -1 && std::to_string(options_.userId) != foundation::Data<foundation::ID>();
}

void popup_InGamePlayAvatarMenu::OnAddFriendClick() {
    if (CloseWithAnswer() && IsAnotherPlayer()) social::Popup_InGamePlayProfile::AddFriend(options_.userId).Forget();
}

void popup_InGamePlayAvatarMenu::OnUserProfileClick() {
    // The close stands first in the condition, so the menu also goes away for the player's own
    // avatar. CanOpenPopup is asked again because a profile may have opened since Setup.
    if (CloseWithAnswer() && IsAnotherPlayer() && CanOpenPopup())
        social::ShowProfileService::Get().ShowInMatch(options_.userId, options_.isInChatView).Forget();
}

}  // namespace hosted
