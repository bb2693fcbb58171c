/*
 * Checks the catalogue's hands and reads which animations they name for the gestures. An unknown
 * gesture is logged and dropped alone, so the hand's other animations still count.
 */
#include "assets/kinds/hands_config.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

void Warn(const std::string& id, const std::string& what) { foundation::LogWarning("[HandsConfig] {}: {}", id, what); }

/// By its name in any case, or by its number.
std::optional<HandGesture> ParseGesture(const std::string& key) {
    // The number is compared as text: " VOTE " and "2" both give Vote, while "02" gives nothing.
    const std::string word = engine::Lower(engine::Trimmed(key));
    for (auto gesture : engine::EnumAll<HandGesture>())
        if (word == engine::Lower(engine::EnumName(gesture)) || word == std::to_string(int(gesture))) return gesture;
    return std::nullopt;
}

}  // namespace

bool HandsConfig::IsUsable(const engine::Json& item, const std::string& id) {
    const std::string url = CosmeticCatalogJson::Clean(item["content"]["url"]);
    auto kind = OnlineContentKinds::Parse(CosmeticCatalogJson::Clean(item["content"]["type"]));
    // The link decides when the type tells nothing. If the kind stays unknown the hand passes,
    // since only a recognised picture is refused.
    if (kind == OnlineContentKind::Unknown) kind = OnlineContentKinds::FromUrl(url);
    if (url.empty() || kind != OnlineContentKind::Picture) return true;
    Warn(id, "a hand must be a Spine zip, not a picture; skipped");
    return false;
}

std::map<HandGesture, std::string> HandsConfig::ReadAnimations(const std::string& id, const engine::Json& animations) {
    std::map<HandGesture, std::string> byGesture;
    if (!animations.IsMap()) {
        // Absent animations are normal and stay quiet; a value of another type is logged. Both
        // give an empty map.
        if (!animations.IsNull()) Warn(id, "\"animations\" is not an object; the gestures are found by name");
        return byGesture;
    }
    for (auto& [key, value] : animations.Members()) {
        if (!value.IsString()) Warn(id, "animation for \"" + key + "\" is not a name; ignored");
        const std::string animation = CosmeticCatalogJson::Clean(value);
        if (animation.empty()) continue;
        // Keys "Vote" and "2" name the same gesture, and the one read later wins.
        if (auto gesture = ParseGesture(key))
            byGesture[*gesture] = animation;
        else
            Warn(id, "unknown gesture \"" + key + "\" ignored");
    }
    return byGesture;
}

}  // namespace assets
