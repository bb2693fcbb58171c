#pragma once
#include "matchside/tv/reduv_od_model.h"
#include "ui/lists/paged_list.h"

namespace matchside {

enum class reduvOdApiType { Null, Random_Top, Random_Recent, Group_Top, Group_Recent };
enum class ReduvOdGameType { God, Random, Group };

/// One row of the older list.
struct ReduvOdItemDto {
    std::string GameId, GroupName, GroupAvatar;
    int MinimumOld = 0;  // the server's code of an age range
    int Spectators = 0;
    std::vector<ReduvOdPlayer> Players;  // the three with the most experience
    FIELDS(kLenient, (GameId, "uuid"), (GroupName, "group.name"), (GroupAvatar, "group.image.current"),
           (MinimumOld, "age_range"), (Spectators, "spectators"), (Players, "players"))

    ReduvOdGameType GameType = ReduvOdGameType::Random;
    std::optional<ReduvOdPlayer> SpecialPlayer;  // the game master, or the group's owner
    int Time = 1;                                // minutes since the start
    int TotalCup = 0, GroupLevel = 0;
    void AfterRead(const engine::Json& from);
};

/// A page of one of the four older lists. `page` is the address that the page before gave, or empty for the first.
engine::Task<ui::PageResult<ReduvOdItemDto>> ReduvOdGetMatchs(reduvOdApiType type, std::string page);

}  // namespace matchside
