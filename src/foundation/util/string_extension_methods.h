#pragma once
#include <string>

namespace foundation {

/// For words that are joined into a longer text, such as a number and its unit.
struct StringExtensionMethods {
    static std::string InsertSpaceAfter(const std::string& text) { return text + " "; }
    static std::string InsertSpaceBeforeAndAfter(const std::string& text) { return " " + text + " "; }
};

}  // namespace foundation
