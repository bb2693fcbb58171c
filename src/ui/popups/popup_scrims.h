#pragma once
#include "engine/kernel/node.h"

namespace foundation {
class Page;
}

namespace ui {

class BasePopup;

/// Keeps the screen behind the popups as dark as it is while one follows another. A popup that is covered fades out
/// just as the newer one's scrim comes, and comes back as that goes. Lies beside the popup manager.
class PopupScrims final : public engine::Component {
public:
    void AfterFrame(double) override;
    /// The newest that isn't closing, or null.
    static const foundation::Page* TopPopup();

private:
    static std::vector<BasePopup*> DimmingPopups();  // newest first
    double darkness_ = 0;                            // of the screen behind, from none to a whole scrim's
};

}  // namespace ui
