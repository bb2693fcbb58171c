#include "match/roles/popups/guess_role_popup.h"

#include "match/core/entry/match_objects.h"
#include "match/core/link/server_clock.h"
#include "match/core/model/game_model.h"
#include "match/core/texts/seat_number.h"

using namespace engine;

namespace match {

const TypeOf<GuessRolePopupView> GuessRolePopupView::type{"Vorn.GuessRolePopupView",
    {Base<PopupView>(), Field("title", &GuessRolePopupView::title), Field("message", &GuessRolePopupView::message),
     Field("buttonsSection", &GuessRolePopupView::buttonsSection)}};

void GuessRolePopupView::OnFrame(double) {
    if (end_ && *end_ <= GameplayUtility::GetDateTimeUtc()) ClosePopup();
}

void GuessRolePopupView::AddRole(RoleType role, Callback<void(RoleType)> guessed) {
    const RoleConfigAsset& asset = GetAsset(role);
    Node& made = Templates::Build("GuessRoleButtonView", *buttonsSection);
    made.name = asset.RoleName();
    made.Look("Icon")->Find<Image>()->sprite = asset.roleIcon;
    made.Look("Text")->Find<Label>()->SetText(asset.RoleName());
    made.Find<Button>()->clicked.Add(this, [this, role, guessed] {
        if (IsClosing()) return;
        ClosePopup();
        guessed(role);
    });
}

GuessRolePopupView& GuessRolePopupBuilder::Open() const {
    auto* screen = MatchObjects::TryFind<MatchScreen>();
    auto* model = MatchObjects::TryFind<GameModel>();
    if (!screen || !model) throw std::logic_error("a match's dialog without a match");
    auto& view = screen->Create<GuessRolePopupView>();
    view.title->SetText(Texts::Get("match_roles.guess.title"));
    view.message->SetText(Texts::Get("match_roles.guess.message", {SeatNumber(Player), model->Players[Player].Name}));
    for (RoleType role : Roles) view.AddRole(role, Guessed);
    if (EndTime > StartTime) view.end_ = EndTime;
    view.OpenPopup();
    return view;
}

}  // namespace match
