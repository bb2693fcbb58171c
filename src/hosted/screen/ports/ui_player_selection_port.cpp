/*
 * Asks for a seat, an ability or a role and reports the outcome through a callback; nothing here
 * blocks. The ability choice and the pair of heal and shot both lead to WaitForSelectPlayer, which
 * hands over to SelectPlayer of the base class. A second seat choice gets what RestOf leaves of
 * its time, and is skipped with kNobody once the timer is no longer active. Where no role was
 * guessed, the role in the answer is RoleList::Default.
 */
#include "hosted/screen/ports/ui_player_selection_port.h"

#include "hosted/rules/game_model.h"
#include "match/core/texts/seat_number.h"

namespace hosted {

void UIPlayerSelectionPort::WaitForSelectPlayer(const Selection& selection, Answer<int> answer) {
    // By day the earlier phase is stopped and its marks are cleared before the new title appears.
    // At night this is left out, so one choice can follow another within the same turn.
    if (!Model().isNight) EndPhase();
    if (selection.state == NightActionState::FinalVote) SetTitle(Title::GoingToEliminationVote);
    if (selection.state == NightActionState::Handshake) SetTitle(Title::ChaosSelectCitizen);
    ShowMiddleFor(selection.state);
    // The state is copied on its own, as the selection is a reference that may be gone when the
    // answer comes. The title is set first, so whatever the answer starts can still replace it.
    SelectPlayer(selection, {this, [this, answer, state = selection.state](int seat) {
                                 ShowChoice(state, seat);
                                 answer(seat);
                             }});
}

void UIPlayerSelectionPort::ShowChoice(NightActionState state, int seat) {
    using enum NightActionState;
    static const std::map<NightActionState, Title> titles{
        {Doctor, Title::YouHealedPlayer},        {DrLecter, Title::YouHealedPlayerAsLecter},
        {Detective, Title::YouRequestedInquiry}, {Psychiatrist, Title::YouMutedPlayerAsPsychiatrist},
        {Professional, Title::YouShotPlayer},    {VavuzShot, Title::YouShotPlayer},
        {DrLecterShot, Title::YouShotPlayer},    {FinalShot, Title::YouShotPlayer}};
    // A negative seat means that nobody was chosen, and the title stays as it was. A state outside
    // the map, such as FinalVote, gets the general YouSelectedPlayer.
    if (seat >= 0)
        SetTitle(titles.contains(state) ? titles.at(state) : Title::YouSelectedPlayer, {match::SeatNumber(seat)});
}

void UIPlayerSelectionPort::WaitForSelectAbility(const Selection& selection, const std::vector<RoleList>& roles,
                                                 Answer<int, RoleList> answer) {
    // Copies what it uses, because it runs when the timer completes and the references passed in
    // may have ended by then.
    auto chooseTarget = [=, this](PhaseAnswer ability) {
        if (!Manager().timer->IsTimerActive()) return answer(kNobody, RoleList::Default);
        Selection target = selection;
        target.time = RestOf(selection.time);
        // Only the second answer leads to a guess; any other answer that arrives in time is taken
        // as the shot.
        if (ability == PhaseAnswer(kSecondAnswer)) {
            target.state = NightActionState::VavuzSixthSense;
            return WaitForGuessRole(target, roles, answer);
        }
        target.state = NightActionState::VavuzShot;
        WaitForSelectPlayer(target, {this, [answer](int seat) { answer(seat, RoleList::Default); }});
    };
    Manager().StartTimer(
        {.time = selection.time,
         .onStart = {this, [this] { Manager().OpenNightDialoguePopup(NightActionState::VavuzAbilities); }},
         .onComplete = {this, chooseTarget}});
}

void UIPlayerSelectionPort::WaitForHealAndShot(const Selection& heal, const Selection& shot, Answer<int> onHeal,
                                               Answer<int> onShot) {
    WaitForSelectPlayer(heal, {this, [=, this](int healed) {
                                   onHeal(healed);
                                   // The heal has been reported by now, so it counts even when no
                                   // time is left for the shot.
                                   if (!Manager().timer->IsTimerActive()) return onShot(kNobody);
                                   Selection target = shot;
                                   target.time = RestOf(shot.time);
                                   WaitForSelectPlayer(target, onShot);
                               }});
}

void UIPlayerSelectionPort::WaitForGuessRole(const Selection& selection, const std::vector<RoleList>& roles,
                                             Answer<int, RoleList> answer) {
    WaitForSelectPlayer(selection, {this, [=, this](int seat) { AskForRole(seat, roles, answer); }});
}

/// A seat without a role is no guess.
void UIPlayerSelectionPort::AskForRole(int seat, const std::vector<RoleList>& roles, Answer<int, RoleList> answer) {
    if (seat < 0 || !Manager().timer->IsTimerActive()) return answer(kNobody, RoleList::Default);
    // Replaces the completion action without starting a new countdown, so the guess shares the
    // time of the seat choice. It is set before the popup opens, so the popup's answer finds it in
    // place.
    Manager().SetOnCompleteAction({this, [this, seat, answer](PhaseAnswer data) {
                                       const RoleList role = AnswerOr(data, RoleList::Default);
                                       if (role == RoleList::Default) return answer(kNobody, role);
                                       SetTitle(Title::YouGuessedRole, {match::SeatNumber(seat)});
                                       answer(seat, role);
                                   }});
    // Keeps the first of each role in the given order: Doctor, Detective, Doctor is offered as
    // Doctor, Detective.
    std::vector<RoleList> distinct;
    for (RoleList role : roles)
        if (!Contains(distinct, role)) distinct.push_back(role);
    Manager().GuessRolePopup(distinct, seat);
}

}  // namespace hosted
