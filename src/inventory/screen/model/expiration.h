#pragma once
#include "foundation/util/date_time.h"

namespace inventory {

/// An item's end as views take it.
struct ItemExpiry {
    std::optional<foundation::DateTime> EndTime;
    bool IsLoanItem() const { return EndTime.has_value(); }
};

/// When an item leaves the player: at a time, or never.
struct Expiration {
    std::optional<foundation::DateTime> Time;

    /// A blank text is never. Throws JsonError for one that is no time.
    static Expiration FromTimestamp(const std::string& expiresAt);
    bool HasExpiry() const { return Time.has_value(); }
    ItemExpiry CreateItemExpiry() const { return {Time}; }
    bool operator==(const Expiration&) const = default;
};

}  // namespace inventory

/// {"HasExpiry": true, "Time": "2026-03-21T05:00:00.000Z"}
template <> struct engine::JsonForm<inventory::Expiration> {
    static void Read(const Json& from, inventory::Expiration& to);
    static Json Write(const inventory::Expiration& expiration);
};
