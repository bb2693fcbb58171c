#pragma once
#include <string>

#include "engine/kernel/record.h"

namespace foundation {

/// What the player chose on this device.
struct SettingData {
    float sfxVolume = 1, musicVolume = 1;  // 0 to 1
    bool showPlayerRandomName = true;      // shows the players' numbers
    bool ravisVoice = true;                // the narrator speaks
    bool searchable = true;                // others find the player by name
    FIELDS(sfxVolume, musicVolume, showPlayerRandomName, ravisVoice, searchable)
    bool operator==(const SettingData&) const = default;

    static constexpr const char* kKey = "SettingManagerPersistentDataStr";  // in the preferences, as JSON text
    static SettingData Stored();  // the defaults when there is nothing, or nothing readable
    void Store() const;
};

}  // namespace foundation
