/*
 * Derives the device's hashed id and the scrambling keys from the security options. Texts are
 * first reduced to ASCII, then hashed with a salt or folded into a number; the shared instance
 * does this once and keeps the results.
 */
#include "foundation/data/security_core.h"

#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/services/configuration_manager.h"

namespace foundation::security {
namespace {

// Gives one "?" for each character outside ASCII, not for each of its bytes.
std::string ToAscii(std::string_view text) {
    std::string ascii;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t character = engine::utf8::Read(text, at);
        ascii += character < 0x80 ? char(character) : '?';
    }
    return ascii;
}

// Doubles and adds, wrapping at 32 bits: seed 1 with "AB" gives 2*1+65 = 67, then 2*67+66 = 200.
std::int32_t Fold(std::uint32_t seed, std::string_view key) {
    for (unsigned char c : key)
        seed = 2 * seed + c;
    return std::int32_t(seed);
}

}  // namespace

// Members are initialised in the order of their declaration, which matters here: DeviceId reads
// BaseDeviceId after the parameter was moved from, and ValueKey reads the finished CryptoKey.
// DeviceId uses the salt as configured, not the hashed Salt.
Core::Core(const SecurityOptions& options, std::string baseDeviceId)
    : BaseDeviceId(std::move(baseDeviceId)),
      DeviceId(ComputeMD5(BaseDeviceId, options.salt)),
      Salt(options.hashSalt ? ComputeMD5(options.salt, options.salt) : options.salt),
      CryptoKey(ToAscii(options.cryptokey)),
      ValueKey(Fold(options.valueKeySeed, CryptoKey)) {}

const Core& Core::Instance() {
    static const Core core(engine::FromJson<SecurityOptions>(ConfigurationFile("security")),
                           engine::Device::Get().Id());
    return core;
}

std::string Core::ComputeMD5(std::string_view text, std::string_view salt) {
    return engine::Upper(engine::Md5(ToAscii(text) + ToAscii(salt)));
}

}  // namespace foundation::security
