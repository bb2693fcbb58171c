#include "foundation/application/stored_deadline.h"

#include "engine/device/store.h"
#include "engine/kernel/clock.h"

namespace foundation {

DateTime StoredDeadline::Now() { return DateTime(TimeSpan(engine::UnixMillis())); }

std::optional<StoredDeadline> StoredDeadline::Load(const std::string& key) {
    auto record = engine::Json::TryParse(engine::Preferences::Text(key)).value_or(engine::Json());
    const auto deadline = ParseDateTime(record.Get("deadline", ""));
    if (!deadline) return {};
    return StoredDeadline{*deadline, std::move(record)};
}

void StoredDeadline::Save(const std::string& key) const {
    engine::Json stored = record;
    stored.Set("deadline", FormatDateTime(deadline));
    engine::Preferences::Set(key, stored.Text());
}

}  // namespace foundation
