/*
 * Works out where the game keeps its data, cache and keys, and replaces files by writing a
 * neighbour and renaming it over the target. Paths given to Folders::Set win over the XDG
 * variables, and those over the usual folders below the home folder. WriteFileSafely takes a lock
 * and turns the error number from Replace into a logged line.
 */
#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>

#include <cstring>
#include <mutex>

#include "engine/device/report.h"
#include "engine/device/store.h"

namespace engine {
namespace fs = std::filesystem;
namespace {

fs::path ownPersistent, ownCache;

fs::path Home() {
    if (const char* home = std::getenv("HOME"); home && *home == '/') return home;
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? fs::path(user->pw_dir) : fs::temp_directory_path();
}
// A relative value is ignored, as the XDG rules ask. XDG_DATA_HOME=/data gives /data/gloamtide.
fs::path Standard(const char* variable, const char* usual) {
    const char* chosen = std::getenv(variable);
    return (chosen && *chosen == '/' ? fs::path(chosen) : Home() / usual) / "gloamtide";
}

/// A file that is open for writing; the first failure keeps its reason.
class Writer {
public:
    // O_EXCL refuses a file that exists, so Replace must remove a leftover first.
    explicit Writer(const fs::path& path)
        : file_(open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR)) {
        Check(file_ >= 0);
    }
    ~Writer() { Close(); }
    void Write(std::string_view bytes) {
        // The system may take fewer bytes than offered, so the rest is offered again.
        while (!error && !bytes.empty()) {
            ssize_t count = write(file_, bytes.data(), bytes.size());
            if (count < 0 && errno == EINTR) continue;
            Check(count > 0);
            bytes.remove_prefix(std::size_t(std::max<ssize_t>(count, 0)));
        }
        // The content must be on the disk before the rename, or a power cut could leave the name
        // on an empty file.
        if (!error) Check(fsync(file_) == 0);
    }
    void Close() {
        if (file_ >= 0) Check(close(std::exchange(file_, -1)) == 0);
    }
    int error = 0;

private:
    void Check(bool good) {
        if (!good && !error) error = errno ? errno : EIO;
    }
    int file_;
};

int Replace(const fs::path& path, std::string_view bytes) {
    std::error_code error;
    if (path.has_parent_path()) fs::create_directories(path.parent_path(), error);
    if (error) return error.value();
    fs::path fresh = path;
    fresh += ".new";
    fs::remove(fresh, error);  // left by a crash
    Writer writer(fresh);
    writer.Write(bytes);
    // Closed before the rename, so that a late write error still keeps the old file.
    writer.Close();
    if (!writer.error && rename(fresh.c_str(), path.c_str()) != 0) writer.error = errno;
    if (writer.error) {
        fs::remove(fresh, error);
        return writer.error;
    }
    // The new name itself must reach the disk too; a system that can't do that for folders is no failure.
    if (int folder =
            open(path.has_parent_path() ? path.parent_path().c_str() : ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        folder >= 0) {
        fsync(folder);
        close(folder);
    }
    return 0;
}

}  // namespace

fs::path Folders::Persistent() {
    return ownPersistent.empty() ? Standard("XDG_DATA_HOME", ".local/share") : ownPersistent;
}
fs::path Folders::Cache() { return ownCache.empty() ? Standard("XDG_CACHE_HOME", ".cache") : ownCache; }
fs::path Folders::Keys() {
    // With folders of our own the keys lie inside the data folder.
    return ownPersistent.empty() ? Standard("XDG_CONFIG_HOME", ".config") : ownPersistent / "keys";
}

void Folders::Set(fs::path persistent, fs::path cache) {
    Preferences::Flush();
    Secrets::Flush();
    ownPersistent = std::move(persistent);
    ownCache = std::move(cache);
    Preferences::Reload();
    Secrets::Reload();
}

bool WriteFileSafely(const fs::path& path, std::string_view bytes) {
    static std::array<std::mutex, 16> locks;  // two threads may write one file
    // One path gets the same lock each time, so two writers can't share its ".new" file. Different
    // paths with one lock merely wait.
    std::lock_guard lock(locks[fs::hash_value(path) % locks.size()]);
    int error = Replace(path, bytes);
    if (error) Report("can't write '" + path.string() + "': " + std::strerror(error));
    return !error;
}

}  // namespace engine
