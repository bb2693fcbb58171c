#pragma once
#include "engine/kernel/json.h"
#include "foundation/util/date_time.h"

namespace foundation {

/// A record in the preferences that holds until a deadline, by the device's clock.
struct StoredDeadline {
    static DateTime Now();
    /// Nothing when there is none, or none that can be read.
    static std::optional<StoredDeadline> Load(const std::string& key);
    void Save(const std::string& key) const;

    DateTime deadline;
    engine::Json record;
};

}  // namespace foundation
