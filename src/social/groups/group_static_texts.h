#pragma once
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

namespace social::groups {

/// The texts of the table `groups`, by their names.
struct GroupStaticTexts {
    static std::string Get(const std::string& name, const std::vector<std::string>& arguments = {}) {
        return engine::Texts::Get("groups." + name, arguments);
    }
    static void Toast(const std::string& name) { ui::Toast(Get(name)); }
};

/// An ID is no amount: it has no thousands.
inline std::string GroupIdText(int id) { return engine::utf8::PersianDigits(std::to_string(id)); }

}  // namespace social::groups
