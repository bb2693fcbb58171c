#pragma once
#include <set>

#include "engine/kernel/record.h"
#include "foundation/services/state_service.h"
#include "foundation/util/utility.h"

namespace matchside {

/// One tab of the list.
struct ReduvOdCategory {
    std::string Key, DisplayName;
    bool IsVip = false;
};

struct ReduvOdPlayer {
    int UserId = 0, CupCount = 0, Xp = 0;
    std::string ProfileName, AvatarId;
    FIELDS(kSnakeCase, kLenient, (UserId, "id"), ProfileName, (CupCount, "cup"), Xp, (AvatarId, "avatar.current"))
};

/// One live match, as the main server lists it.
struct ReduvOdMatch {
    std::string MatchGuid;
    int SpectatorCount = 0;
    std::optional<ReduvOdPlayer> God;
    std::vector<ReduvOdPlayer> Players;  // may hold the game master too
    FIELDS(kSnakeCase, kLenient, (MatchGuid, "uuid"), SpectatorCount, God, Players)

    int MinutesAgo = 0;  // when it was listed
    foundation::DateTime ListedAt = foundation::Utility::GetDateTimeUtc();
    int MinimumAge = 0;  // 0, 13 or 18
    bool IsVip = false;
    void AfterRead(const engine::Json& from);

    bool IsGodMatch() const { return God.has_value(); }
    /// The seated players, most cups first.
    std::vector<ReduvOdPlayer> WithoutGod() const;
};

constexpr int kSpecialTagTypeId = 1;
constexpr std::size_t kTopPlayersCount = 3;

int TotalCups(const std::vector<ReduvOdPlayer>& players);
/// Whole minutes since a time in Unix seconds; 0 for the future. None when it is no date.
std::optional<int> MinutesSince(std::int64_t timestamp);

struct ReduvOdLiveTexts {
    static std::string AgeLabel(int minimumAge);
    static std::string MinutesAgoLabel(int minutesAgo);
};

/// The list as the player left it to watch a match. It outlives the home scene.
struct ReduvOdListSnapshot final : foundation::StateService<ReduvOdListSnapshot> {
    struct TabState {
        std::vector<ReduvOdMatch> Matches;
        std::string NextPage;  // its key; empty after the last page
        std::set<std::string> ExpandedMatchIds;
    };
    std::string SelectedCategoryKey;
    double SelectedScrollY = 0;
    std::map<std::string, TabState> Tabs;

    void Clear();
};

}  // namespace matchside
