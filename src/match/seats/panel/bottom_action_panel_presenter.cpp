#include "match/seats/panel/bottom_action_panel_presenter.h"

#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"

namespace match {

static bool IsBlankId(const std::string& id) { return engine::IsBlank(id); }

BottomActionPanelPresenter::BottomActionPanelPresenter(BottomActionPanelView& panel, PlayerFooterView& footer)
    : view(&panel), footerView(&footer) {
    view->SetHandleClickAction({this, [this] { SetExpanded(!isExpanded, true); }});
    view->SetResetAction({this, &BottomActionPanelPresenter::OnViewReset});
    view->ResetView();
}

void BottomActionPanelPresenter::RegisterSegment(const BottomActionSegmentDefinition& definition) {
    if (IsBlankId(definition.Id) || !segments.insert(definition.Id).second) return;
    view->RegisterSegment(definition);
    RefreshAvailability();
}

void BottomActionPanelPresenter::RegisterButton(const std::string& segmentId,
                                                const BottomActionButtonDefinition& definition) {
    if (IsBlankId(definition.Id) || !segments.contains(segmentId) ||
        !definitions.emplace(definition.Id, definition).second)
        return;
    view->RegisterButton(segmentId, definition,
                         {this, [this, id = definition.Id] { OnButtonTapped(definitions.at(id)); }});
}

void BottomActionPanelPresenter::OnButtonTapped(const BottomActionButtonDefinition& definition) {
    if (definition.Availability == ActionButtonAvailability::TurnOnly && !isLocalPlayerTurn) return;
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
    if (logicalId == model_->MyLogicalId || logicalId == model_->GameMasterId || !model_->IsAlive(logicalId))
        return false;
    selectedDefinition->TargetAction(logicalId);
    return true;
}

void BottomActionPanelPresenter::UpdateTurn(int speaker) {
    RefreshAvailability();
    const bool was = std::exchange(isLocalPlayerTurn,
                                   speaker != GameModel::kNobody && speaker == model_->MyLogicalId && TakesPart());
    if (!isLocalPlayerTurn && selectedDefinition &&
        selectedDefinition->Availability == ActionButtonAvailability::TurnOnly)
        Disarm();
    view->SetTurnActive(isLocalPlayerTurn);
    if (isLocalPlayerTurn == was) return;
    SetExpanded(isLocalPlayerTurn, true);
    LocalPlayerTurnChanged.Raise(isLocalPlayerTurn);
}

/// The model hears of it only after the announcement.
void BottomActionPanelPresenter::Eliminate(const std::vector<int>& now, const std::vector<int>& earlier) {
    const int me = model_->MyLogicalId;
    if (me != GameModel::kNobody && (std::ranges::count(now, me) || std::ranges::count(earlier, me)))
        isLocalPlayerEliminated = true;
    RefreshAvailability();
}

void BottomActionPanelPresenter::Finish() {
    isLocalPlayerTurn = false;
    isGameFinished = true;
    RefreshAvailability();
}

void BottomActionPanelPresenter::OnViewReset() {
    selectedDefinition = nullptr;
    isLocalPlayerTurn = false;
    SetExpanded(false, false);
    RefreshAvailability();
}

void BottomActionPanelPresenter::SetExpanded(bool expanded, bool animate) {
    isExpanded = expanded;
    footerView->SetBottomActionExtensionExpanded(expanded, animate);
}

bool BottomActionPanelPresenter::TakesPart() const {
    const bool watches = model_->IsSpectator || foundation::Data<foundation::IsServerAuthoritativeSpectator>();
    return !watches && !model_->IsGameMaster() && !isLocalPlayerEliminated && model_->IsAlive(model_->MyLogicalId) &&
           !isGameFinished;
}

void BottomActionPanelPresenter::RefreshAvailability() {
    if (TakesPart()) return;
    SetExpanded(false, false);
    for (auto& id : segments)
        view->SetSegmentActive(id, false);
    view->SetPanelActive(false);
    Disarm();
}

}  // namespace match
