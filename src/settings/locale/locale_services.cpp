#include "settings/locale/locale_services.h"

#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/md5_hasher.h"

using engine::Texts;
using foundation::ServiceLocator;

namespace settings {
namespace {

constexpr char32_t k_MaxLatinScriptCodePoint = 0x24F;  // the end of Latin Extended-B
constexpr std::size_t k_HashHexDigitCount = 8;
constexpr int k_HexBase = 16;

bool IsLatinScript(const std::string& text) {
    for (std::size_t at = 0; at < text.size();)
        if (engine::utf8::Read(text, at) > k_MaxLatinScriptCodePoint) return false;
    return true;
}

template <class Config> std::optional<Config> LoadOrWarn(const char* warning) {
    auto config = Config::Load();
    if (!config) foundation::LogWarning(warning);
    return config;
}

}  // namespace

std::size_t GetStableBucketIndex(const std::string& text, std::size_t poolSize) {
    const std::string digest = foundation::MD5Hasher::GetHash(text);
    return std::stoul(digest.substr(0, k_HashHexDigitCount), nullptr, k_HexBase) % poolSize;
}

RestrictionServiceImplementation::RestrictionServiceImplementation(std::optional<RestrictionConfig> config)
    : config_(std::move(config)) {
    const std::string code = ResolveLocaleCode(config_);
    if (std::ranges::count(Texts::Locales(), code))
        Texts::SetLocale(code);
    else
        engine::error_log("[LocaleManager] There is no locale with the code '" + code + "'.");
}

std::string PlayerNameLocalizationServiceImplementation::GetDisplayName(const std::string& rawName) {
    auto* restriction = ServiceLocator::TryFind<foundation::RestrictionService>();
    if (!restriction || !restriction->IsRestricted() || !config_) return rawName;
    const auto* pool = config_->GetNamePool(Texts::Locale());
    if (!pool || pool->empty() || IsLatinScript(rawName)) return rawName;
    return (*pool)[GetStableBucketIndex(rawName, pool->size())];
}

const std::vector<std::string>* AvatarRestrictionServiceImplementation::AllowedAvatarIds() const {
    return config_ ? config_->GetAllowedAvatarIds(Texts::Locale()) : nullptr;
}

bool AvatarRestrictionServiceImplementation::IsAvatarRestricted(const std::string& avatarId) {
    const auto* allowed = AllowedAvatarIds();
    return !avatarId.empty() && allowed && !std::ranges::count(*allowed, avatarId);
}

std::string AvatarRestrictionServiceImplementation::GetDisplayAvatarId(const std::string& avatarId) {
    if (!IsAvatarRestricted(avatarId)) return avatarId;
    const auto& allowed = *AllowedAvatarIds();
    return allowed.empty() ? avatarId : allowed[GetStableBucketIndex(avatarId, allowed.size())];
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
