#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/footers.h"
#include "match/core/views/seat_views.h"
#include "match/roles/popups/toast.h"
#include "match/seats/panel/bottom_action_panel_view.h"
#include "match/transport/contract/flow.h"
#include "match/transport/packet/packet.h"

namespace match {

/// Raises the panel for this player's turn to speak, and lets an armed button take the taps on seats. Who takes no
/// part, or none any more, loses the panel for good.
class BottomActionPanelPresenter final : public engine::Object {
public:
    BottomActionPanelPresenter(BottomActionPanelView& view, PlayerFooterView& footerView);

    /// Both ignore blank ids and those that they know.
    void RegisterSegment(const BottomActionSegmentDefinition& definition);
    void RegisterButton(const std::string& segmentId, const BottomActionButtonDefinition& definition);
    bool IsLocalPlayerTurn() const { return isLocalPlayerTurn; }
    engine::Event<bool> LocalPlayerTurnChanged;

    /// A tap on a seat; false when no armed button has a use for it. The button stays armed.
    bool TryHandleTarget(int logicalId);

    void Present(const GameMasterModeStartGameSuccessResponseModel&) { RefreshAvailability(); }
    void BeginPhase(const Message& phase);

private:
    void OnButtonTapped(const BottomActionButtonDefinition& definition);
    void Arm(const BottomActionButtonDefinition& definition);
    void Disarm();
    void OnViewReset();
    void SetExpanded(bool expanded, Motion motion = Motion::Animated);
    void RefreshAvailability();
    bool TakesPart() const;

    Needs<GameModel> model_;
    Needs<ToastViewManager> toasts_;
    engine::Ref<BottomActionPanelView> view;
    engine::Ref<PlayerFooterView> footerView;
    std::set<std::string> segments;
    std::map<std::string, BottomActionButtonDefinition> definitions;
    const BottomActionButtonDefinition* selectedDefinition = nullptr;
    bool isLocalPlayerTurn = false, isExpanded = false;
};

}  // namespace match
