#include "foundation/settings/narrator.h"

#include "engine/device/texts.h"
#include "foundation/settings/setting_data.h"

namespace foundation {

std::string NarratedClip(const std::string& clip) {
    if (!IsNarrated(clip)) return clip;
    const std::string voice = !SettingData::Stored().ravisVoice ? "off" : engine::Texts::Locale() == "fa" ? "fa" : "en";
    return "narrator/" + voice + clip.substr(clip.find('/'));
}

}  // namespace foundation
