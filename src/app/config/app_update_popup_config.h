#pragma once
#include "engine/kernel/record.h"

namespace app {

/// The server's own words for the popup that offers an update. What is blank gets the usual text.
struct AppUpdatePopupConfig {
    static constexpr const char *DefaultUpdateButtonText = "آپدیت", *DefaultDismissButtonText = "باشه";
    std::string Title, TitleImageUrl, Content, UpdateButtonText, DismissButtonText;
    template <class V> void Fields(V& v) {
        v("title", Title), v("title_image_url", TitleImageUrl), v("content", Content),
            v("update_button_text", UpdateButtonText);
        v("dismiss_button_text", DismissButtonText);
    }
    static AppUpdatePopupConfig Current;
};
inline AppUpdatePopupConfig AppUpdatePopupConfig::Current;

}  // namespace app
