#pragma once
#include "engine/view/scroll_view.h"
#include "ui/popups/base_popup.h"

namespace account {

/// Experience that was gained by one act.
struct XpOutcomeData {
    std::string ActName;
    int Maturity = 0;
};

class XpReportRowPresentation final : public engine::Component {
public:
    static const engine::TypeOf<XpReportRowPresentation> type;
    engine::Ref<engine::Label> act, maturity;
};

/// What the player gained, act by act, and all together.
class Popup_XpReport final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_XpReport> type;
    Popup_XpReport& Setup(const std::vector<XpOutcomeData>& outcomeData);

private:
    engine::Ref<XpReportRowPresentation> totalXpReportRowPresentation;
    engine::Ref<engine::Node> content;
};

}  // namespace account
