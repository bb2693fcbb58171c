#pragma once
#include <string>

#include "engine/kernel/json.h"

namespace practice {

/// A file of resources/practice with more of everything: long names, many prizes, many rows. What the file of the same
/// name in resources/practice/plenty has is laid over the ordinary data. There an item of a list changes the one with
/// its id (or its name, when it has no id), and else is added.
engine::Json WithPlenty(const std::string& file, engine::Json ordinary);

}  // namespace practice
