#include "account/signin/signup_signin_select_avatar_controller.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "foundation/data/loan_avatar_inventory.h"
#include "foundation/settings/restriction_service.h"
#include "inventory/assets/inventory_container.h"
#include "ui/toasts/toasts.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;
using foundation::Data;

namespace account {

using Grid = SignupSignInSelectAvatarController;
const TypeOf<SignupSignInSelectAvatarController> SignupSignInSelectAvatarController::type{
    "Features.Authentication.SignupSignInSelectAvatarController",
    {Field("confirmButton", &Grid::confirmButton), Field("womenTab", &Grid::womenTab), Field("menTab", &Grid::menTab),
     Field("womenAvatarParent", &Grid::womenAvatarParent), Field("menAvatarParent", &Grid::menAvatarParent),
     Field("womenAvatarContent", &Grid::womenAvatarContent), Field("menAvatarContent", &Grid::menAvatarContent)}};

void SignupSignInSelectAvatarController::OnCreate() {
    ui::TabSelectionMotion::Follow(*womenTab);
    ui::TabSelectionMotion::Follow(*menTab);
    menTab->changed.Add(this, [this](bool isMen) {
        menAvatarParent->SetActive(isMen);
        womenAvatarParent->SetActive(!isMen);
    });
}

SignupSignInSelectAvatarController& SignupSignInSelectAvatarController::Setup(Picked picked,
                                                                              Callback<bool()> canChangeAvatar) {
    onThisAvatarSelectCallback_ = std::move(picked);
    canChangeAvatar_ = std::move(canChangeAvatar);
    inventory::InventoryContainer::AppendDefaultAvatarsToInventory();
    menTab->Set(true);
    womenAvatarContent->DestroyChildren();
    menAvatarContent->DestroyChildren();
    auto& owned = inventory::InventoryContainer::GetAvatarInventory();
    std::vector<std::string> mine, others;
    for (auto& id : Data<foundation::ServerActiveAvatars>()) {
        if (id.empty() || foundation::IsAvatarRestricted(id)) continue;
        auto& group = std::ranges::count(owned, id) ? mine : others;
        group.push_back(id);
    }
    AddTiles(mine, true);
    AddTiles(others, false);
    return *this;
}

void SignupSignInSelectAvatarController::AddTiles(const std::vector<std::string>& ids, bool owned) {
    const Json& stored = Data<foundation::AvatarWithExpirationInventory>();
    const auto loans = stored.IsList() ? FromJson<std::vector<foundation::LoanAvatarInventory>>(stored)
                                       : std::vector<foundation::LoanAvatarInventory>();
    for (auto& id : ids) {
        Node& parent = assets::GetGender(id) == assets::Gender::Woman ? *womenAvatarContent : *menAvatarContent;
        auto& tile = Templates::Build<SingleAvatarController>(parent);
        tile.Setup(id, {this, &SignupSignInSelectAvatarController::OnAvatarClick}, owned);
        auto loan = std::ranges::find(loans, id, &foundation::LoanAvatarInventory::avatarId);
        if (owned && loan != loans.end()) tile.SetupExpiration({loan->GetExpiresAt()});
    }
}

std::vector<SingleAvatarController*> SignupSignInSelectAvatarController::Tiles() const {
    auto tiles = womenAvatarContent->FindAll<SingleAvatarController>();
    const auto men = menAvatarContent->FindAll<SingleAvatarController>();
    tiles.insert(tiles.end(), men.begin(), men.end());
    return tiles;
}

void SignupSignInSelectAvatarController::ShowChosen(const std::string& avatarId) {
    (assets::GetGender(avatarId) == assets::Gender::Woman ? womenTab : menTab)->Set(true);
    Mark(avatarId);
}

void SignupSignInSelectAvatarController::Mark(const std::string& avatarId) {
    for (auto* tile : Tiles())
        if (tile->Id() == avatarId)
            tile->EnableAvatar();
        else
            tile->DisableAvatar();
}

void SignupSignInSelectAvatarController::OnAvatarClick(const std::string& avatarId) {
    if (!canChangeAvatar_()) return;
    const std::string picked = avatarId;
    Mark(picked);
    const bool isOwned =
        std::ranges::none_of(Tiles(), [&](auto* tile) { return tile->Id() == picked && !tile->IsSelectable(); });
    SetConfirmButtonActive(isOwned);
    constexpr float kToastSeconds = 1.5f;
    if (!isOwned) ui::Toast(Texts::Get("account_entry.avatar_not_owned"), kToastSeconds);
    onThisAvatarSelectCallback_(picked, isOwned);
}

}  // namespace account
