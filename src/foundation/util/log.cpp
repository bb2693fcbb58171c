/*
 * Defines the one reader that the inline log functions share.
 */
#include "foundation/util/log.h"

namespace foundation {

std::function<void(LogLevel, const std::string&)> logReader;

}  // namespace foundation
