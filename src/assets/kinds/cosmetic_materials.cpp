#include "assets/kinds/cosmetic_materials.h"

#include "engine/kernel/resources.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {

CosmeticMaterials::CosmeticMaterials() {
    const std::string path = "configuration/CosmeticMaterials.json";
    if (engine::Resources::Find(path).empty()) {
        foundation::LogWarning("[CosmeticMaterials] no config at Resources/CosmeticMaterials");
        return;
    }
    const auto tints = engine::Json::Parse(engine::Resources::Text(path));
    for (auto& [name, tint] : tints.Members())
        byName_[engine::Lower(name)] = {engine::Color::Parse(tint.String())};
}

std::optional<engine::Material> CosmeticMaterials::Find(const std::string& name) {
    if (name.empty()) return std::nullopt;
    const std::string key = engine::Lower(name);
    if (auto found = byName_.find(key); found != byName_.end()) return found->second;
    if (warned_.insert(key).second) foundation::LogWarning("[CosmeticMaterials] no material named '" + name + "'");
    return std::nullopt;
}

}  // namespace assets
