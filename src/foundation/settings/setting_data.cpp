/*
 * Keeps the settings as one JSON text, parsed anew by each call of Stored and written whole by
 * Store.
 */
#include "foundation/settings/setting_data.h"

#include "engine/device/store.h"
#include "engine/kernel/log.h"
#include "engine/kernel/record.h"

namespace foundation {

SettingData SettingData::Stored() {
    std::string text = engine::Preferences::Text(kKey);
    if (text.empty()) return {};
    try {
        return engine::FromJson<SettingData>(engine::Json::Parse(text));
    } catch (const engine::JsonError& e) {
        // The unreadable text stays in the preferences, so this is logged on each read until Store
        // replaces it.
        engine::errorLog(std::string("the stored settings can't be read: ") + e.what());
        return {};
    }
}

void SettingData::Store() const { engine::Preferences::Set(kKey, engine::ToJson(*this).Text()); }

}  // namespace foundation
