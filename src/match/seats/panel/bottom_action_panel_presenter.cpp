/*
 * Keeps the panel's segments and buttons, the one armed button and whether it is the local
 * player's turn. A tap on a selectable button arms it, and a later tap on a player goes through
 * TryHandleTarget to the armed button's action. Phase messages update the turn, which folds the
 * panel in or out and informs listeners. For someone who does not take part, the panel is folded,
 * hidden and disarmed.
 */
#include "match/seats/panel/bottom_action_panel_presenter.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"

namespace match {

static bool IsBlankId(const std::string& id) { return engine::IsBlank(id); }

BottomActionPanelPresenter::BottomActionPanelPresenter(BottomActionPanelView& panel, PlayerFooterView& footer)
    : view(&panel), footerView(&footer) {
    view->SetHandleClickAction({this, [this] { SetExpanded(!isExpanded); }});
    view->SetResetAction({this, &BottomActionPanelPresenter::OnViewReset});
    view->ResetView();
}

void BottomActionPanelPresenter::RegisterSegment(const BottomActionSegmentDefinition& definition) {
    // A blank id is refused before the insert, and a repeated one changes nothing.
    if (IsBlankId(definition.Id) || !segments.insert(definition.Id).second) return;
    view->RegisterSegment(definition);
    RefreshAvailability();
}

void BottomActionPanelPresenter::RegisterButton(const std::string& segmentId,
                                                const BottomActionButtonDefinition& definition) {
    // The emplace comes last, so a button refused for its id or segment leaves no entry behind.
    if (IsBlankId(definition.Id) || !segments.contains(segmentId) ||
        !definitions.emplace(definition.Id, definition).second)
        return;
    // The tap looks up the stored definition by id, so it passes the same address each time.
    // OnButtonTapped compares that address to recognize the armed button.
    view->RegisterButton(segmentId, definition,
                         {this, [this, id = definition.Id] { OnButtonTapped(definitions.at(id)); }});
}

void BottomActionPanelPresenter::OnButtonTapped(const BottomActionButtonDefinition& definition) {
    if (definition.Availability == ActionButtonAvailability::TurnOnly && !isLocalPlayerTurn) return;
    // A second tap on the armed button only disarms it; its callback does not run again.
    if (selectedDefinition == &definition) return Disarm();
    if (definition.IsSelectable) Arm(definition);
    definition.Callback();
}

void BottomActionPanelPresenter::Arm(const BottomActionButtonDefinition& definition) {
    selectedDefinition = &definition;
    view->SetSelectedButton(definition.Id);
}

void BottomActionPanelPresenter::Disarm() {
    selectedDefinition = nullptr;
    view->SetSelectedButton("");
}

bool BottomActionPanelPresenter::TryHandleTarget(int logicalId) {
    if (!selectedDefinition || !selectedDefinition->TargetAction.Alive() || !TakesPart()) return false;
    if (selectedDefinition->Availability == ActionButtonAvailability::TurnOnly && !isLocalPlayerTurn) return false;
    // A tap on oneself counts as handled, but gives only a hint. False means that the panel did
    // not use the tap.
    if (model_->IsMe(logicalId)) {
        constexpr double kToastSeconds = 3;
        toasts_->Show(engine::Texts::Get("match_reactions.not_oneself"), kToastSeconds);
        return true;
    }
    if (logicalId == model_->GameMasterId || !model_->IsAlive(logicalId)) return false;
    // The button stays armed, so another player can be chosen without a new tap on it.
    selectedDefinition->TargetAction(logicalId);
    return true;
}

void BottomActionPanelPresenter::BeginPhase(const Message&) {
    RefreshAvailability();
    // The old value is kept to detect a change. Further phases of the same turn leave the panel as
    // the player folded it.
    const bool was = std::exchange(isLocalPlayerTurn, model_->IsMyTurn() && TakesPart());
    // A selection that does not depend on the turn survives its end.
    if (!isLocalPlayerTurn && selectedDefinition &&
        selectedDefinition->Availability == ActionButtonAvailability::TurnOnly)
        Disarm();
    view->SetTurnActive(isLocalPlayerTurn);
    if (isLocalPlayerTurn == was) return;
    SetExpanded(isLocalPlayerTurn);
    LocalPlayerTurnChanged.Raise(isLocalPlayerTurn);
}

void BottomActionPanelPresenter::OnViewReset() {
    selectedDefinition = nullptr;
    // With the turn cleared, the next phase in the player's own turn counts as a change and
    // unfolds the panel again. Listeners are not told of the reset itself.
    isLocalPlayerTurn = false;
    SetExpanded(false, Motion::AtOnce);
    RefreshAvailability();
}

void BottomActionPanelPresenter::SetExpanded(bool expanded, Motion motion) {
    isExpanded = expanded;
    footerView->SetBottomActionExtensionExpanded(expanded, motion);
}

bool BottomActionPanelPresenter::TakesPart() const {
    return model_->TakesPart() && !foundation::Data<foundation::IsServerAuthoritativeSpectator>() &&
           model_->Phase != Phase::End;
}

void BottomActionPanelPresenter::RefreshAvailability() {
    // Nothing changes for someone who takes part; the lines below only switch things off.
    if (TakesPart()) return;
    SetExpanded(false, Motion::AtOnce);
    for (auto& id : segments)
        view->SetSegmentActive(id, false);
    view->SetPanelActive(false);
    Disarm();
}

}  // namespace match
