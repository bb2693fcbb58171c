#include "practice/features.h"

namespace practice {

void Supporter(Server&) {}

}  // namespace practice
