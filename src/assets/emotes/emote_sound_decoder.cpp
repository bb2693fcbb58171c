/*
 * Stores an emote's sound bytes as a file in the cache and has the engine read the clip's length
 * as a test. Decode turns away empty data and names that are not audio before any file is touched,
 * then leaves the disk work to a background task. A standard exception there is logged and ends as
 * an empty path.
 */
#include "assets/emotes/emote_sound_decoder.h"

#include "assets/download/cache_files.h"
#include "engine/device/store.h"
#include "engine/sound/sound_clip.h"
#include "foundation/util/background.h"

namespace assets {
namespace {

std::string WriteAndCheckSound(const std::filesystem::path& file, const std::string& key, const std::string& data) {
    std::string step = "write";
    try {
        std::filesystem::create_directories(file.parent_path());
        ReplaceFile(file, data);
        // The length itself is dropped. Only an exception matters here, and the warning then says
        // "decode" instead of "write".
        step = "decode";
        engine::SoundClip::Seconds(file.string());
        return file.string();
    } catch (const std::exception& e) {
        foundation::Background::Warn("[EmoteSound] could not " + step + " " + key + "'s sound: " + e.what());
        return "";
    }
}

}  // namespace

engine::Task<std::string> EmoteSoundDecoder::Decode(std::string key, std::string data, std::string fileName) {
    if (data.empty() || !IsAudioFile(fileName)) co_return "";
    const auto file = engine::Folders::Cache() / "EmoteSounds" / (SafeFileName(key) + ExtensionOf(fileName));
    co_return co_await foundation::Background::Run([file, key, data] { return WriteAndCheckSound(file, key, data); });
}

}  // namespace assets
