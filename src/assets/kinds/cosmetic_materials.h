#pragma once
#include "engine/motion/material.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// The materials that a catalogue may name, from configuration/CosmeticMaterials.json.
class CosmeticMaterials final : public engine::Object, public foundation::Service {
public:
    CosmeticMaterials();
    /// Ignores the case of the name. An unknown name is logged once.
    std::optional<engine::Material> Find(const std::string& name);

private:
    std::map<std::string, engine::Material> byName_;
    std::set<std::string> warned_;
};

}  // namespace assets
