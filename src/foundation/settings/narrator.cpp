/*
 * Turns the name of a narrated clip into that of its recording in one voice: "fa", "en" or "off".
 */
#include "foundation/settings/narrator.h"

#include "engine/device/texts.h"
#include "foundation/settings/setting_data.h"

namespace foundation {

namespace {

std::string SpokenBy(const std::string& voice, const std::string& clip) {
    // The tail keeps its slash: "narrator/DoctorWakeup" in the voice "en" becomes
    // "narrator/en/DoctorWakeup".
    return IsNarrated(clip) ? "narrator/" + voice + clip.substr(clip.find('/')) : clip;
}

}  // namespace

std::string NarratedClip(const std::string& clip) {
    if (!SettingData::Stored().ravisVoice) return OpeningClip(clip);
    return SpokenBy(engine::Texts::Locale() == "fa" ? "fa" : "en", clip);
}

std::string OpeningClip(const std::string& clip) { return SpokenBy("off", clip); }

}  // namespace foundation
