#include "practice/features.h"

namespace practice {

void Matchside(Server&) {}

}  // namespace practice
