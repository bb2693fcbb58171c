#include "match/roles/popups/guess_role_popup_view.h"

#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/texts/seat_number.h"

using namespace engine;

namespace match {

const TypeOf<GuessRoleButtonView> GuessRoleButtonView::type{
    "Vorn.GuessRoleButtonView",
    {Base<VornView>(), Field("button", &GuessRoleButtonView::button), Field("icon", &GuessRoleButtonView::icon),
     Field("backgroundImage", &GuessRoleButtonView::backgroundImage), Field("text", &GuessRoleButtonView::text)}};
const TypeOf<GuessRolePopupView> GuessRolePopupView::type{
    "Vorn.GuessRolePopupView",
    {Base<PopupView>(), Field("title", &GuessRolePopupView::title), Field("picture", &GuessRolePopupView::picture),
     Field("message", &GuessRolePopupView::message), Field("portrait", &GuessRolePopupView::portrait),
     Field("buttonsSection", &GuessRolePopupView::buttonsSection)}};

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

void GuessRolePopupView::OnFrame(double) {
    if (IsClosing() || !window_.IsOver()) return;
    ClosePopup();
    timedOut_();
}

GuessRolePopupView& GuessRolePopupBuilder::Open() const {
    auto& view = Needs<MatchScreen>()->Create<GuessRolePopupView>();
    if (!Title.empty()) view.title->SetText(Title);
    if (!Picture.empty()) view.picture->sprite = Sprite::Named(Picture);
    view.SetMessage(Message.empty() ? GetText(GameplayPopupTextKey::GuessPlayerRole, {SeatNumber(Player)}) : Message);
    view.portrait->GetNode().Parent()->SetActive(Player != GameModel::kNobody);
    view.portrait->SetPlayer(Player);
    for (RoleType role : Roles)
        view.AddRole(role, Guessed);
    if (!Window.IsOver()) view.window_ = Window;
    view.timedOut_ = TimedOut;
    view.OpenPopup();
    return view;
}

}  // namespace match
