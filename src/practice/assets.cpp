#include "practice/features.h"

namespace practice {

void Assets(Server&) {}

}  // namespace practice
