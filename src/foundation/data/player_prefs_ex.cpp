/*
 * Stores preferences and files under the persistent folder, scrambled by adding the bytes of the
 * build's key. Preference names and strings are also put into Base64, while JSON files hold the
 * shifted bytes as they are. Scrambling has no random part, so a name gives the same stored key
 * each time and can be looked up again. Plain SaveData and LoadData carry the file access for the
 * JSON functions.
 */
#include "foundation/data/player_prefs_ex.h"

#include "engine/device/store.h"
#include "engine/kernel/log.h"
#include "engine/kernel/strings.h"
#include "foundation/data/security_core.h"
#include "foundation/util/log.h"

namespace foundation::PlayerPrefsEx {
namespace {

namespace fs = std::filesystem;
using engine::Preferences;

constexpr const char* kExtension = ".pluvet";

const std::string& BuildKey() { return security::Core::Instance().CryptoKey; }

// Repeats the key along the data: with "AB", the text "abc" becomes 97+65, 98+66, 99+65, or 162,
// 164, 164 as bytes. Sums wrap within a byte, so direction -1 restores the text. An empty key
// throws even for empty data, as the index is taken modulo its size.
std::string Shifted(std::string data, std::string_view key, int direction) {
    if (key.empty()) throw std::invalid_argument("an empty key can't scramble");
    for (std::size_t i = 0; i < data.size(); ++i)
        data[i] = char(data[i] + direction * key[i % key.size()]);
    return data;
}

// Joined as text because the path operator / would drop the folder when `path` starts with a
// slash.
fs::path FileOf(const std::string& path) { return engine::Folders::Persistent().string() + "/" + path; }

void RemoveContents(const fs::path& folder) {
    std::error_code ignored;
    // Listed in full first, so that removing entries doesn't disturb the iteration. A folder that
    // can't be opened gives an empty list.
    const std::vector<fs::path> entries(fs::directory_iterator(folder, ignored), fs::directory_iterator());
    for (auto& entry : entries)
        fs::remove_all(entry, ignored);
}

}  // namespace

std::string Encrypt(std::string data, std::string_view key) { return Shifted(std::move(data), key, 1); }
std::string Decrypt(std::string data, std::string_view key) { return Shifted(std::move(data), key, -1); }

std::string EncryptString(const std::string& value) { return engine::ToBase64(Encrypt(value, BuildKey())); }

std::string DecryptString(const std::string& value) {
    auto bytes = engine::FromBase64(value);
    if (!bytes) throw std::invalid_argument("the scrambled text is not Base64");
    return Decrypt(std::move(*bytes), BuildKey());
}

void SetInt(const std::string& key, int value) { Preferences::Set(EncryptString(key), value); }
int GetInt(const std::string& key, int defaultValue) { return int(Preferences::Int(EncryptString(key), defaultValue)); }
void SetFloat(const std::string& key, float value) { Preferences::Set(EncryptString(key), value); }
float GetFloat(const std::string& key, float defaultValue) {
    return float(Preferences::Number(EncryptString(key), defaultValue));
}

void SetString(const std::string& key, const std::string& value) {
    Preferences::Set(EncryptString(key), EncryptString(value));
}

std::string GetString(const std::string& key, const std::string& defaultValue) {
    const std::string stored = Preferences::Text(EncryptString(key), defaultValue);
    // The default comes back unscrambled when nothing is stored, so it must not go through
    // DecryptString, which throws for text that isn't Base64.
    return stored == defaultValue ? stored : DecryptString(stored);
}

void SaveData(const std::string& path, std::string_view bytes) {
    if (!engine::WriteFileSafely(FileOf(path), bytes)) engine::errorLog("Can't save the file: " + path);
}

std::optional<std::string> LoadData(const std::string& path) {
    const fs::path file = FileOf(path);
    try {
        if (!fs::exists(file)) {
            LogWarning("File {} not exist!!", file.string());
            return std::nullopt;
        }
        std::string bytes(fs::file_size(file), '\0');
        std::ifstream stream(file, std::ios::binary);
        // Turns a failed open or a short read into an exception, so the handler below logs it and
        // returns nothing instead of a partly filled buffer.
        stream.exceptions(std::ios::failbit | std::ios::badbit);
        stream.read(bytes.data(), std::streamsize(bytes.size()));
        return bytes;
    } catch (const std::exception& e) {
        engine::errorLog(std::string("Can't read file: ") + e.what());
        return std::nullopt;
    }
}

void SaveJson(const std::string& key, const engine::Json& value) {
    SaveData(key + kExtension, Encrypt(value.Text(), BuildKey()));
}

engine::Json LoadJson(const std::string& key) {
    // A missing file becomes empty text, which doesn't parse and so ends as null, just like
    // damaged contents.
    const std::string text = Decrypt(LoadData(key + kExtension).value_or(""), BuildKey());
    return engine::Json::TryParse(text).value_or(engine::Json());
}

void ClearData() {
    RemoveContents(engine::Folders::Persistent());
    RemoveContents(engine::Folders::Cache());
}

}  // namespace foundation::PlayerPrefsEx
