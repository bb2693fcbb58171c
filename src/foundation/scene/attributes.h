// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/kernel/type.h"

/// Notes for a scene editor. They change nothing in the running game.
namespace foundation {

/// The member whose value titles each element of a list.
struct ArrayElementTitleAttribute {
    std::string targetMember;
};
/// The property by which a list of assets is filled.
struct AutoFillAssetArrayAttribute {
    std::string propertyName;
};
/// A button and the operation that it runs.
struct ButtonAttribute {
    std::string name, callBackName;
};
struct ButtonAction {
    std::function<void()> action;
};
struct DropdownAttribute {
    std::vector<std::string> options;
};

enum class TypeNameMode { PartialName, FullName, AssemblyQualifiedName };
/// For a field that stores a type's name.
struct TypeAttribute {
    using Types = std::vector<const engine::Type*>;

    TypeAttribute(Types types, bool includeAbstracts, TypeNameMode typeNameMode)
        : types(std::move(types)), includeAbstracts(includeAbstracts), typeNameMode(typeNameMode) {}
    TypeAttribute(const engine::Type& type, bool includeAbstracts, TypeNameMode typeNameMode)
        : TypeAttribute(Types{&type}, includeAbstracts, typeNameMode) {}

    Types types;
    bool includeAbstracts;
    TypeNameMode typeNameMode;
};

}  // namespace foundation
