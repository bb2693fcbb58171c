#pragma once
#include "net/socket/social_records.h"

namespace social {

enum class socialTabItemType {
    Requests,
    Friend,
    PlayMate,
    RequestEmpty,
    FriendEmpty,
    PlayMateEmpty,
    GroupsEmpty,
    Group,
    GroupRequests
};

enum class tabItemStateType { offline, online, inGame, readyToPlay, idle };

/// All that a row of a player or a group shows.
struct SocialTabItemInfo {
    struct ChatLine {
        std::string sender, text;
        net::SocketGroupMessageModel::messageType type = {};
        bool operator==(const ChatLine&) const = default;
    };

    socialTabItemType Type = socialTabItemType::Friend;
    std::string Name, ProfileTheme, Avatar;
    tabItemStateType State = tabItemStateType::offline;
    int Id = 0;      // of the request, or of the group
    int UserId = 0;  // of the player; 0 for a group
    bool Pinned = false;

    // Of a group.
    ChatLine LastMessage;
    int Level = 0, UnreadMessages = 0, ActiveMatches = 0;

    bool operator==(const SocialTabItemInfo&) const = default;
};

/// A header and its rows.
struct SocialSection {
    static constexpr int kRowsPerTap = 10;  // that "view more" adds

    std::string title;  // the key of a text; the header adds the count
    socialTabItemType emptyType = socialTabItemType::FriendEmpty;
    int limit = 10;  // the rows that show before "view more"
    std::vector<SocialTabItemInfo> rows;
    bool Extend = true;  // false: folded up

    /// A pinned row goes to the front.
    void Add(SocialTabItemInfo row) { rows.insert(row.Pinned ? rows.begin() : rows.end(), std::move(row)); }
};

using SocialSections = std::vector<SocialSection>;

}  // namespace social
