/*
 * Builds the locale services, each with its configuration, and holds the hash that picks their
 * substitutes. An absent configuration is passed on as an empty optional, with which names and
 * avatars stay as they are.
 */
#include "settings/locale/locale_services.h"

#include "foundation/data/md5_hasher.h"
#include "settings/locale/avatar_restriction_service_implementation.h"
#include "settings/locale/player_name_localization_service_implementation.h"
#include "settings/locale/restriction_service_implementation.h"

namespace settings {
namespace {

// Eight hex digits are 32 bits, which fit an unsigned long on every platform. With more, stoul
// could throw.
constexpr std::size_t k_HashHexDigitCount = 8;
constexpr int k_HexBase = 16;

template <class Config> std::optional<Config> LoadOrWarn(const char* warning) {
    auto config = Config::Load();
    if (!config) foundation::LogWarning(warning);
    return config;
}

}  // namespace

// The poolSize must not be 0. A digest that begins with 0000000a gives 10, and in a pool of 4 that
// is entry 2. Another pool size can move a text to another entry.
std::size_t GetStableBucketIndex(const std::string& text, std::size_t poolSize) {
    const std::string digest = foundation::MD5Hasher::GetHash(text);
    return std::stoul(digest.substr(0, k_HashHexDigitCount), nullptr, k_HexBase) % poolSize;
}

void RestrictionServiceInstaller::Install() {
    RegisterService(engine::Make<RestrictionServiceImplementation>(
        LoadOrWarn<RestrictionConfig>("There is no RestrictionConfig: restriction will never be applied.")));
}

void PlayerNameLocalizationServiceInstaller::Install() {
    RegisterService(engine::Make<PlayerNameLocalizationServiceImplementation>(LoadOrWarn<PlayerNameLocalizationConfig>(
        "There is no PlayerNameLocalizationConfig: player names are shown unchanged.")));
}

void AvatarRestrictionServiceInstaller::Install() {
    RegisterService(engine::Make<AvatarRestrictionServiceImplementation>(
        LoadOrWarn<AvatarRestrictionConfig>("There is no AvatarRestrictionConfig: every avatar is allowed.")));
}

}  // namespace settings
