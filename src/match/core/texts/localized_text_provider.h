#pragma once
#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/object.h"

namespace match {

/// The text that a member of an enumeration stands for, in the player's language. It lies in any table of
/// resources/texts, below the enumeration's name: {"HeaderTitleTextKey": {"YouShotPlayer": "به بازیکن {0} شلیک کردی"}}.
template <class Key> std::string GetText(Key key, const std::vector<std::string>& arguments = {}) {
    static const std::string group = [] {
        std::string name = engine::TypeName(typeid(Key));
        return name.substr(name.rfind(':') + 1) + ".";
    }();
    return engine::Texts::Get(group + engine::EnumName(key), arguments);
}

}  // namespace match
