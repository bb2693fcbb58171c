/*
 * Runs the game master's controls. A grant enables the choice of a seat and sets up the abilities
 * for the default one, and each further choice sets them up anew; a revoke stops that and switches
 * the controls off. An ability asks for confirmation, notes the time and sends its request. If the
 * connection breaks soon after, the match is remembered outside the presenter, and the next
 * presenter built for that match tells the game master that the outcome is unclear.
 */
#include "match/live/master/game_master_action_permission_granted_presenter.h"

#include "foundation/data/data_manager.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/seat_number.h"
#include "match/flow/role_mappings.h"

using engine::Callback;

namespace match {
namespace {

/// It outlives the table, which is built anew after a lost connection.
struct LastMasterAction final : foundation::StateService<LastMasterAction> {
    static constexpr double kLongestUnnoticed = 10;  // seconds from the break of a connection until it counts as lost
    void NoteSent() { sentAt_ = engine::Loop::Get().real.now; }
    void NoteLostConnection() {
        // An action sent at second 100 is unclear if the break is noticed at 106, but not at 115.
        // The exchange forgets the time, so a second break doesn't count the same action again.
        if (engine::Loop::Get().real.now - std::exchange(sentAt_, kNever) < kLongestUnnoticed)
            unclearIn = foundation::Data<foundation::RiziMatchId>();
    }
    std::optional<std::string> unclearIn;  // the match in which it may be lost

private:
    // So far in the past that, with nothing sent, the difference can't fall below the limit.
    static constexpr double kNever = -1e9;
    double sentAt_ = kNever;
};

}  // namespace

GameMasterActionPermissionGrantedPresenter::GameMasterActionPermissionGrantedPresenter() {
    foundation::Listen<GameServerSocketDisconnected>(this, [] { LastMasterAction::Get().NoteLostConnection(); });
    // Taken out as it is read, so the message appears at most once. An entry from another match is
    // dropped without one.
    const auto unclearIn = std::exchange(LastMasterAction::Get().unclearIn, std::nullopt);
    if (unclearIn != foundation::Data<foundation::RiziMatchId>()) return;
    MessageDialogBuilder{.Message = GetText(Key::UnclearActionMessage),
                         .Buttons = {{GetText(Key::Okay), ButtonAssetIdentifier::Green}},
                         .CanForceClose = true}
        .Show();
}

void GameMasterActionPermissionGrantedPresenter::Present(const GameMasterActionPermissionGrantedResponse& granted) {
    // Grants can repeat, and without this each would add one more listener. It also keeps the old
    // listener out of the selection made below, for which the panel is set up directly.
    StopFollowingSelection();
    selector_->EnableSelection();
    selector_->SelectPlayerById(granted.DefaultSelectedTarget);
    SetupGameMasterAbilityPanel(granted.DefaultSelectedTarget);
    SetupSpeechReservationOption();
    selector_->OnPlayerSelectionChanged.Add(this, [this](int player) { SetupGameMasterAbilityPanel(player); });
}

// Gets a control ready for use: it is registered for cleaning with the granted state, and enabled
// again in case a revoke had switched it off.
template <class View> View& GameMasterActionPermissionGrantedPresenter::Control() {
    auto& view = panels_->GetOrCreateView<View>();
    cleaner_->RegisterViewToGetClean<GameMasterActionPermissionGrantedState>(view);
    view.SetEnabled(true);
    return view;
}

/// What a tap on an ability does: it asks, and then sends an R.
template <class R>
Callback<void()> GameMasterActionPermissionGrantedPresenter::Ability(Key title, Key message, int target) {
    constexpr bool kNamesTarget = std::is_base_of_v<GameMasterTargetRequest, R>;
    // The request is made when the panel is set up, not at the tap. The callbacks hold copies of
    // it and of the target, so a confirmation acts on the seat its dialog names, even if another
    // has been chosen since.
    R request = model_->FromMe(R());
    // Compiled only for requests derived from GameMasterTargetRequest; the others are sent without
    // a seat.
    if constexpr (kNamesTarget) request.Target = target;
    return {this, [=, this] {
                auto& dialog = AskToConfirm(title, message, target, {this, [=, this] {
                                                                         LastMasterAction::Get().NoteSent();
                                                                         server_->SendAsBaseRequest(request);
                                                                     }});
                // A request without a target would hit the next speaker.
                if (!kNamesTarget) phase_->AtEnd({&dialog, &MessageDialogView::Hide});
            }};
}

void GameMasterActionPermissionGrantedPresenter::SetupGameMasterAbilityPanel(int target) {
    // AskToConfirm reads the role with at(), which throws for a missing player, so no ability may
    // be set up without this check.
    if (!model_->PlayersRoles.contains(target) || !model_->Players.contains(target)) return;  // the own seat, say
    auto& visual = *panels_->GetOrCreate().playerVisual;
    visual.SetPlayer(target);
    cleaner_->RegisterViewToGetClean<GameMasterActionPermissionGrantedState>(visual);

    auto& kick = Control<KickAbilityView>();
    kick.SetDirectKickAction(
        Ability<GameMasterInstantEliminationRequest>(Key::KickTitle, Key::InstantKickMessage, target));
    kick.SetKickInNextMorningAction(
        Ability<GameMasterNightEliminationRequest>(Key::KickTitle, Key::NextMorningKickMessage, target));

    auto& skip = Control<SkipAbilityView>();
    skip.SetSkipAbilityAction(Ability<GameMasterSkipTurnRequest>(Key::SkipTurnTitle, Key::SkipTurnMessage, target));
    // Control has just enabled it, and this narrows that: while player 4 speaks, the skip is on
    // for seat 4 and off for seat 2. When nobody speaks, it is on for any seat.
    skip.SetEnabled(model_->CurrentSpeakerId == GameModel::kNobody || model_->CurrentSpeakerId == target);

    Control<RevokeVoteAbilityView>().SetRevokeVoteAbilityAction(
        Ability<GameMasterRevokeVotePermissionRequest>(Key::RevokeVoteTitle, Key::RevokeVoteMessage, target));

    auto& warning = Control<WarningAbilityView>();
    warning.SetPrivateWarningAction(
        Ability<GameMasterPrivateWarningRequest>(Key::WarningTitle, Key::PrivateWarningMessage, target));
    warning.SetPublicWarningAction(
        Ability<GameMasterPublicWarningRequest>(Key::WarningTitle, Key::PublicWarningMessage, target));

    // The footer is registered under DayState, unlike the controls above, which belong to the
    // granted state.
    cleaner_->RegisterViewToGetClean<DayState>(panels_->Footer());
    panels_->Footer().ShowAbilityMode();
}

void GameMasterActionPermissionGrantedPresenter::SetupSpeechReservationOption() {
    constexpr double kToastSeconds = 1;
    auto& speech = Control<SpeechAbilityView>();
    // Speech requests name no seat and go out at once, without a dialog. They aren't noted as a
    // master action either, so a break after them brings no message.
    auto send = [this](auto request) {
        return Callback<void()>(this, [=, this] { server_->SendRequest(model_->FromMe(request)); });
    };
    speech.Setup({.speechReservation = send(GameMasterReserveChallengeSpeakingRequest()),
                  .cancelSpeechReservation = send(GameMasterRevokeChallengeSpeakingRequest()),
                  .toast = {this, [this] { toasts_->Show(GetText(Key::HoldSpeechReservationToast), kToastSeconds); }}});
    speech.SetSpeechReservationAbilityVisibility(true);
    // A new grant starts with the offer to reserve, even if the view last showed the one to
    // cancel.
    speech.ShowMasterSpeechReservation();
}

MessageDialogView& GameMasterActionPermissionGrantedPresenter::AskToConfirm(Key title, Key message, int target,
                                                                            Callback<void()> confirmed) {
    // The role is looked up when the dialog opens, so its text follows the model at that moment
    // and not at the panel's setup.
    const std::string role = RoleMappings::GetRoleName(model_->PlayersRoles.at(target));
    auto& dialog =
        MessageDialogBuilder{.Title = GetText(title),
                             .Message = GetText(message, {SeatNumber(target), role}),
                             .Buttons = {{GetText(Key::Confirm), ButtonAssetIdentifier::Green, std::move(confirmed)},
                                         {GetText(Key::Cancel), ButtonAssetIdentifier::Red}},
                             .ButtonsLayout = ButtonsLayoutStyle::Vertical,
                             .CanForceClose = true}
            .Show();
    // Returned as well as registered, because Ability may have to hide the dialog at the end of
    // the phase.
    cleaner_->RegisterViewToGetClean<OverSeatsState>(dialog);
    return dialog;
}

void GameMasterActionsPermissionRevokePresenter::Present(const GameMasterActionsPermissionRevokeResponse&) {
    // Comes first, since a seat chosen later would set up the panel and enable each control again.
    granted_->StopFollowingSelection();
    panels_->GetOrCreateView<KickAbilityView>().ResetView();
    panels_->GetOrCreateView<SkipAbilityView>().ResetView();
    panels_->GetOrCreateView<RevokeVoteAbilityView>().ResetView();
    panels_->GetOrCreateView<WarningAbilityView>().ResetView();
    auto& speech = panels_->GetOrCreateView<SpeechAbilityView>();
    // Puts back the offer to reserve before switching off, so no offer to cancel remains in view.
    speech.ShowMasterSpeechReservation();
    speech.SetEnabled(false);
}

}  // namespace match
