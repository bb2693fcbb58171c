/*
 * Holds preferences and secrets in memory and saves each kind from a worker thread of its own.
 * Both classes pass their calls to a Store, whose Form packs the values and writes the file. The
 * first read or change loads the file; a change raises changes_ and wakes the worker, which lets a
 * burst pass and calls Save. Save copies the values under lock_ but writes them under writing_
 * alone, so readers don't wait for the disk. Where both locks are needed, writing_ comes first.
 */
#include "engine/device/store.h"

#include <condition_variable>
#include <fstream>
#include <mutex>
#include <sstream>
#include <thread>

#include "engine/device/cipher.h"
#include "engine/device/report.h"

namespace engine {
namespace fs = std::filesystem;
namespace {

using Values = std::map<std::string, Json>;

std::optional<std::string> ReadBytes(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return std::move(bytes).str();
}

fs::path Beside(fs::path path, const char* ending) { return path += ending; }

/// How a store's values lie in its file. What can't be read gives nothing.
struct PlainForm {
    static constexpr const char* kFile = "preferences.json";
    /// The file before this one stays as the backup.
    static bool Write(const fs::path& path, const std::string& bytes) {
        std::error_code none;
        // A hard link can't replace an existing name, so the old backup goes first.
        fs::remove(Beside(path, ".previous"), none);
        fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write, none);  // older versions let all read it
        // The link keeps the old content, since the write below renames a new file into place and
        // leaves the old one untouched. At the first save there is nothing to link, and the error
        // is ignored.
        fs::create_hard_link(path, Beside(path, ".previous"), none);
        return WriteFileSafely(path, bytes);
    }
    static std::string Pack(const Values& values) {
        Json::Map members(values.begin(), values.end());
        return Json(std::move(members)).Text(0);
    }
    static std::optional<Values> Unpack(const std::string& bytes) {
        auto json = Json::TryParse(bytes);
        if (!json || !json->IsMap()) return std::nullopt;
        return Values(json->Members().begin(), json->Members().end());
    }
};

struct SecretForm {
    static constexpr const char* kFile = "secrets";
    /// The backup is a second copy of the new file: what was removed must not come back from it.
    static bool Write(const fs::path& path, const std::string& bytes) {
        std::error_code none;
        // Removed first: if the second write fails, there is no backup rather than one with
        // deleted secrets.
        fs::remove(Beside(path, ".previous"), none);
        if (!WriteFileSafely(path, bytes)) return false;
        WriteFileSafely(Beside(path, ".previous"), bytes);
        return true;
    }
    static fs::path KeyFile() { return Folders::Keys() / "secrets.key"; }
    static std::string Pack(const Values& values) {
        auto key = ReadBytes(KeyFile());
        if (!key || key->size() != kCipherKeySize) {
            key = RandomBytes(kCipherKeySize);
            // The key must be stored before anything is encrypted with it, or the next start
            // couldn't open the file. A new key needs no old one, since each save packs all
            // values.
            if (!WriteFileSafely(KeyFile(), *key))
                throw std::runtime_error("secrets can't be kept without their key file");
        }
        return Encrypt(*key, PlainForm::Pack(values));
    }
    static std::optional<Values> Unpack(const std::string& bytes) {
        auto key = ReadBytes(KeyFile());
        // Without its key the file counts as broken, and Load sets it aside.
        if (!key || key->size() != kCipherKeySize) return std::nullopt;
        auto text = Decrypt(*key, bytes);
        return text ? PlainForm::Unpack(*text) : std::nullopt;
    }
};

/// Values in memory, and a thread of its own that brings them to the disk.
template <class Form> class Store {
public:
    static Store& Get() {
        static Store store;
        return store;
    }
    ~Store() {
        worker_ = {};  // stops and joins
        // The worker writes what is pending before it ends; this tries once more if that write
        // failed.
        Save();
    }

    Json Find(const std::string& key) {
        std::lock_guard lock(lock_);
        Load();
        auto found = values_.find(key);
        return found == values_.end() ? Json() : found->second;
    }

    void Put(const std::string& key, Json value) {
        Change([&] {
            Json& now = values_[key];
            // An equal value is no change and causes no write.
            if (now == value) return false;
            now = std::move(value);
            return true;
        });
    }
    void Remove(const std::string& key) {
        Change([&] { return values_.erase(key) > 0; });
    }
    void Clear() {
        Change([&] { return !std::exchange(values_, {}).empty(); });
    }

    bool Save() {
        // Held through the whole save, so that a Flush and the worker can't overtake each other
        // and leave older values in the file.
        std::lock_guard writing(writing_);
        Values values;
        fs::path path;
        std::uint64_t changes;
        {
            std::lock_guard lock(lock_);
            if (!loaded_ || saved_ == changes_) return true;
            values = values_;
            path = path_;
            // The count belongs to the copy. If it is 5 here and a Put makes it 6 during the
            // write, saved_ becomes 5 and the next Save writes again. tried_ moves even if the
            // write fails, which keeps the worker from retrying without end.
            changes = tried_ = changes_;
        }
        try {
            if (!Form::Write(path, Form::Pack(values))) return false;
        } catch (const std::exception& e) {
            Report("can't write '" + path.string() + "': " + e.what());
            return false;
        }
        std::lock_guard lock(lock_);
        saved_ = changes;
        return true;
    }

    void Reload() {
        std::jthread worker;
        {
            std::lock_guard lock(lock_);
            // Taken out under the lock but joined outside it, since the worker needs lock_ to
            // finish.
            worker.swap(worker_);
        }
        worker = {};  // stops and joins; the next change starts another
        // path_ still names the file that was loaded, so late changes go to the old folder even
        // after Folders::Set has switched.
        Save();
        std::lock_guard lock(lock_);
        loaded_ = false;
    }

private:
    template <class F> void Change(F change) {
        std::lock_guard lock(lock_);
        Load();
        if (!change()) return;
        ++changes_;
        // Started by the first change, so a store that is only read has no thread.
        if (!worker_.joinable()) worker_ = std::jthread([this](std::stop_token stop) { Work(stop); });
        changed_.notify_one();
    }

    void Work(std::stop_token stop) {
        std::unique_lock lock(lock_);
        // After a stop request this returns whether something is still untried, so pending changes
        // are saved before the thread ends.
        while (changed_.wait(lock, stop, [this] { return tried_ != changes_; })) {
            // Changes come in bursts; one file holds them all. After a failure the next change tries again.
            changed_.wait_for(lock, stop, std::chrono::milliseconds(200), [] { return false; });
            // Save takes writing_ before lock_; keeping lock_ here could deadlock with a Flush.
            lock.unlock();
            Save();
            lock.lock();
        }
    }

    void Load() {
        // Marked as loaded at once: the Report below may ask for a preference and come back here,
        // and must not load again.
        if (std::exchange(loaded_, true)) return;
        path_ = Folders::Persistent() / Form::kFile;
        // The counters run on over a reload; making them equal means that nothing is pending.
        saved_ = tried_ = changes_;
        values_.clear();
        for (auto& path : {path_, Beside(path_, ".previous")}) {
            auto bytes = ReadBytes(path);
            // A file that can't be opened is skipped and stays where it is; only one that can't be
            // unpacked is renamed. If neither file helps, the store starts empty.
            if (!bytes) continue;
            if (auto values = Form::Unpack(*bytes)) {
                values_ = std::move(*values);
                return;
            }
            std::error_code none;
            // Out of the way, so that the next save can't make the broken file the backup.
            fs::rename(path, Beside(path, ".broken"), none);
            Report("'" + path.string() +
                   "' is broken; it is kept with the ending .broken, and what was stored before is used");
        }
    }

    std::mutex writing_;         // held while the file is written
    std::recursive_mutex lock_;  // held shortly; recursive since a log may ask for preferences
    std::condition_variable_any changed_;
    Values values_;
    fs::path path_;
    bool loaded_ = false;
    std::uint64_t changes_ = 0, tried_ = 0, saved_ = 0;
    std::jthread worker_;
};

auto& Plain() { return Store<PlainForm>::Get(); }
auto& Secret() { return Store<SecretForm>::Get(); }

}  // namespace

