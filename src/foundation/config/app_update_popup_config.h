#pragma once
#include "engine/kernel/record.h"

namespace foundation {

/// The server's own words for the popup that offers an update. What is blank gets the usual text.
struct AppUpdatePopupConfig {
    static constexpr const char *DefaultUpdateButtonText = "آپدیت", *DefaultDismissButtonText = "باشه";
    std::string Title, TitleImageUrl, Content, UpdateButtonText, DismissButtonText;
    FIELDS(kSnakeCase, Title, TitleImageUrl, Content, UpdateButtonText, DismissButtonText)
};

}  // namespace foundation
