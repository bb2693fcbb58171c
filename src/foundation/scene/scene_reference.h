#pragma once
#include "engine/kernel/record.h"

namespace foundation {

/// Names a scene in a configuration file.
struct SceneReference {
    std::string name, path;
    int buildIndex = -1;
    FIELDS((name, "m_Name"), (path, "m_Path"), (buildIndex, "m_BuildIndex"))

    bool isInBuild() const { return buildIndex >= 0; }
};

}  // namespace foundation
