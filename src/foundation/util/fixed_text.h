#pragma once
#include <algorithm>
#include <string_view>

namespace foundation {

/// A text as a template argument.
template <std::size_t size> struct FixedText {
    char text[size];
    constexpr FixedText(const char (&from)[size]) { std::copy_n(from, size, text); }
    constexpr operator std::string_view() const { return {text, size - 1}; }
};

}  // namespace foundation
