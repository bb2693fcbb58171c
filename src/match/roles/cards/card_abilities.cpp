/*
 * Puts a last-move card's offer to its holder as a popup and sends the answer to the server. Four
 * of the cards need a target and nothing more, so they hand their popup, time window and
 * candidates to the shared AskForCardTarget. BeautifulMind asks twice, for a player and then for a
 * role, and sends one request after the second answer. Its popups are registered for
 * DayLastMoveCardState and go when that state is cleaned.
 */
#include "match/roles/cards/card_abilities.h"

#include "match/roles/popups/guess_role_popup_view.h"

namespace match {

// AskForCardTarget calls this itself; a presenter that asks in its own way, as BeautifulMind does,
// has to call it before opening a popup.
void CardAbilityPresenter::BeginChoice() { distributor_->HurryReveal(); }

void RedCarpetAbilityPresenter::Present(const GeneralResponseModel<RedCarpetSelectAPlayerResponse>& offer) {
    AskForCardTarget<RedCarpetUseRequest>(Popups::RedCarpetAbilityPopup,
                                          {offer.response.StartTime, offer.response.EndTime},
                                          offer.response.AvailablePlayers, {Sounds::ActionDecision});
}

void VertigoAbilityPresenter::Present(const GeneralResponseModel<VertigoSelectAPlayerResponse>& offer) {
    AskForCardTarget<VertigoUseRequest>(Popups::VertigoAbilityPopup, {offer.response.StartTime, offer.response.EndTime},
                                        offer.response.AvailablePlayers);
}

void GreenPathAbilityPresenter::Present(const GeneralResponseModel<GreenPathSelectAPlayerResponse>& offer) {
    AskForCardTarget<GreenPathUseRequest>(Popups::GreenPathAbilityPopup, {offer.response.Start, offer.response.End},
                                          offer.response.AvailablePlayers);
}

void FinalShotAbilityPresenter::Present(const GeneralResponseModel<UsePendingFinalShotResponse>& offer) {
    AskForCardTarget<FinalShotAttemptRequest>(Popups::FinalShotAbilityPopup,
                                              {offer.response.StartTime, offer.response.EndTime},
                                              offer.response.AvailableTargets, {Sounds::FinalShotTip});
}

// A target alone is not a full answer here, so the choice leads to a second popup instead of a
// request. The callback copies the window because it runs after this method has returned. Both
// popups share that window: if it lasts 20 seconds and choosing takes 8, 12 remain for the guess.
void BeautifulMindAbilityPresenter::Present(const GeneralResponseModel<BeautifulMindUseAbilityResponse>& offer) {
    BeginChoice();
    const DecisionWindow window{offer.response.StartTime, offer.response.EndTime};
    auto chosen = [this, window](int player, bool) { OpenGuessPopup(player, window); };
    cleaner_->RegisterViewToGetClean<DayLastMoveCardState>(
        Ask({.Popup = Popups::BeautifulMindAbilityPopup, .Window = window}, offer.response.AvailablePlayers,
            {this, chosen}));
}

// Nothing has been sent when this opens. The popup reports just a role, so the callback carries
// the player along.
void BeautifulMindAbilityPresenter::OpenGuessPopup(int player, DecisionWindow window) {
    const GuessRolePopupBuilder popup{
        .Player = player,
        .Roles = GenerateRolesToGuess(),
        .Guessed = {this, [this, player](RoleType role) { GuessPlayerRoleRequest(player, role); }},
        .Window = window,
        .Title = GetText(LastMoveCardType::BeautifulMindType),
        .Picture = "last_card_icon_beautiful_mind",
    };
    cleaner_->RegisterViewToGetClean<DayLastMoveCardState>(popup.Open());
}

std::vector<RoleType> BeautifulMindAbilityPresenter::GenerateRolesToGuess() const {
    using enum RoleType;
    std::vector roles{CitizenRoleType,      DetectiveRoleType,    DieHardRoleType,   DoctorRoleType,
                      NormalVavuzRoleType,  DoctorLecterRoleType, GodFatherRoleType, ProfessionalRoleType,
                      PsychiatristRoleType, MayorRoleType};
    // The holder knows that their own role is taken, so it is not offered: 9 of the 10 remain, or
    // all 10 if their role is not on the list.
    std::erase(roles, model_->MyRole);
    return roles;
}

// The title and the sound follow at once, without waiting for the server's verdict on the guess.
void BeautifulMindAbilityPresenter::GuessPlayerRoleRequest(int player, RoleType role) {
    BeautifulMindUseAbilityRequest request;
    request.TargetId = player;
    request.Role = role;
    server_->SendRequest(model_->FromMe(request));
    title_->SetTitle(HeaderTitleTextKey::BeautifulMindAbilityUse, {SeatNumber(player)});
    PlayConfirm();
}

}  // namespace match
