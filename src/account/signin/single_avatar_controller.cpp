#include "account/signin/single_avatar_controller.h"

#include "assets/avatars/avatar_image.h"

using namespace engine;

namespace account {

using Tile = SingleAvatarController;
const TypeOf<SingleAvatarController> SingleAvatarController::type{
    "Features.Authentication.SingleAvatarController",
    {Field("avatarImage", &Tile::avatarImage), Optional("chosen", &Tile::chosen), Field("button", &Tile::button),
     Optional("countdown", &Tile::countdown)}};

void SingleAvatarController::OnCreate() {
    button->clicked.Add(this, [this] { tapped_(avatarId_); });
}

void SingleAvatarController::Setup(const std::string& id, Tapped tapped, bool isSelectable) {
    avatarId_ = id;
    tapped_ = std::move(tapped);
    isSelectable_ = isSelectable;
    assets::AvatarImage::SetAvatarIcon(*avatarImage, id);
    avatarImage->grey = isSelectable ? 0 : 1;
    DisableAvatar();
    SetupExpiration({});
}

void SingleAvatarController::SetupExpiration(const inventory::ItemExpiry& expiry, const inventory::TimerVisual& timer) {
    if (countdown) countdown->Begin(expiry, timer);
}

void SingleAvatarController::ShowChosen(bool isChosen) {
    if (chosen) chosen->SetActive(isChosen);
    button->interactable = !isChosen;
}

void SingleAvatarController::ResetForReuse() {
    tapped_ = {};
    avatarId_.clear();
    isSelectable_ = false;
    DisableAvatar();
    SetupExpiration({});
}

}  // namespace account
