/*
 * Feeds made-up start messages, turns and challenges to the running match. The constructor
 * prepares two tables, one of players only and one with a game master, which the start and rejoin
 * methods present as often as needed. Changing a name or avatar edits the stored profile and
 * presents the table again. The seats get their start messages straight from this tool, while
 * turns and challenges go through DevTool::Play.
 */
#include "match/seats/tools/avatar_changer_tool.h"

#include "foundation/data/data_manager.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/seats/table/player_info_presenter.h"
#include "match/tools/dev_tool.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/registry/gameplay_test_mode.h"
#include "net/http/server_connection.h"

namespace match {
namespace {

// Players have the ids 0 to 9. The game master takes the next one, 10, and is the eleventh entry
// of the larger table.
constexpr int kPlayers = 10, kOwnSeat = 3, kGameMaster = kPlayers;

// Builds an address below the server's base, so "tea" ends in "/pictures/tea.png". Without a
// server connection there is no base, and the result is empty.
std::string PictureUrl(const std::string& name) {
    auto* server = foundation::ServiceLocator::TryFind<net::ServerConnection>();
    return server ? server->GetBaseUrl() + "/pictures/" + name + ".png" : "";
}

InventoryItem Item(int type, const std::string& slot, std::map<std::string, std::string> pictures) {
    InventoryItem item;
    item.Item.Currency.Type = type;
    item.Item.Currency.SecondaryTypeId = slot;
    item.Item.Currency.Config = std::move(pictures);
    return item;
}

// Even and odd ids get different chairs, frames, hands and graves, so neighbouring ids can be told
// apart.
std::vector<InventoryItem> MakeCosmetics(int id) {
    const bool isEven = id % 2 == 0;
    const std::string chair = PictureUrl(isEven ? "chair_royal" : "chair_leaf");
    // The keys follow what ConvertInventoryToCosmetics looks up: four sides for the chair, a
    // single None for the rest. A chair with fewer sides would be left out.
    std::vector<InventoryItem> items{
        Item(CurrencyData::kWornItem, "chair", {{"North", chair}, {"South", chair}, {"West", chair}, {"East", chair}}),
        Item(CurrencyData::kWornItem, "speaker", {{"None", PictureUrl("trumpet")}}),
        Item(CurrencyData::kWornItem, "frame", {{"None", PictureUrl(isEven ? "frame_gold" : "frame_leaf")}}),
        Item(CurrencyData::kWornItem, "hand", {{"None", isEven ? "handItem_Golden" : "handItem_Dark"}}),
        Item(CurrencyData::kWornItem, "grave", {{"None", isEven ? "ghost" : PictureUrl("coffin")}}),
    };
    for (int priority = 1; const char* picture : {"tea", "rose", "coffee", "teapot"}) {
        items.push_back(Item(CurrencyData::kItemOnTable, "", {{"None", PictureUrl(picture)}}));
        items.back().Config["priority"] = priority++;
    }
    return items;
}

template <class Start> void FillTable(Start& start, int count) {
    // Eleven names, one for each id from 0 to 10, so count must not exceed 11.
    constexpr const char* kNames[] = {
        "آرش", "نگاااااااااااااار", "کاوه", "مریم", "Saaaaaaaaaaaaam", "ساناز", "بردیا", "گلناز", "فرهاد",
        "رها", "گرداننده"};
    for (int id = 0; id < count; ++id) {
        // Entries are appended, so each response is to be filled only once. Ids and profiles grow
        // together, because the presenter pairs them by index.
        start.allPlayerLogicalIds.push_back(id);
        start.profiles.push_back({.playerId = id,
                                  .name = kNames[id],
                                  .avatarId = std::to_string(id + 1),
                                  .sId = id + 1,
                                  .inventoryItems = MakeCosmetics(id)});
    }
}

/// Only the seats hear it: to the registry a start message is the server's, which ends the test mode.
template <template <class> class Envelope, class Start> void SeatPlayers(const Start& start) {
    GameplayTestMode::MarkTestStart();
    DevTool::Running<MatchScreen>().GetOrCreate<LoadingOverlayView>().HideLoading();
    // The envelope picks the overload of Present: GeneralResponseModel gives a live start,
    // RejoinResponseModel a replayed one.
    DevTool::Running<PlayerInfoPresenter>().Present(Envelope<Start>{start});
}

}  // namespace

AvatarChangerTool& AvatarChangerTool::Get() {
    // The tool is a component on the match screen's node. Later calls find the same one, with the
    // profiles changed so far.
    return DevTool::Running<MatchScreen>().GetNode().FindOrAdd<AvatarChangerTool>();
}

AvatarChangerTool::AvatarChangerTool() {
    FillTable(start_, kPlayers);
    start_.playerLogicalId = kOwnSeat;
    // An owner gets a crown beside the tag and a member does not, so the first two players show
    // both cases.
    start_.profiles[0].clan = {.Tag = "GRG", .Role = "owner"};
    start_.profiles[1].clan = {.Tag = "GRG", .Role = "member"};
    start_.profiles[8].clan = {.Tag = "SHB", .Role = "owner"};

    FillTable(startWithMaster_, kPlayers + 1);
    // By default the developer is the game master, which also brings the table items into view at
    // the start.
    startWithMaster_.playerLogicalId = startWithMaster_.gameMasterLogicalId = kGameMaster;
    startWithMaster_.profiles[kGameMaster].clan = {.Tag = "SHB", .Role = "owner"};
}

void AvatarChangerTool::StartGame() { SeatPlayers<GeneralResponseModel>(start_); }

void AvatarChangerTool::RejoinStartGame() { SeatPlayers<RejoinResponseModel>(start_); }

void AvatarChangerTool::StartGameWithMaster(int gameMasterId, bool amIGameMaster) {
    if (amIGameMaster) startWithMaster_.gameMasterLogicalId = gameMasterId;
    // As a player, the developer takes the id just below the given one: 10 gives 9. As the game
    // master, both ids are the given one.
    startWithMaster_.playerLogicalId = amIGameMaster ? gameMasterId : gameMasterId - 1;
    SeatPlayers<GeneralResponseModel>(startWithMaster_);
}

void AvatarChangerTool::RejoinStartGameWithMaster() { SeatPlayers<RejoinResponseModel>(startWithMaster_); }

// Keeps the player's current name. An id outside the table throws, a negative one too, since the
// cast turns it into a huge index. Only the table without a game master changes.
void AvatarChangerTool::SetAvatar(int playerId, int avatarId) {
    ReplaceProfile(playerId, start_.profiles.at(std::size_t(playerId)).name, std::to_string(avatarId));
}

void AvatarChangerTool::ChangePlayerName(int playerId, const std::string& playerName) {
    ReplaceProfile(playerId, playerName, start_.profiles.at(std::size_t(playerId)).avatarId);
}

// The strings come by value, so they stay intact while the profile they were copied from is
// overwritten.
void AvatarChangerTool::ReplaceProfile(int playerId, std::string name, std::string avatarId) {
    start_.profiles.at(std::size_t(playerId)) = {.playerId = playerId, .name = name, .avatarId = avatarId, .sId = 1};
    // Runs the full live start. The seats stand already, so they are refilled and then appear
    // anew.
    StartGame();
}

void AvatarChangerTool::ShowPlayerSpeaking(int current) {
    DevTool::Play(BlindDayPlayerSpeakingResponse{.PlayerTurnDto = DevTool::Turn(current, DevTool::kTurnSeconds)});
}

void AvatarChangerTool::ShowNormalDayPlayerSpeaking(int current) {
    DevTool::Play(DayPlayerSpeakingResponse{.PlayerTurnDto = DevTool::Turn(current, DevTool::kTurnSeconds)});
}

// Also names who speaks next, which the variant above leaves to the default of DevTool::Turn.
void AvatarChangerTool::ShowNormalDayPlayerSpeakingWithNext(int current, int next) {
    DevTool::Play(DayPlayerSpeakingResponse{.PlayerTurnDto = DevTool::Turn(current, DevTool::kTurnSeconds, next)});
}

void AvatarChangerTool::GameMasterSpeaking(int gameMasterId) {
    // The player with the id just below speaks next: after game master 10 comes 9.
    const PlayerTurnDto turn = DevTool::Turn(gameMasterId, DevTool::kTurnSeconds, gameMasterId - 1);
    DevTool::Play(GameMasterChallengeSpeakingResponse{.PlayerTurnDto = turn});
}

void AvatarChangerTool::ShowChallengeIfAvailable(bool isChallengeAvailable) {
    DevTool::Play(PlayerChallengeAvailabilityResponse{.IsChallengeAvailable = isChallengeAvailable});
}

void AvatarChangerTool::ShowAcceptedChallengeRequest(int current) {
    DevTool::Play(ChallengeAcceptResponse{.playerId = current});
}

void AvatarChangerTool::ShowChallengeRequestIcon(int current) {
    DevTool::Play(ChallengeDemandResponse{.playerId = current});
}

// Only stores the two values and presents nothing itself. They belong together, so both are set on
// each call.
void AvatarChangerTool::InGameShopPurchase(bool isPurchasedSucceed, const std::string& itemIdentifier) {
    foundation::SetData<foundation::IsInGameShopPurchaseResultSuccessful>(isPurchasedSucceed);
    foundation::SetData<foundation::InGamePurchasedShopPackageItemIdentifier>(itemIdentifier);
}

}  // namespace match
