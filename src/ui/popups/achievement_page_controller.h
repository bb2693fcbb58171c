#pragma once
#include "ui/popups/base_popup.h"

namespace ui {

/// The service that loads the achievements and fills the open AchievementPageController with them.
struct AchievementSource : foundation::Service {
    virtual void StartShowingAchievment() = 0;
};

/// The popup with all achievements of the player whose profile is open.
class AchievementPageController final : public BasePopup {
public:
    static const engine::TypeOf<AchievementPageController> type;
    void Setup(engine::Callback<void()> PrepareDoneCallback);
    void ClosePopup() { Close({}, 0.1f); }

    engine::Ref<engine::Node> ContentParent;  // holds the entries

private:
    engine::Ref<engine::Node> header;
};

}  // namespace ui
