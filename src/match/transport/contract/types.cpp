/*
 * Turns roles and cards into JSON objects with a single "$type" member and back. The two enums
 * share the templates and differ just in the place put before the name.
 */
#include "match/transport/contract/types.h"

#include "engine/kernel/enums.h"
#include "match/transport/contract/names.h"

namespace match {
namespace {

// An object that holds nothing but the name of its class.
template <class E> std::string Tag(E value, const char* place) {
    // The enumerator's name is the class name on the wire, so renaming one changes the format.
    // DoctorRoleType gives the place, ".DoctorRoleType", a comma with a space, and the assembly.
    return std::string(place) + '.' + engine::EnumName(value) + ", " + names::kRules;
}
// Builds the tag of each enumerator and compares whole strings, so place and assembly must match
// too. An unknown tag, or that of None, throws and leaves the target as it was.
template <class E> void ReadTagged(const engine::Json& from, E& to, const char* place) {
    const std::string tag = from.Get("$type", "");
    for (E value : engine::EnumAll<E>())
        if (value != E::None && tag == Tag(value, place)) {
            to = value;
            return;
        }
    throw engine::JsonError("no class of this kind: " + tag);
}
template <class E> engine::Json WriteTagged(E value, const char* place) {
    return value == E::None ? engine::Json() : engine::Json{{"$type", Tag(value, place)}};
}

}  // namespace
}  // namespace match

using namespace match;
void engine::JsonForm<RoleType>::Read(const Json& from, RoleType& to) { ReadTagged(from, to, names::kRoles); }
engine::Json engine::JsonForm<RoleType>::Write(RoleType role) { return WriteTagged(role, names::kRoles); }
void engine::JsonForm<LastMoveCardType>::Read(const Json& from, LastMoveCardType& to) {
    ReadTagged(from, to, names::kCards);
}
engine::Json engine::JsonForm<LastMoveCardType>::Write(LastMoveCardType card) {
    return WriteTagged(card, names::kCards);
}
