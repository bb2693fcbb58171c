#pragma once
#include "match/transport/contract/types.h"

namespace match {

/// A class of the contract by its name on the wire, and how its messages are read and written.
struct WireType {
    std::string assembly;   // "GameRules.Application.Contract"
    std::string name;       // with its namespace
    std::string shortName;  // "DayAnnouncementResponse"
    std::shared_ptr<const void> (*read)(const engine::Json&);
    engine::Json (*write)(const void*);
    const Response* (*response)(const void*);             // gives null when the class is none
    Phase phase{};                                        // which it begins, if any
    const PlayerTurnDto* (*turn)(const void*) = nullptr;  // gives null when the class has none

    static const std::vector<WireType>& All();
    /// Null when the contract has no such class.
    static const WireType* Find(std::string_view name, std::string_view assembly);
    static const WireType& Of(const std::type_info& type);
};

template <class T> const WireType& WireTypeOf() {
    static const WireType& type = WireType::Of(typeid(T));
    return type;
}

}  // namespace match
