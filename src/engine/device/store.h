#pragma once
#include <filesystem>

#include "engine/kernel/json.h"

namespace engine {

/// The device's folders for this game's files. They are made when something is written there.
struct Folders {
    static std::filesystem::path Persistent();
    static std::filesystem::path Cache();
    static std::filesystem::path Keys();  // apart from the data: a copy of that alone opens no secrets
    /// Tests and the --data option. Pending changes still go to the old folders, then the stores read the new ones.
    static void Set(std::filesystem::path persistent, std::filesystem::path cache);
};

/// Writes a file atomically: a crash leaves the old or the new content. Only this user of the machine can read it. Logs
/// a failure and returns false. Blocks until the data is on the disk, so on the main thread use it only for small, rare
/// writes.
bool WriteFileSafely(const std::filesystem::path& path, std::string_view bytes);

/// The preferences store: small values by key. Kept in memory and written in the background soon after a change.
class Preferences {
public:
    static bool Has(const std::string& key);
    static std::string Text(const std::string& key, const std::string& fallback = "");
    static std::int64_t Int(const std::string& key, std::int64_t fallback = 0);
    static double Number(const std::string& key, double fallback = 0);
    static void Set(const std::string& key, Json value);  // a text or a number
    static void Remove(const std::string& key);
    static void Clear();
    /// Writes now and waits for the disk. Only needed when the game goes to the background or ends.
    static bool Flush();
    static void Reload();  // as a restart would: writes what is pending, then reads the file anew
};

/// The same for credentials, encrypted.
class Secrets {
public:
    static std::string Get(const std::string& key);
    static void Set(const std::string& key, const std::string& value);
    static void Remove(const std::string& key);
    static void Clear();
    static bool Flush();
    static void Reload();
};

}  // namespace engine
