/*
 * Reads tints by name from a configuration file and looks them up for the catalogue. Names are
 * lower-cased both when stored and when looked up; without either step they would no longer meet.
 */
#include "assets/kinds/cosmetic_materials.h"

#include "engine/kernel/resources.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {

CosmeticMaterialsConfig::CosmeticMaterialsConfig() {
    const std::string path = "configuration/CosmeticMaterials.json";
    if (engine::Resources::Find(path).empty()) {
        foundation::LogWarning("[CosmeticMaterials] no config at Resources/CosmeticMaterials");
        // The map stays empty here, so every later lookup finds nothing.
        return;
    }
    const auto tints = engine::Json::Parse(engine::Resources::Text(path));
    for (auto& [name, tint] : tints.Members())
        byName_[engine::Lower(name)] = {engine::Color::Parse(tint.String())};
}

std::optional<engine::Material> CosmeticMaterialsConfig::Find(const std::string& materialName) const {
    const auto found = byName_.find(engine::Lower(materialName));
    return found == byName_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<engine::Material> CosmeticMaterials::Find(const std::string& name) {
    if (name.empty()) return std::nullopt;
    if (auto material = config_.Find(name)) return material;
    // The set keeps the lower-cased name, so "Gold" and "GOLD" give one warning between them.
    if (warned_.insert(engine::Lower(name)).second)
        foundation::LogWarning("[CosmeticMaterials] no material named '{}'", name);
    return std::nullopt;
}

}  // namespace assets
