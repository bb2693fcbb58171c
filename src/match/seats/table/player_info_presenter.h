#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"

namespace match {

enum class MatchStart { Live, Replayed };

/// Sits the players down when the server tells who plays. From then on GameModel knows them, and every seat has its
/// portrait, name and number. All seats stand at once, so that whatever comes next finds them; then they appear one
/// after another.
class PlayerInfoPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<StartGameSuccessResponseModel>& start);
    void Present(const GeneralResponseModel<GameMasterModeStartGameSuccessResponseModel>& start);
    void Present(const RejoinResponseModel<StartGameSuccessResponseModel>& start);
    void Present(const RejoinResponseModel<GameMasterModeStartGameSuccessResponseModel>& start);

    engine::Event<int> SeatCreated;           // once for each logical id: features add their buttons to the seat
    engine::Event<MatchStart> PlayersSeated;  // at each start message, when GameModel knows all players

private:
    /// Who sits where: the own seat is the first one, the game master's the last.
    struct Seating {
        struct Player {
            int id;
            Profile profile;
        };
        template <class Start> explicit Seating(const Start& start, int gameMasterLogicalId = GameModel::kNobody);
        int me, gameMaster;
        std::vector<Player> players;  // in the order of the seats
    };

    void StartMatch(const Seating& seating);
    void ResumeMatch(const Seating& seating);
    void SeatPlayers(const Seating& seating);
    void InitializePlayerInfoViews(int id, int seatIndex);
    void FillSeat(int id, const Profile& profile);
    void SetTag(int id, const Providers::Clan& clan);

    engine::Task<> AppearOneByOne(Seating seating);
    engine::Task<> ShowDecorativeChair(int id);
    engine::Task<> ShowTableItem(int id);

    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PlayerChairVornViewFactory> chairs_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<SFXViewManager> sounds_;
    std::optional<engine::Task<>> appearing_;
};

}  // namespace match
