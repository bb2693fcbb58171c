#include "practice/features.h"

namespace practice {

void Chat(Server&) {}

}  // namespace practice
