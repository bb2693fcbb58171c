/*
 * Reads a named JSON file from the resources and puts its path in front of parse errors, so the
 * message names the faulty file.
 */
#include "foundation/services/configuration_manager.h"

#include "engine/kernel/resources.h"

namespace foundation {

engine::Json ConfigurationFile(const std::string& name) {
    const std::string path = "configuration/" + name + ".json";
    try {
        return engine::Json::Parse(engine::Resources::Text(path));
    } catch (const engine::JsonError& e) {
        throw engine::JsonError(path + ": " + e.what());
    }
}

}  // namespace foundation
