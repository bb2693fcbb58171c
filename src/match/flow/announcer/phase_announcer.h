#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer_view.h"
#include "match/seats/table/player_elimination.h"

namespace match {

/// Titles that have no picture.
enum class PhaseAnnouncerCustomTextKey {
    YouHaveBeenEliminatedFromGame,
    PlayerNotUsedLastMoveCard,
    SomeoneGotVertigo,
    MayorUsedHisAbility,
    AndKickOutPlayer,
    MayorDidntUsedHisAbility
};

/// The banners that tell the whole table what has happened or what comes next. Each call is done when its banner is
/// gone; await it before the next, which would take the banner over. Only one about players is waited for, as it names
/// them just once.
///
///     Needs<PhaseAnnouncerViewManager> announcer;
///     co_await announcer->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::AnnounceStartVoting);
class PhaseAnnouncerViewManager final : public engine::Object {
public:
    using Id = PhaseAnnouncerAssetUniqueIdentifiers;
    engine::Task<> PresentPhaseAnnouncerAsync(Id id);
    engine::Task<> PresentPhaseAnnouncerAsyncWithCustomTitle(int seconds, PhaseAnnouncerCustomTextKey key,
                                                             std::vector<std::string> arguments = {});
    /// With these players, by their logical ids, who turn into graves there and at their seats.
    engine::Task<> AnnounceEliminatedPlayers(std::vector<int> players, Id id);
    /// With these players and the roles that GameModel::RevealedRoles has of them.
    engine::Task<> AnnouncePlayersRoleReveal(std::vector<int> players, Id id);
    /// A later phase has begun: hides the current banner, drops the waiting ones and completes their tasks.
    void GiveWay();

private:
    engine::Task<> ShowBanner(std::optional<Id> picture, std::string title, double secondsPerLetter, double seconds);
    engine::Task<> ShowPlayers(std::vector<int> players, Id id,
                               const std::function<void(AnnouncedPlayerView&, int player)>& decorate);
    engine::Task<> ShowFrame(AnnouncedPlayerView& card, std::string url);
    engine::Task<> ShowGrave(AnnouncedPlayerView& card, int player, double delay);
    engine::Task<> RaiseGraveAtSeat(int player);
    void ShowRole(AnnouncedPlayerView& card, int player);

    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
    Needs<PlayerEliminationViewManager> eliminations_;
    engine::Ref<PhaseAnnouncerView> banner_;
    engine::Ref<PlayerVisualPhaseAnnouncerView> players_;
    std::optional<engine::Task<>> playersBanner_;  // the banner about players, in this phase
    int giveWayCount_ = 0;                         // detects a GiveWay during a wait
};

}  // namespace match
