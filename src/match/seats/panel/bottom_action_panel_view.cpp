/*
 * Keeps the panel's segments and buttons by id and passes the turn on to them. A change of turn,
 * feature or contents ends in RefreshAvailability, where the segments work out their own state and
 * one that has just become usable may raise the tip. A segment has to be registered before its
 * buttons, which look it up by id.
 */
#include "match/seats/panel/bottom_action_panel_view.h"

#include "engine/view/layout.h"

using namespace engine;

namespace match {

const TypeOf<BottomActionPanelView> BottomActionPanelView::type{
    "Vorn.BottomActionPanelView",
    {Base<VornView>(), Field("handleButton", &BottomActionPanelView::handleButton),
     Field("buttonsHolder", &BottomActionPanelView::buttonsHolder),
     Field("actionTip", &BottomActionPanelView::actionTip),
     Field("actionTipDuration", &BottomActionPanelView::actionTipDuration)}};

void BottomActionPanelView::RegisterSegment(const BottomActionSegmentDefinition& definition) {
    auto& segment = Templates::Build<ActionSegment>(*buttonsHolder);
    segment.Setup(definition);
    // The event comes before the segment counts as expanded, so this loop closes the others and
    // leaves the one that is opening alone.
    segment.expanding.Add(this, [this] {
        for (auto& [id, other] : segments)
            other->Collapse();
    });
    segments[definition.Id] = &segment;
    RefreshAvailability();
}

void BottomActionPanelView::RegisterButton(const std::string& segmentId, const BottomActionButtonDefinition& definition,
                                           Callback<void()> onClick) {
    buttons[definition.Id] = &segments.at(segmentId)->AddChild(definition, std::move(onClick));
    // A button that is AlwaysActive can enable its segment outside the turn, so the state has to
    // be worked out again.
    RefreshAvailability();
}

void BottomActionPanelView::RegisterButton(const BottomActionButtonDefinition& definition, Callback<void()> onClick) {
    RegisterSegment({.Id = definition.Id, .Label = definition.Label, .Icon = definition.Icon});
    RegisterButton(definition.Id, definition, std::move(onClick));
}

void BottomActionPanelView::SetHandleClickAction(Callback<void()> onClick) {
    handleButton->SetClick(this, [this, onClick] {
        for (auto& [id, segment] : segments)
            segment->Collapse();
        onClick();
    });
}

void BottomActionPanelView::SetTurnActive(bool isActive) {
    // Only the step from inactive to active opens segments. A repeated call with true leaves
    // closed what the player has closed.
    const bool begins = isActive && !isTurnActive;
    isTurnActive = isActive;
    // Has to come before the loop below, since Expand does nothing on a segment that isn't enabled
    // yet.
    RefreshAvailability();
    if (!begins) return;
    for (auto& [id, segment] : segments)
        if (segment->definition.ExpandAutomaticallyWhenEnabled) segment->Expand();
}

void BottomActionPanelView::SetSegmentActive(const std::string& segmentId, bool isActive) {
    segments.at(segmentId)->isFeatureActive = isActive;
    RefreshAvailability();
}

void BottomActionPanelView::SetSelectedButton(const std::string& buttonId) {
    for (auto& [id, button] : buttons)
        button->SetSelected(id == buttonId);
}

void BottomActionPanelView::SetPanelActive(bool isActive) {
    if (!isActive) StopAll();
    GetNode().SetActive(isActive);
}

void BottomActionPanelView::ResetView() {
    isTurnActive = false;
    SetSelectedButton("");
    // Closes the segments at once, so that the refresh below finds none open and starts no closing
    // animation.
    StopAll();
    RefreshAvailability();
    resetAction();
}

void BottomActionPanelView::StopAll() {
    for (auto& [id, segment] : segments)
        segment->StopAnimation();
    actionTip->Hide();
}

void BottomActionPanelView::RefreshAvailability() {
    for (auto& [id, segment] : segments)
        if (segment->Refresh(isTurnActive)) ShowActionTip(*segment);
}

/// Over its segment, as far as the panel's edges let it.
void BottomActionPanelView::ShowActionTip(const ActionSegment& segment) {
    // The id is noted only if there is a text. ResetView keeps the notes, so a tip doesn't come
    // back in a later turn.
    if (segment.definition.ActionTipText.empty() || !shownActionTips.insert(segment.definition.Id).second) return;
    // The segment may have just been added or changed its size, and its bounds below are right
    // only after a layout.
    Layout::Rebuild(*buttonsHolder);
    Rect& tip = actionTip->GetNode().rect;
    // In a panel 800 wide, a tip of 200 may move 300 to either side, so a segment at 350 gets its
    // tip at 300. The lower limit of 0 is for a tip wider than the panel: a negative range would
    // give clamp its bounds in the wrong order.
    const double range = std::max((GetNode().rect.Size().x - tip.Size().x) / 2, 0.0);
    tip.position.x =
        std::clamp(GetNode().rect.FromWorld(segment.GetNode().rect.WorldBounds().Center()).x, -range, range);
    actionTip->Show(segment.definition.ActionTipText, actionTipDuration);
}

}  // namespace match
