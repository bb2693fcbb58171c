#pragma once
#include <set>

#include "match/core/views/match_screen.h"
#include "match/seats/panel/panel_parts.h"

namespace match {

/// A strip of segments below the footer, and the handle that pulls it up.
class BottomActionPanelView final : public VornView {
public:
    static const engine::TypeOf<BottomActionPanelView> type;
    static constexpr auto place = &MatchScreen::footer;

    // Its presenter sees to it that ids are new and segments known.
    void RegisterSegment(const BottomActionSegmentDefinition& definition);
    void RegisterButton(const std::string& segmentId, const BottomActionButtonDefinition& definition,
                        engine::Callback<void()> onClick);
    /// With a segment of its own, which has the button's id, label and icon.
    void RegisterButton(const BottomActionButtonDefinition& definition, engine::Callback<void()> onClick);

    /// The handle closes all segments first.
    void SetHandleClickAction(engine::Callback<void()> onClick);
    void SetResetAction(engine::Callback<void()> onReset) { resetAction = std::move(onReset); }
    void SetTurnActive(bool isActive);
    void SetSegmentActive(const std::string& segmentId, bool isActive);
    void SetSelectedButton(const std::string& buttonId);  // empty: none
    void SetPanelActive(bool isActive);
    void ResetView() override;
    engine::Node& HandleTransform() const { return handleButton->GetNode(); }

private:
    void RefreshAvailability();
    void ShowActionTip(const ActionSegment& segment);
    void StopAll();

    engine::Ref<engine::Button> handleButton;
    engine::Ref<engine::Node> buttonsHolder;
    engine::Ref<BottomActionTipView> actionTip;
    double actionTipDuration = 5;

    std::map<std::string, engine::Ref<ActionSegment>> segments;
    std::map<std::string, engine::Ref<BottomActionButtonView>> buttons;
    std::set<std::string> shownActionTips;
    engine::Callback<void()> resetAction;
    bool isTurnActive = false;
};

}  // namespace match
