#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer_view.h"

namespace match {

/// Titles that have no picture.
enum class PhaseAnnouncerCustomTextKey {
    YouHaveBeenEliminatedFromGame, PlayerNotUsedLastMoveCard, SomeoneGotVertigo, MayorUsedHisAbility, AndKickOutPlayer, MayorDidntUsedHisAbility
};

/// The banners that tell the whole table what has happened or what comes next. Each call is done when its banner is gone; await it
/// before the next, which would take the banner over:
///
///     Needs<PhaseAnnouncerViewManager> announcer;
///     co_await announcer->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::AnnounceStartVoting);
class PhaseAnnouncerViewManager final : public engine::Object {
public:
    using Id = PhaseAnnouncerAssetUniqueIdentifiers;
    engine::Task<> PresentPhaseAnnouncerAsync(Id id);
    engine::Task<> PresentPhaseAnnouncerAsyncWithCustomTitle(int seconds, PhaseAnnouncerCustomTextKey key, std::vector<std::string> arguments = {});
    /// With these players, by their logical ids, who turn into graves there. PlayerEliminationViewManager does it at the table.
    engine::Task<> AnnounceEliminatedPlayers(std::vector<int> players, Id id);
    /// With these players and the roles that GameModel::RevealedRoles has of them.
    engine::Task<> AnnouncePlayersRoleReveal(std::vector<int> players, Id id);

private:
    AnnouncedPlayerView& AddPlayer(PlayerVisualPhaseAnnouncerView& view, int player);
    engine::Task<> ShowFrame(AnnouncedPlayerView& card, std::string url);
    engine::Task<> ShowGrave(AnnouncedPlayerView& card, int player, double delay);

    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
