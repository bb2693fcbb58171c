#pragma once
#include "engine/motion/material.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// configuration/CosmeticMaterials.json: a tint for each name.
class CosmeticMaterialsConfig {
public:
    CosmeticMaterialsConfig();
    /// In any case.
    std::optional<engine::Material> Find(const std::string& materialName) const;

private:
    std::map<std::string, engine::Material> byName_;
};

/// The materials that a catalogue may name.
class CosmeticMaterials final : public engine::Object, public foundation::Service {
public:
    /// An unknown name is logged once.
    std::optional<engine::Material> Find(const std::string& name);

private:
    CosmeticMaterialsConfig config_;
    std::set<std::string> warned_;
};

}  // namespace assets
