#pragma once
#include "engine/kernel/json.h"

namespace engine {

/// The binary form of a skeleton file (".skel"), of the versions 3.8, 4.0 and 4.1.
struct SkeletonBinary {
    /// Its JSON form, with what SkeletonReader reads. Throws for another version, and for bytes that don't hold
    /// together.
    static Json ToJson(std::string_view bytes);
};

}  // namespace engine
