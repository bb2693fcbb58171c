/*
 * Tells the engine about the machine it runs on and passes clipboard, links and permissions to the
 * desktop. Desktop answers through system files, system calls and SDL, and keeps the id and the
 * last clock offset in memory. Device::Get makes it at first need unless Device::Use has set
 * another device, and the static functions ask the system directly. Links have to pass MayOpen
 * before OpenLink hands them on.
 */
#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <ctime>
#include <fstream>
#include <thread>

#include "engine/device/cipher.h"
#include "engine/device/device.h"
#include "engine/device/store.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/loop.h"

extern char** environ;

namespace engine {
namespace {

// A file that is missing or can't be read gives an empty line, which callers take as no answer.
std::string FirstLine(const std::filesystem::path& path) {
    std::string line;
    std::getline(std::ifstream(path), line);
    return line;
}

// Each byte gives two digits, 0xa7 becoming "a7", so 16 bytes make the 32 characters that Id
// checks for.
std::string NewId() {
    std::string id;
    for (unsigned char byte : RandomBytes(16)) {
        id += "0123456789abcdef"[byte >> 4];
        id += "0123456789abcdef"[byte & 15];
    }
    return id;
}

class Desktop : public Device {
public:
    /// Made at first need; in a file of its own, since preferences may be cleared.
    std::string Id() override {
        if (!id_.empty()) return id_;
        id_ = FirstLine(IdFile());
        if (id_.size() != 32) {
            // id_ must be set before StoreId, which calls Id again; with an empty id_ the two
            // would call each other without end.
            id_ = NewId();
            StoreId();
        }
        // It opens a guest's account. Earlier versions let everybody read it.
        using std::filesystem::perms;
        // A failure here is no reason to withhold the id, which is already in memory.
        std::error_code ignored;
        std::filesystem::permissions(IdFile(), perms::owner_read | perms::owner_write, ignored);
        return id_;
    }
    // Writes only if the file holds something else, and is true when the id is already there.
    bool StoreId() override { return FirstLine(IdFile()) == Id() || WriteFileSafely(IdFile(), Id() + "\n"); }
    std::string AdvertisingId() override { return ""; }  // a desktop has none
    std::string Model() override {
        std::string model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
        return model.empty() ? "PC" : model;
    }

    std::string TimeZone() override {
        // Only a name like "Europe/Berlin" counts, also with the colon that POSIX allows before
        // it. A rule like "CET-1" has no slash and a file's path starts with one; both leave the
        // answer to the files below.
        if (const char* zone = std::getenv("TZ");
            zone && std::string_view(zone).find('/') != std::string_view::npos && *zone != '/')
            return *zone == ':' ? zone + 1 : zone;
        std::error_code none;
        std::string file = std::filesystem::read_symlink("/etc/localtime", none).string();
        // "/usr/share/zoneinfo/Europe/Berlin" gives "Europe/Berlin"; 9 is the length of
        // "zoneinfo/". If the file is no link, the path is empty and the next file is asked.
        if (auto at = file.find("zoneinfo/"); at != std::string::npos) return file.substr(at + 9);
        std::string zone = FirstLine("/etc/timezone");
        return zone.empty() ? "UTC" : zone;
    }
    /// Asked for with every date on the screen, while the system reads a file for the answer.
    int UtcOffsetMinutes() override {
        const std::time_t now = UnixSeconds();
        // Worked out at most once for each second; further calls within it get the stored value.
        if (std::exchange(offsetAsOf_, now) == now) return utcOffsetMinutes_;
        // localtime_r need not look at the time zone settings by itself.
        tzset();
        std::tm local{};
        localtime_r(&now, &local);
        // The system counts seconds east of UTC: 19800 becomes 330 minutes.
        return utcOffsetMinutes_ = int(local.tm_gmtoff / 60);
    }

    /// Any network will do, this machine's own too: the practice server is reached through that.
    Reach Reachability() override {
        ifaddrs* all = nullptr;
        // If the system won't list its networks, a connection is assumed.
        if (getifaddrs(&all) != 0) return Reach::Wifi;
        bool up = false;
        for (auto* one = all; one; one = one->ifa_next)
            up |= one->ifa_addr && (one->ifa_flags & IFF_UP) && (one->ifa_flags & IFF_RUNNING);
        freeifaddrs(all);
        return up ? Reach::Wifi : Reach::None;
    }

