#pragma once
#include "match/core/assets/sounds.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"

namespace match {

/// What a player brought along, sorted by its kind.
std::map<CosmeticItemsType, std::vector<std::map<Direction, std::string>>> ConvertInventoryToCosmetics(const std::vector<InventoryItem>& items);

/// Sits the players down when the server tells who plays. From then on GameModel knows them, and every seat has its portrait, name
/// and number. All seats stand at once, so that whatever comes next finds them; then they appear one after another.
class PlayerInfoPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<StartGameSuccessResponseModel> start) { return Begin(SeatsOf(start.response)); }
    engine::Task<> Present(GeneralResponseModel<GameMasterModeStartGameSuccessResponseModel> start) { return Begin(SeatsOf(start.response)); }
    void Present(const RejoinResponseModel<StartGameSuccessResponseModel>& start) { GoOn(SeatsOf(start.response)); }
    void Present(const RejoinResponseModel<GameMasterModeStartGameSuccessResponseModel>& start) { GoOn(SeatsOf(start.response)); }

private:
    /// Who sits where: the own seat is the first one, the game master's the last.
    struct Seats {
        int me = GameModel::kNobody, game_master = GameModel::kNobody;
        std::vector<std::pair<int, Profile>> players;  // by logical id, in the order of the seats
    };
    template <class Start> static Seats SeatsOf(const Start& start);

    engine::Task<> Begin(Seats seats);
    void GoOn(const Seats& seats);
    void SitDown(const Seats& seats);
    void CreateSeat(int id, int seat_index);
    void Fill(int id, const Profile& profile);
    void SetTag(int id, const Providers::Clan& clan);
    engine::Task<> Appear(int id);
    engine::Task<> ShowTableItems();
    engine::Task<> LoadLook(int id);

    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PlayerChairVornViewFactory> chairs_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<SFXViewManager> sounds_;
};

}  // namespace match
