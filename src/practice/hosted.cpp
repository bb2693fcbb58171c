#include "practice/features.h"

namespace practice {

void Hosted(Server&) {}

}  // namespace practice