    void SetClipboard(const std::string& text) override {
        // Our own copy serves while SDL's video part isn't running, as in a run without a window.
        clipboard_ = text;
        if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
    }
    std::string Clipboard() override {
        if (!SDL_WasInit(SDL_INIT_VIDEO)) return clipboard_;
        std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
        return text ? text.get() : "";
    }

    bool OpenLink(const std::string& address) override {
        if (!MayOpen(address)) return false;
        if (address.starts_with("gloamtide://")) {  // a desktop doesn't know that these are ours
            linkOpened.Raise(address);
            return true;
        }
        std::string program = "xdg-open", argument = address;
        // The call wants writable strings, hence the local copies. The address is passed as one
        // argument with no shell in between.
        char* arguments[] = {program.data(), argument.data(), nullptr};
        pid_t opener;
        if (posix_spawnp(&opener, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
        // Someone has to wait for the child, or it would stay behind as a zombie; the thread does
        // so without holding up the game. So true means that the opener started, not that it
        // succeeded.
        std::thread([opener] { waitpid(opener, nullptr, 0); }).detach();
        return true;
    }
    bool OpenIntent(const std::string&, const std::string&, const std::string&) override { return false; }

    /// There is no share sheet here: the text is ready to be pasted.
    bool Share(const std::string& text, const std::string&) override {
        SetClipboard(text);
        return true;
    }

    bool HasPermission(Permission) override { return true; }
    void AskPermission(Permission, Callback<void(bool)> answer) override {
        // The answer goes through the loop instead of being called from inside this function.
        Loop::Post([answer] { answer(true); });
    }
    void KeepAwake(bool on) override { on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }

private:
    static std::filesystem::path IdFile() { return Folders::Persistent() / "device-id"; }

    std::string id_, clipboard_;
    std::time_t offsetAsOf_ = -1;
    int utcOffsetMinutes_ = 0;
};

std::unique_ptr<Device> current;

}  // namespace

Device& Device::Get() {
    if (!current) current = std::make_unique<Desktop>();
    return *current;
}
// The former device is destroyed, so references from an earlier Get are no longer valid. After a
// null, Get makes a new Desktop.
void Device::Use(std::unique_ptr<Device> device) { current = std::move(device); }

static utsname System() {
    utsname system{};
    uname(&system);
    return system;
}
std::string Device::Name() { return System().nodename; }
std::string Device::OperatingSystem() {
    const utsname system = System();
    return std::string(system.sysname) + " " + system.release + " " + system.machine;
}
// The product is taken in 64 bits and shifted afterwards: 4194304 pages of 4096 bytes are 16384
// megabytes.
int Device::MemoryMegabytes() { return int(std::int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20); }

/// A mail may have a subject and a text, but no files of this machine.
static bool IsPlainMail(std::string_view address) {
    auto fields = address.find('?');
    while (fields != std::string_view::npos) {
        // Each turn drops everything up to the next mark and checks the name behind it. In
        // "mailto:a?subject=x&attach=y" the subject passes and "attach" refuses the whole address.
        // Names must be in lower case, and an unescaped "?" within a text starts a new field too.
        address.remove_prefix(fields + 1);
        auto name = address.substr(0, address.find('='));
        if (name != "subject" && name != "body" && name != "cc" && name != "bcc") return false;
        fields = address.find_first_of("?&");
    }
    return true;
}

bool Device::MayOpen(const std::string& address) {
    auto starts = [&](const char* scheme) { return strncasecmp(address.c_str(), scheme, std::strlen(scheme)) == 0; };
    bool known = starts("https://") || starts("http://") || starts("gloamtide://") ||
                 (starts("mailto:") && IsPlainMail(address));
    // Blanks, control characters and the listed marks refuse the address. As unsigned values the
    // bytes of UTF-8 letters lie above 127 and pass.
    bool clean = std::none_of(address.begin(), address.end(),
                              [](unsigned char c) { return c <= ' ' || c == 127 || std::strchr("\"<>\\`", c); });
    if (!clean || !known) errorLog("a link that may not be opened: '" + address.substr(0, 100) + "'");
    return clean && known;
}

}  // namespace engine
