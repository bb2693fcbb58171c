#include "practice/features.h"

namespace practice {

void Settings(Server&) {}

}  // namespace practice
