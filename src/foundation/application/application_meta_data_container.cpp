/*
 * Holds the build's configuration and derives from it and the device what others ask or report.
 * The constructor fills two copies, the current and the original; identity and version check read
 * the original, so a SaveConfig that spares it leaves them alone. Version and device id pass
 * through data fields, from which the getters and the device reports read them.
 */
#include "foundation/application/application_meta_data_container.h"

#include "engine/device/cipher.h"
#include "engine/device/device.h"
#include "engine/device/store.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/settings/flags_holder.h"

namespace foundation {
namespace {

struct AdvertisingIDCache final : StateService<AdvertisingIDCache> {
    std::string advertisingID;
};

/// A random UUID of version 4.
std::string NewUuid() {
    std::string bytes = engine::RandomBytes(16), uuid;
    // The high half of byte 6 becomes 4, the version, and the top bits of byte 8 become 10, the
    // variant: 0xAB turns into 0x4B in the one, 0xFF into 0xBF in the other.
    bytes[6] = char((bytes[6] & 0x0F) | 0x40);
    bytes[8] = char((bytes[8] & 0x3F) | 0x80);
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) uuid += '-';
        // Without the cast a negative char would give a negative index.
        uuid += "0123456789abcdef"[(unsigned char)(bytes[i]) >> 4];
        uuid += "0123456789abcdef"[bytes[i] & 15];
    }
    return uuid;
}

}  // namespace

ApplicationMetaDataContainer::ApplicationMetaDataContainer() {
    ServiceLocator::Find<ConfigurationManager>().Configure(config_);
    originalConfig_ = config_;
    SaveIdentity();
    CheckVersion();
}

void ApplicationMetaDataContainer::SaveConfig(const ApplicationMetaDataConfig& config, bool setAsOriginal) {
    config_ = config;
    if (setAsOriginal) originalConfig_ = config;
}

const std::string& ApplicationMetaDataContainer::GetApplicationVersion() const { return Data<ApplicationVersion>(); }
const std::string& ApplicationMetaDataContainer::GetDeviceId() const { return Data<DeviceID>(); }

void ApplicationMetaDataContainer::SaveIdentity() {
    SetData<ApplicationVersion>(originalConfig_.version);
    // Guest accounts hang on the id: a device without one keeps what it was given at first.
    std::string id = engine::Device::Get().Id();
    if (id.empty() || id == "n/a") id = Data<DeviceID>();
    // A new id is made only when neither the device nor the data field gives one; from then on the
    // field supplies it.
    SetData<DeviceID>(id.empty() ? NewUuid() : id);
}

void ApplicationMetaDataContainer::CheckVersion() {
    // -1 stands for no stored version. With 41 stored and 42 running, 41 becomes the version
    // before the update; with nothing stored it is the running version itself.
    const int current = GetBundleVersion(), last = int(engine::Preferences::Int("lastVersion", -1));
    if (last == current) return;
    SetData<LastVersionBeforeUpdate>(last == -1 ? current : last);
    FlagsHolder::Get().ShowGameUpdatePopup = true;
    engine::Preferences::Set("lastVersion", current);
}

std::string AdvertisingIDUtility::GetThisUserAdvertisingID() {
    std::string& advertisingID = AdvertisingIDCache::Get().advertisingID;
    // An empty answer is not kept, so the next call asks the device again.
    if (advertisingID.empty()) advertisingID = engine::Device::Get().AdvertisingId();
    return advertisingID.empty() ? "ERR_ADID" : advertisingID;
}

std::string ApplicationMetaDataUtilities::GetDeviceInfoAsRawString() {
    auto& device = engine::Device::Get();
    return fmt::format(
        "Device Model: {}\nDevice Name: {}\nOperating System: {}\nSystem Memory Size: {}\nClient Version: {}\n",
        device.Model(), device.Name(), device.OperatingSystem(), device.MemoryMegabytes(), Data<ApplicationVersion>());
}

engine::Json ApplicationMetaDataUtilities::GetDeviceInfoAsJsonObject() {
    auto& device = engine::Device::Get();
    return {{"device_model", device.Model()},
            {"device_name", device.Name()},
            {"os", device.OperatingSystem()},
            {"system_memory_size", device.MemoryMegabytes()},
            {"client_version", Data<ApplicationVersion>()}};
}

}  // namespace foundation
