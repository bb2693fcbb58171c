/*
 * Groups the digits in threes from the right, then turns them into Persian ones.
 */
#pragma once
#include <cstdint>

#include "engine/kernel/utf8.h"

namespace ui {

/// As players read numbers: 24850 is "۲۴٬۸۵۰".
inline std::string NumberText(std::int64_t number) {
    std::string digits = std::to_string(number);
    // A minus sign gets no mark behind it: for -850 `at` is 1, which isn't above 1.
    for (auto at = std::int64_t(digits.size()) - 3; at > (number < 0); at -= 3)
        digits.insert(std::size_t(at), "٬");
    return engine::utf8::PersianDigits(digits);
}

}  // namespace ui
