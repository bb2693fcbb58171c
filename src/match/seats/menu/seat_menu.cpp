/*
 * Decides who gets a seat menu, from which tap, and what is in it. Each created seat of another
 * player gets a small button, and SetAvatarTaps adds or removes the same tap on portraits as the
 * phases change. Both lead to ShowBubbleOption, which first offers the tap to the bottom panel,
 * then closes the last menu and builds, fills and opens a new one.
 */
#include "match/seats/menu/seat_menu.h"

#include <ranges>

#include "foundation/data/data_manager.h"
#include "match/core/texts/locale_provider.h"
#include "match/seats/widgets/action_views.h"
#include "match/seats/widgets/identity_views.h"
#include "social/friends/add_friend_requester_service.h"

namespace match {

static AddFriendOptionState FriendOptionFor(int serverId) {
    using Requests = social::AddFriendRequesterService;
    auto* requests = foundation::ServiceLocator::TryFind<Requests>();
    if (!requests) return AddFriendOptionState::Available;
    // Checked before the request state, so a friend whose request still counts as Sent is Hidden.
    // Without the service the row stays Available.
    if (std::ranges::count(foundation::Data<foundation::Friends>(), serverId) > 0) return AddFriendOptionState::Hidden;
    return requests->StateOf(serverId) == Requests::State::Sent ? AddFriendOptionState::Sent
                                                                : AddFriendOptionState::Available;
}

SeatMenu::SeatMenu() { players_->SeatCreated.Add(this, &SeatMenu::ShowBubbleOptionMenu); }

void SeatMenu::ShowBubbleOptionMenu(int id) {
    if (model_->IsMe(id) || LocaleProvider::IsForeignLanguage()) return;
    auto& button = seats_->CreateView<PlayerContextMenuView>(id);
    button.SetClickAction({this, [this, id] { ShowBubbleOption(id); }});
    button.Show();
}

void SeatMenu::SetAvatarTaps(bool opensMenu) {
    // A game master who is not a spectator keeps the portrait taps as they are.
    if (model_->IsGameMaster() && !model_->IsSpectator) return;  // whose taps select a player
    for (int id : std::views::keys(model_->Players))
        if (auto* avatar = seats_->TryGetView<AvatarIconView>(id))
            avatar->SetOnClickAction(opensMenu ? engine::Callback<void()>{this, [this, id] { ShowBubbleOption(id); }}
                                               : engine::Callback<void()>());
}

void SeatMenu::ShowBubbleOption(int playerLogicalId, const engine::Type& form) {
    const int id = playerLogicalId;
    // Comes before the check for the own seat, so that a panel button waiting for a target can
    // also take the player's own seat.
    if (auto* panel = panel_->GetPresenter(); panel && panel->TryHandleTarget(id)) return;
    if (model_->IsMe(id)) return;
    // Keeps two menus from staying open at once.
    if (lastOptionPopup_) lastOptionPopup_->ClosePopup();

    // Seats, profiles and reports go by the logical id, friends and friend requests by the server
    // id. Both are plain ints, so the compiler does not notice a mix-up.
    const int serverId = model_->Players.at(id).ServerId;
    auto& menu = factory_.CreateView(form, id);
    lastOptionPopup_ = &menu;
    cleaner_->RegisterViewToGetClean<OverSeatsState>(menu);
    menu.SetAddFriendState(FriendOptionFor(serverId));
    menu.SetReportVisible(!model_->IsSpectator);
    menu.SetProfileAction({this, [this, id] { profiles_->Present(id).Forget(); }});
    menu.SetReportAction({this, [this, id] { reports_->Present(id).Forget(); }});
    menu.SetAddFriendAction({this, [this, serverId] { profiles_->SendFriendRequest(serverId).Forget(); }});
    // Has to be last: the card measures itself on opening, and the friend label and the report row
    // change its size.
    menu.OpenPopup();
}

}  // namespace match
