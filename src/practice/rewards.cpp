#include "practice/features.h"

namespace practice {

void Rewards(Server&) {}

}  // namespace practice
