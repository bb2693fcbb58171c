#pragma once
#include <string>

namespace practice {

/// Whether a name contains what somebody has typed: a blank finds a half-space, and letters and digits are found
/// however they were typed.
bool IsFound(const std::string& name, const std::string& typed);

}  // namespace practice
