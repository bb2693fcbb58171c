#pragma once
#include "foundation/util/background.h"

namespace assets {
using foundation::Background;
}  // namespace assets
