#include "practice/features.h"

namespace practice {

void Shop(Server&) {}

}  // namespace practice
