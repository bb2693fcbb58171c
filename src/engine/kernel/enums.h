/*
 * Turns enum members into names and back at run time. `Members` instantiates `Signature` with 256
 * consecutive values, and `Parse` reads their names from the compiler's text of that signature.
 * `Of` does this once per enum and keeps the list, in order of value, for the lookups to search.
 */
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

/// Reflection for enum classes. Covers the values from -8 to 247.
namespace enums {
struct Member {
    int value;
    std::string name;
};
// Index 0 stands for -8 and index 255 for 247; `Parse` has to count from the same start.
constexpr int kFirst = -8;
std::vector<Member> Parse(std::string_view signature);
template <class E, E... values> std::string_view Signature() { return __PRETTY_FUNCTION__; }
template <class E, int... i> std::vector<Member> Members(std::integer_sequence<int, i...>) {
    return Parse(Signature<E, E(i + kFirst)...>());
}
template <class E> const std::vector<Member>& Of() {
    // An enum class has a fixed underlying type, so numbers without a member can be cast to it
    // too.
    static_assert(std::is_enum_v<E> && !std::is_convertible_v<E, int>, "use an enum class");
    static const std::vector<Member> members = Members<E>(std::make_integer_sequence<int, 256>());
    return members;
}
}  // namespace enums

/// The member's name, or its number for a value that has none.
template <class E> std::string EnumName(E value) {
    for (auto& m : enums::Of<E>())
        if (m.value == int(value)) return m.name;
    return std::to_string(int(value));
}
template <class E> std::optional<E> EnumValue(std::string_view name) {
    for (auto& m : enums::Of<E>())
        if (m.name == name) return E(m.value);
    return std::nullopt;
}
template <class E> std::vector<E> EnumAll() {
    std::vector<E> all;
    for (auto& m : enums::Of<E>())
        all.push_back(E(m.value));
    return all;
}

}  // namespace engine
