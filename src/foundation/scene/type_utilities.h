// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/type.h"

/// Look-ups among the declared component classes.
namespace foundation::TypeUtilities {

enum class Abstracts { LeftOut, Included };

inline const std::vector<const engine::Type*>& GetAllTypes() { return engine::Type::All(); }
inline const engine::Type* GetType(std::string_view typeName) { return engine::Type::Find(typeName); }

/// The class and all that derive from it.
inline std::vector<const engine::Type*> FindTypesOf(const engine::Type& base,
                                                    Abstracts abstracts = Abstracts::LeftOut) {
    auto types = GetAllTypes();
    std::erase_if(types,
                  [&](auto* type) { return !type->Is(base) || (!type->add && abstracts == Abstracts::LeftOut); });
    return types;
}

}  // namespace foundation::TypeUtilities
