#pragma once
#include "engine/kernel/record.h"
#include "foundation/util/date_time.h"

namespace foundation {

/// An avatar that the player has for a time; AvatarWithExpirationInventory holds a list of them.
struct LoanAvatarInventory {
    std::string avatarId;
    std::string expiresAt;  // a date and time with its offset from UTC
    /// Nothing for a text that is no time.
    std::optional<DateTime> GetExpiresAt() const { return ParseDateTime(expiresAt); }
    FIELDS(avatarId, expiresAt)
};

}  // namespace foundation
