#pragma once
// What nearly every source uses. Keep it small and stable: all of them are rebuilt when it changes.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include "engine/kernel/json.h"
#include "engine/kernel/type.h"
