#pragma once
#include <map>
#include <string>
#include <vector>

namespace engine {

/// With the arguments in place of {0}, {1} and so on. "{0} {0:coin|coins}" is "1 coin" or "5 coins". Other braces stay.
std::string Filled(const std::string& text, const std::vector<std::string>& arguments);
/// The same with named placeholders: "{days} {days:day|days}".
std::string Filled(const std::string& text, const std::map<std::string, std::string>& arguments);

}  // namespace engine
