#pragma once
#include "ui/popups/base_popup.h"

namespace rewards {

/// The popup with all achievements of the player whose profile is open. AchievementManager fills it.
class AchievementPageController final : public ui::BasePopup {
public:
    static const engine::TypeOf<AchievementPageController> type;
    void Setup(engine::Callback<void()> PrepareDoneCallback);
    void ClosePopup() { Close({}, 0.1f); }

    engine::Ref<engine::Node> ContentParent;  // holds the entries

private:
    engine::Ref<engine::Node> header;
};

}  // namespace rewards
