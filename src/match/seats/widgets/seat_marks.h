#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"
#include "match/core/assets/match_assets.h"

namespace match {

// What stands or falls with a player's state: small signs at the seat that only come and go. Whoever shows one makes it
// with `seats->GetOrCreateView<PlayerSilenceView>(player).Show()`, and registers it with its phase.

/// A sign that is either there or not. Its place and picture are in its template.
class SeatMarkView : public VornView {
public:
    static const engine::TypeOf<SeatMarkView> type;
    void Show() { GetNode().SetActive(true); }
    void Hide() { GetNode().SetActive(false); }
};

/// Nothing is heard of the player, though the voice should be there.
class PlayerVoiceIssueView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerVoiceIssueView> type;
    static constexpr int layer = 5;
};

/// The player's link is lost.
class PlayerConnectionView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerConnectionView> type;
    static constexpr int layer = 5;
    void SetDisconnected() { Show(); }
    void SetConnected() { Hide(); }
};

/// The player may not speak today.
class PlayerSilenceView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerSilenceView> type;
    static constexpr int layer = 13;
};

/// Speaks after who speaks now.
class NextPlayerView final : public SeatMarkView {
public:
    static const engine::TypeOf<NextPlayerView> type;
    static constexpr int layer = 10;
    static constexpr bool standsOut = true;
    void SetNextPlayerIconVisibility(bool shown) { GetNode().SetActive(shown); }
    void OnEnable() override;

private:
    std::optional<double> place_;  // across the seat, as in the template
};

/// Leads the game.
class PlayerGameMasterOptionView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerGameMasterOptionView> type;
    static constexpr int layer = 12;
};

/// Light around a seat, in one of three colours: it can be chosen, or the others vote on it.
class PlayerHighlightView final : public VornView {
public:
    static const engine::TypeOf<PlayerHighlightView> type;
    static constexpr int layer = 1;
    void SetPlayerHighlightAsset(PlayerHighLightAssetIdentifier color);
    void ShowHightlight() { skeletonGraphic->GetNode().SetActive(true); }
    void HideHightlight() { skeletonGraphic->GetNode().SetActive(false); }
    void ResetView() override { HideHightlight(); }

private:
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;
};

/// The sign of what the player at this seat was chosen for.
class PlayerSelectionView final : public VornView {
public:
    static const engine::TypeOf<PlayerSelectionView> type;
    static constexpr int layer = 14;
    void SetSelectorIndicatorAsset(PlayerSelectorAssetIdentifier indicator);
    void SetSelectionState(bool isSelected) { skeletonGraphic->GetNode().SetActive(isSelected); }
    bool IsSelected() const { return skeletonGraphic->GetNode().ActiveSelf(); }
    void ResetView() override { SetSelectionState(false); }

private:
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;
};

}  // namespace match
