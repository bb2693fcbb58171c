#pragma once
#include "engine/kernel/callback.h"

namespace engine {

/// The phone's services. The desktop implementation is the default; tests replace it with a fake.
class Device {
public:
    virtual ~Device() = default;
    static Device& Get();
    static void Use(std::unique_ptr<Device> device);  // null: the desktop's

    /// The system hands the game a link, at its start or while it runs.
    static inline Event<std::string> linkOpened;

    virtual std::string Id() = 0;             // stays the same on this device
    virtual bool StoreId() { return true; }   // false: a full disk, and the next start will have another id
    virtual std::string AdvertisingId() = 0;  // empty where there is none
    virtual std::string Model() = 0;
    virtual std::string Name();             // as its owner calls it
    virtual std::string OperatingSystem();  // "Linux 6.1.0 x86_64"
    virtual int MemoryMegabytes();
    virtual std::string TimeZone() = 0;  // "Asia/Tehran"
    virtual int UtcOffsetMinutes() = 0;
    enum class Reach { None, Mobile, Wifi };
    virtual Reach Reachability() = 0;
    virtual void SetClipboard(const std::string& text) = 0;
    virtual std::string Clipboard() = 0;
    /// Opens a web address, a mail or a link into the game with the system; false when it can't be, or may not.
    virtual bool OpenLink(const std::string& address) = 0;
    static bool MayOpen(const std::string& address);  // by scheme; a link that may not be opened is logged
    virtual bool OpenIntent(const std::string& action, const std::string& data,
                            const std::string& package) = 0;  // Android only
    virtual bool Share(const std::string& text, const std::string& title) = 0;
    enum class Permission { Microphone, Notifications };
    virtual bool HasPermission(Permission permission) = 0;
    virtual void AskPermission(Permission permission, Callback<void(bool)> answer) = 0;
    virtual void Vibrate() {}
    virtual void KeepAwake(bool) {}
};

}  // namespace engine
