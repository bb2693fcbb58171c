#pragma once
#include "foundation/util/date_time.h"
#include "hosted/wire/opcodes.h"
#include "match/rules/table_rules.h"
#include "matchside/reports/report_data.h"

// The records that commands and messages carry.
namespace hosted {

using foundation::DateTime;
using match::rules::kNobody;
using matchside::CancelMatchReportData;

/// Seats 0 to 9 are players, this is the game master's, and higher ids are spectators.
constexpr int kGodSeat = match::rules::kMaster;
/// A role's second special answer, such as the mayor's cancelling of the vote.
constexpr int kSecondAnswer = -2;

using SeatIds = std::vector<int>;
using VoteTable = std::map<int, std::vector<int>>;

template <class T> bool Contains(const std::vector<T>& list, const T& item) {
    return std::ranges::count(list, item) > 0;
}
inline int FirstOf(const SeatIds& seats) { return seats.empty() ? kNobody : seats.front(); }
inline SeatIds Without(SeatIds seats, int seat) {
    std::erase(seats, seat);
    return seats;
}

/// `None` for the roles that are never dealt.
match::RoleType ToRoleType(RoleList role);
std::vector<match::RoleType> ToRoleTypes(const std::vector<RoleList>& roles);
RoleList ToRoleList(match::RoleType role);
match::LastMoveCardType ToCardType(LastMove card);
inline bool IsVavuz(RoleList role) { return match::rules::IsVavuz(ToRoleType(role)); }

inline const std::string kLike = "0", kDislike = "1";
/// Any react but a like and a dislike.
inline bool IsSticker(const std::string& react) { return std::string_view("01").find(react) == std::string_view::npos; }

template <class A, class B> struct Pair {
    A Item1{};
    B Item2{};
    bool operator==(const Pair&) const = default;
    FIELDS(Item1, Item2)
};
template <class A, class B, class C> struct Triple {
    A Item1{};
    B Item2{};
    C Item3{};
    FIELDS(Item1, Item2, Item3)
};
using IntPair = Pair<int, int>;
using IntTriple = Triple<int, int, int>;
using EndOfTurn = Triple<bool, int, bool>;  // is a defence, the speaker, is a challenge

/// Which roles are dealt.
enum class Scenario { Classic, Simple };

/// How long each player may speak, in seconds.
struct SpeakingTimes {
    int turn = 45, challenge = 20, defence = 30;
    FIELDS(turn, challenge, defence)

    static constexpr int kShortest = 20, kLongest = 90;
    bool Fits() const {
        return std::min({turn, challenge, defence}) >= kShortest && std::max({turn, challenge, defence}) <= kLongest;
    }
};

struct PlayerData {
    std::string playerName;
    int userId = 0;  // the seat
    std::string uuid, avatarId;
    int serverId = -1;
    std::string profileTheme;
    FIELDS((playerName, "f"), (userId, "dp"), (uuid, "l"), (avatarId, "vl"), (serverId, "z"), (profileTheme, "pt"))
};

struct UserSmallData {
    std::string uuid, username;
    int level = 0;
    FIELDS(uuid, username, level)
};

/// One night choice.
struct RoleActionsData {
    int selectorId = 0;
    RoleList role = RoleList::Default;
    int selectedId = kNobody;                   // 1 or 0 for a yes-or-no action
    RoleList selectedRole = RoleList::Default;  // named with the sixth sense
    FIELDS((selectorId, "s"), (role, "n"), selectedId, (selectedRole, "snd"))
};

struct MayorAction {
    bool abilityUsed = false;
    int selectedId = kNobody;  // nobody: the vote is cancelled
    FIELDS((abilityUsed, "au"), (selectedId, "sn"))
};

struct DayAnnouncementData {
    SeatIds lastNightKilledIds;
    int silencedId = kNobody;
    bool hasDieHardInquired = false;
    SeatIds godKickPlayerIds;
    FIELDS((lastNightKilledIds, "m"), (silencedId, "s"), (hasDieHardInquired, "hc"), (godKickPlayerIds, "gkpipd"))
};

enum class AbilityType { None, Heal, Shot, Inquiry, Silence };
struct AbilityEffect {
    AbilityType abilityType = AbilityType::None;
    FIELDS((abilityType, "tk"))
};
struct AbilityUse {
    bool isUsed = false, success = false;
    AbilityEffect abilityEffect;
    FIELDS((isUsed, "u"), (success, "th"), (abilityEffect, "wc"))
};

struct NightResultsData {
    AbilityUse doctorSuccess, sniperSuccess, detectiveSuccess, dieHardAbilityUsed;
    bool diehardUsedShield = false;
    AbilityUse psychiatristSuccess, vavuzKillSuccess, drLecterSuccess;
    std::vector<Pair<AbilityUse, int>> abilitySuccess;  // each ability that was used, with its seat
    FIELDS((doctorSuccess, "sc"), (sniperSuccess, "fd"), (detectiveSuccess, "fc"), (dieHardAbilityUsed, "dx"),
           (diehardUsedShield, "dv"), (psychiatristSuccess, "ns"), (vavuzKillSuccess, "jk"), (drLecterSuccess, "oc"),
           (abilitySuccess, "qc"))
};

struct SendEmoteMessageData {
    int SenderId = 0, GetterId = 0;
    std::string EmoteName;
    FIELDS(SenderId, GetterId, EmoteName)
};
using AnnounceSendEmoteCommandUIData = SendEmoteMessageData;

struct ReportGod {
    std::string reporter;  // uuid
    int index = 0;
    FIELDS(reporter, index)
};

struct PlayerStatsData {
    std::string uuid;
    int seat = 0;
    RoleList role = RoleList::Default;
    bool is_alive = false, is_offline = false;
    int successful_abilities = 0;
    FIELDS(uuid, seat, role, is_alive, is_offline, successful_abilities)
};
struct GodStatsData {
    std::string uuid;
    std::map<int, int> scores;  // by seat
    std::vector<ReportGod> reports;
    FIELDS(uuid, scores, reports)
};
/// What the host reports to the main server when the match is over.
struct MatchStatsData {
    std::string match_status;  // "finished" or "cancelled"
    int winner_side = -1;      // 1 the vavuz, 0 the city
    std::int64_t end_time = 0;
    std::vector<PlayerStatsData> players;
    std::optional<GodStatsData> god;  // in a match with a game master
    FIELDS(match_status, winner_side, end_time, players, god)
};
using GodModeMatchStatsData = MatchStatsData;

}  // namespace hosted
