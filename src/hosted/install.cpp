#include "hosted/install.h"

namespace hosted {

void Install() {}

}  // namespace hosted
