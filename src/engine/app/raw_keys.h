#pragma once
#include "engine/kernel/callback.h"

namespace engine {

/// Every key of a hardware keyboard, whoever has the focus. The window raises it; tests may too.
struct RawKeys {
    /// The name on the key's cap ("F1", "A", "Ctrl"), and whether it went down. A held key doesn't repeat.
    static inline Event<const std::string&, bool> changed;
};

}  // namespace engine
