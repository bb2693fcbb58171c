#pragma once
#include <set>

#include "match/transport/contract/types.h"

namespace match {

/// Where a seat faces.
enum class Direction { North, South, West, East, None };

enum class DayTimeSection { Day, Night };
enum class CosmeticItemsType { TableItem, ChairItem, SpeakerItem, AvatarFrameItem, HandItem, GraveItem };

/// Who sits at a seat.
struct PlayerVisualAttributes {
    std::string AvatarId, Name, ProfileTheme, PlayerUuid;
    int ServerId = 0;
    match::Direction Direction = match::Direction::None;
    /// What the player brought: items of a kind, each with its picture's address for every direction.
    std::map<CosmeticItemsType, std::vector<std::map<match::Direction, std::string>>> DecorativeItems;
    /// The address of one of them; empty when there is none. Those beyond the last begin anew.
    std::string ItemUrl(CosmeticItemsType kind, std::size_t number = 0,
                        match::Direction from = match::Direction::None) const {
        auto items = DecorativeItems.find(kind);
        if (items == DecorativeItems.end() || items->second.empty()) return "";
        auto& pictures = items->second[number % items->second.size()];
        auto picture = pictures.find(from);
        return picture == pictures.end() ? "" : picture->second;
    }
};

/// All that this client knows of the running match. Presenters write what the server tells, and read it to decide what
/// to show; the server knows the rules. It is empty when the match's scene begins. Seats are named by their logical
/// ids, players see one more.
struct GameModel final : engine::Object {
    static constexpr int kNobody = -1;

    // This client
    int MyLogicalId = kNobody;  // for a spectator: whose place at the table it sees
    RoleType MyRole{};
    std::vector<PlayerRoleDto> MyTeammates;
    bool IsSpectator = false;
    int SpectatorId = kNobody;
    std::string ChatRoomId;  // empty as long as it hasn't joined

    // The table
    std::map<int, PlayerVisualAttributes> Players;
    std::set<int> EliminatedPlayers;
    std::map<int, RoleType> PlayersRoles;   // for the game master alone
    std::map<int, RoleType> RevealedRoles;  // everybody knows them
    int GameMasterId = kNobody;             // there may be none
    int PresentSpectatorCount = 0, TotalSpectatorCount = 0;

    // The time
    int DayNumber = 0;
    match::DayTimeSection DayTimeSection{};
    int SectionNumber = 0;          // of the day or night
    DateTime NightStart, NightEnd;  // of the part in which abilities are used
    int CurrentSpeakerId = kNobody;

    /// The result of the last inquiry.
    struct {
        std::vector<RoleType> EliminatedCitizenRoles, EliminatedVavuzRoles;
    } InquiryVoteResult;

    bool IsGameMaster() const { return GameMasterId != kNobody && GameMasterId == MyLogicalId; }
    bool IsAlive(int logicalId) const { return !EliminatedPlayers.contains(logicalId); }

    /// A request in the name of this client's seat: `server_->SendRequest(model_->FromMe(PlayerLikeRequest()))`.
    template <class Request> Request FromMe(Request request) const {
        request.requesterId = MyLogicalId;
        return request;
    }

    /// Orders days and nights, so that a replayed message of an earlier one can be ignored.
    static int ProgressionRank(match::DayTimeSection section, int number) {
        return 2 * number + (section == match::DayTimeSection::Night);
    }
    int ProgressionRank() const { return ProgressionRank(DayTimeSection, SectionNumber); }

    /// Spectators get phases with a delay. For them, a phase that would start in the future starts now and keeps its
    /// length. Call it before each countdown.
    void Reanchor(DateTime now, DateTime& start, DateTime& end) const {
        if (IsSpectator && start > now) {
            end -= start - now;
            start = now;
        }
    }
};

}  // namespace match
