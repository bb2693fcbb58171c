#pragma once
#include "assets/kinds/base_asset.h"
#include "engine/motion/skeleton_graphic.h"
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "match/core/views/seat_views.h"

namespace match {

/// How many hands were raised against the player.
class PlayerVotesCountView final : public VornView {
public:
    static const engine::TypeOf<PlayerVotesCountView> type;
    void SetVotesCount(int count);
    engine::Task<> Show();
    void Hide();
    void ResetView() override { Hide(); }

private:
    engine::Ref<engine::Label> VotesCount;
    engine::Ref<engine::CanvasGroup> canvasGroup;
};

/// What stands where a player was. A picture rises from below, with the player's portrait on it; a figure plays its
/// animation once.
class PlayerEliminatedView final : public VornView {
public:
    static const engine::TypeOf<PlayerEliminatedView> type;
    static constexpr int layer = 4;
    void SetEliminated(const assets::CosmeticVisual& grave, const std::string& avatarId);
    /// At once for who has been out for a while.
    void ShowView(bool atOnce = false);
    void HideView();
    void ResetView() override { HideView(); }

private:
    engine::Ref<engine::Image> playerEliminated, avatarIcon;
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;
    engine::Ref<engine::Node> graveContainer, avatarIconContainer;
    engine::Tween currentShowSequence;
};

}  // namespace match
