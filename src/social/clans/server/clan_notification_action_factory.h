#pragma once
#include "social/clans/model/entities.h"

namespace social::clans {

/// Turns the server's notifications, of the history and of the chat, into actions.
struct ClanNotificationActionFactory {
    /// The two players are the server's objects, or null. None for an unknown type, or one that lacks a player it
    /// needs.
    static std::optional<ClanAction> Create(std::string_view notificationType, const engine::Json& initiator,
                                            const engine::Json& target, std::optional<std::int64_t> extendDuration,
                                            std::int64_t createdTime);
    /// A normal member without an id, whatever the player's role is.
    static std::optional<Member> CreateMember(const engine::Json& userData);
};

}  // namespace social::clans
