#include "practice/features.h"

namespace practice {

void Growth(Server&) {}

}  // namespace practice
