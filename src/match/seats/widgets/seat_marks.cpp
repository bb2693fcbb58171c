/*
 * Registers the types of the signs at the seats, and gives three of them more than showing and
 * hiding. The sign for the next player moves aside for an active gavel whenever it is enabled. The
 * highlight and the selection turn an identifier into an asset and hand it to a skeleton; making
 * that skeleton visible is a separate call in the header.
 */
#include "match/seats/widgets/seat_marks.h"

#include "match/roles/votes/vote_results.h"

using namespace engine;

namespace match {

const TypeOf<SeatMarkView> SeatMarkView::type{"Vorn.SeatMarkView", {Base<VornView>()}};
const TypeOf<PlayerVoiceIssueView> PlayerVoiceIssueView::type{"Vorn.PlayerVoiceIssueView", {Base<SeatMarkView>()}};
const TypeOf<PlayerConnectionView> PlayerConnectionView::type{"Vorn.PlayerConnectionView", {Base<SeatMarkView>()}};
const TypeOf<PlayerSilenceView> PlayerSilenceView::type{"Vorn.PlayerSilenceView", {Base<SeatMarkView>()}};
const TypeOf<NextPlayerView> NextPlayerView::type{"Vorn.NextPlayerView", {Base<SeatMarkView>()}};
const TypeOf<PlayerGameMasterOptionView> PlayerGameMasterOptionView::type{"Vorn.PlayerGameMasterOptionView",
                                                                          {Base<SeatMarkView>()}};
const TypeOf<PlayerHighlightView> PlayerHighlightView::type{
    "Vorn.PlayerHighlightView", {Base<VornView>(), Field("skeletonGraphic", &PlayerHighlightView::skeletonGraphic)}};
const TypeOf<PlayerSelectionView> PlayerSelectionView::type{
    "Vorn.PlayerSelectionView", {Base<VornView>(), Field("skeletonGraphic", &PlayerSelectionView::skeletonGraphic)}};

static void Play(SkeletonGraphic& graphic, const SeatMarkAsset& mark) {
    // Either a different skeleton or a different animation is enough to set both. If both match,
    // the graphic is left as it is.
    if (graphic.Data() != mark.skeletonDataAsset || graphic.Playing() != mark.spineAnimation)
        graphic.SetData(mark.skeletonDataAsset, mark.spineAnimation);
}

/// Defendants speak one after the other, and each has a gavel on this side.
void NextPlayerView::OnEnable() {
    constexpr double kBesideGavel = 66;
    Rect& rect = GetNode().rect;
    // Read once, while the position is still the template's. On a later enabling it may already be
    // shifted, and measuring again would add up the shifts.
    if (!place_) place_ = rect.position.x;
    const auto* gavel = GetNode().Parent()->FindBelow<ProsecutionHammerView>();
    const bool makesRoom = gavel && gavel->GetNode().ActiveSelf();
    // Moves towards the middle on both sides: 120 becomes 54, and -120 becomes -54. Without an
    // active gavel it returns to its place.
    rect.position.x = *place_ - (makesRoom ? std::copysign(kBesideGavel, *place_) : 0);
}

void PlayerHighlightView::SetPlayerHighlightAsset(PlayerHighLightAssetIdentifier color) {
    Play(*skeletonGraphic, GetAsset(color));
}
void PlayerSelectionView::SetSelectorIndicatorAsset(PlayerSelectorAssetIdentifier indicator) {
    Play(*skeletonGraphic, GetAsset(indicator));
}

}  // namespace match
