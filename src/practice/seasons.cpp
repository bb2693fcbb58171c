#include "practice/features.h"

namespace practice {

void Seasons(Server&) {}

}  // namespace practice
