// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/record.h"

namespace foundation::security {

/// From configuration/security.json.
struct SecurityOptions {
    std::string cryptokey, salt;
    bool hashSalt = true;
    std::uint32_t valueKeySeed = 0;
    FIELDS(cryptokey, salt, hashSalt, valueKeySeed)
};

/// The device's hashed id and the keys for scrambling, derived from the security options.
struct Core {
    Core(const SecurityOptions& options, std::string baseDeviceId);
    /// Derived once, on first use, from the build's options and this device's id.
    static const Core& Instance();
    /// 32 hex digits in upper case. Characters outside ASCII are hashed as "?".
    static std::string ComputeMD5(std::string_view text, std::string_view salt);

    std::string BaseDeviceId, DeviceId, Salt, CryptoKey;
    std::int32_t ValueKey = 0;
};

}  // namespace foundation::security
