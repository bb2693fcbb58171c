#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer_view.h"
#include "match/seats/table/player_elimination.h"
#include "match/transport/contract/flow.h"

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
/// gone.
///
/// A banner with a result (all about players, all custom titles, a winner) is queued and runs to its end, whatever the
/// server sends meanwhile. One that only opens a phase goes when the phase does, and is skipped while results are
/// shown.
///
///     Needs<PhaseAnnouncerViewManager> announcer;
///     co_await announcer->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::AnnounceStartVoting);
class PhaseAnnouncerViewManager final : public engine::Object {
public:
    using Id = PhaseAnnouncerAssetUniqueIdentifiers;
    using DecorateCard = std::function<void(AnnouncedPlayerView&, int player)>;
    engine::Task<> PresentPhaseAnnouncerAsync(Id id);
    engine::Task<> PresentPhaseAnnouncerAsyncWithCustomTitle(int seconds, PhaseAnnouncerCustomTextKey key,
                                                             std::vector<std::string> arguments = {});
    /// With these players, by their logical ids, who turn into graves there and at their seats.
    engine::Task<> AnnounceEliminatedPlayers(std::vector<int> players, Id id);
    /// With these players and the roles that GameModel::RevealedRoles has of them.
    engine::Task<> AnnouncePlayersRoleReveal(std::vector<int> players, Id id);
    /// With these players and whatever `decorate` adds to their cards.
    engine::Task<> AnnouncePlayers(std::vector<int> players, Id id, DecorateCard decorate);
    /// Runs `show` after the results before it; later ones wait for its task.
    engine::Task<> QueueResult(engine::Callback<engine::Task<>()> show);
    /// A later phase has begun: hides a banner that carries no result, and completes its task.
    void GiveWay();

private:
    bool ShowsResults() const { return lastResult_ && !lastResult_->Done(); }
    engine::Task<> ShowAfter(std::optional<engine::Task<>> before, engine::Callback<engine::Task<>()> show);
    engine::Task<> ShowBanner(std::optional<Id> picture, std::string title, double secondsPerLetter, double seconds);
    engine::Task<> ShowPlayers(const std::vector<int>& players, Id id, const DecorateCard& decorate);
    engine::Task<> ShowFrame(AnnouncedPlayerView& card, std::string url);
    engine::Task<> ShowGrave(AnnouncedPlayerView& card, int player, double delay);
    engine::Task<> RaiseGraveAtSeat(int player);
    void ShowRole(AnnouncedPlayerView& card, int player);

    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
    Needs<PlayerEliminationViewManager> eliminations_;
    engine::Ref<PhaseAnnouncerView> banner_;
    std::optional<engine::Task<>> lastResult_;  // the end of the queue
};

/// Opens a match with its first banner.
class PhaseAnnouncerPresenter final : public engine::Object {
public:
    void Present(const StartGameSuccessResponseModel&) { Announce(); }
    void Present(const GameMasterModeStartGameSuccessResponseModel&) { Announce(); }

private:
    void Announce() {
        announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::StartGame).Forget();
    }
    Needs<PhaseAnnouncerViewManager> announcer_;
};

}  // namespace match
