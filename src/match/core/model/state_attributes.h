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

// What GameModel is made of.

struct GameStateAttribute {
    static constexpr int kNobody = -1;
};

// This client
struct MyLogicalIdAttribute : GameStateAttribute {
    int MyLogicalId = kNobody;  // for a spectator: whose place at the table it sees
};
struct MyCurrentRoleAttribute : GameStateAttribute {
    RoleType MyRole{};
};
struct MyTeammatesAttribute : GameStateAttribute {
    std::vector<PlayerRoleDto> MyTeammates;
};
struct IsSpectatorAttribute : GameStateAttribute {
    bool IsSpectator = false;
    int SpectatorId = kNobody;
};
struct ChatRoomIdAttribute : GameStateAttribute {
    std::string ChatRoomId;  // empty as long as it hasn't joined
};

// The table
struct PlayerVisualAttributesContainer : GameStateAttribute {
    std::map<int, PlayerVisualAttributes> Players;
};
struct EliminatedPlayersAttribute : GameStateAttribute {
    std::set<int> EliminatedPlayers;
    bool IsAlive(int logicalId) const { return !EliminatedPlayers.contains(logicalId); }
};
struct GameMasterIdAttribute : GameStateAttribute {
    int GameMasterId = kNobody;  // there may be none
};
struct PlayersRoleAttribute : GameStateAttribute {
    std::map<int, RoleType> PlayersRoles;  // for the game master alone
};
struct RevealedRolesAttribute : GameStateAttribute {
    std::map<int, RoleType> RevealedRoles;  // everybody knows them
};
struct InquiryVoteResultAttribute : GameStateAttribute {
    std::vector<RoleType> EliminatedCitizenRoles, EliminatedVavuzRoles;  // by the last inquiry
};
struct SpectatorPresenceAttribute : GameStateAttribute {
    int PresentSpectatorCount = 0, TotalSpectatorCount = 0;
};

// The time

/// CurrentPhase writes it as soon as a message arrives, whatever is still being shown.
struct DaySpeakingAttribute : GameStateAttribute {
    match::Phase Phase{};
    int CurrentSpeakerId = kNobody;  // who has the floor; nobody but in a speech
};
struct CurrentTimeOfDayAttribute : GameStateAttribute {
    int DayNumber = 0;
};
struct CurrentDayTimeSection : GameStateAttribute {
    match::DayTimeSection DayTimeSection{};
    int SectionNumber = 0;  // of the day or night

    /// Orders days and nights, so that a replayed message of an earlier one can be ignored.
    static int ProgressionRank(match::DayTimeSection section, int number) {
        return 2 * number + (section == match::DayTimeSection::Night);
    }
    int ProgressionRank() const { return ProgressionRank(DayTimeSection, SectionNumber); }
};
struct NightPartAttribute : GameStateAttribute {
    DateTime NightStart, NightEnd;  // of the part in which abilities are used
};

}  // namespace match
