#include "match/roles/popups/guess_role_popup_view.h"

#include "match/core/entry/match_objects.h"
#include "match/core/texts/seat_number.h"

using namespace engine;

namespace match {

const TypeOf<GuessRoleButtonView> GuessRoleButtonView::type{
    "Vorn.GuessRoleButtonView",
    {Base<VornView>(), Field("button", &GuessRoleButtonView::button), Field("icon", &GuessRoleButtonView::icon),
     Field("backgroundImage", &GuessRoleButtonView::backgroundImage), Field("text", &GuessRoleButtonView::text)}};
const TypeOf<GuessRolePopupView> GuessRolePopupView::type{
    "Vorn.GuessRolePopupView",
    {Base<PopupView>(), Field("message", &GuessRolePopupView::message),
     Field("portrait", &GuessRolePopupView::portrait), Field("buttonsSection", &GuessRolePopupView::buttonsSection)}};

void GuessRoleButtonView::SetRole(RoleType role) {
    const RoleConfigAsset& asset = GetAsset(role);
    icon->sprite = asset.roleIcon;
    backgroundImage->sprite = GetAsset(asset.roleSide).boarder;
    text->SetText(asset.RoleName());
}

void GuessRolePopupView::AddRole(RoleType role, Callback<void(RoleType)> guessed) {
    auto& view = Templates::Build<GuessRoleButtonView>(*buttonsSection);
    view.SetRole(role);
    view.button->clicked.Add(this, [this, role, guessed] {
        if (IsClosing()) return;  // it has been answered
        ClosePopup();
        guessed(role);
    });
}

GuessRolePopupView& GuessRolePopupBuilder::Open() const {
    auto& view = Needs<MatchScreen>()->Create<GuessRolePopupView>();
    view.message->SetText(GetText(GameplayPopupTextKey::GuessPlayerRole, {SeatNumber(Player)}));
    view.portrait->SetPlayer(Player);
    for (RoleType role : Roles)
        view.AddRole(role, Guessed);
    view.window_ = Window;
    view.OpenPopup();
    return view;
}

}  // namespace match