bool Preferences::Has(const std::string& key) { return !Plain().Find(key).IsNull(); }
std::string Preferences::Text(const std::string& key, const std::string& fallback) {
    return Plain().Find(key).Or(fallback);
}
std::int64_t Preferences::Int(const std::string& key, std::int64_t fallback) { return Plain().Find(key).Or(fallback); }
double Preferences::Number(const std::string& key, double fallback) { return Plain().Find(key).Or(fallback); }
void Preferences::Set(const std::string& key, Json value) {
    // A bool is kept as 1 or 0, so that Int can read it.
    Plain().Put(key, value.IsBool() ? Json(int(value.Bool())) : std::move(value));
}
void Preferences::Remove(const std::string& key) { Plain().Remove(key); }
void Preferences::Clear() { Plain().Clear(); }
bool Preferences::Flush() { return Plain().Save(); }
void Preferences::Reload() { Plain().Reload(); }

std::string Secrets::Get(const std::string& key) { return Secret().Find(key).Or(std::string()); }
void Secrets::Set(const std::string& key, const std::string& value) { Secret().Put(key, value); }
void Secrets::Remove(const std::string& key) { Secret().Remove(key); }
void Secrets::Clear() { Secret().Clear(); }
bool Secrets::Flush() { return Secret().Save(); }
void Secrets::Reload() { Secret().Reload(); }

}  // namespace engine
