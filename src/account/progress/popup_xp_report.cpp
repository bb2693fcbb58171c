/*
 * Fills the popup with one row for each act and a row for their sum. Setup builds the rows from a
 * template under the content node and adds up the amounts as it goes, so 30 and 20 give a total of
 * 50. Call it once for each popup, since rows already there are kept.
 */
#include "account/progress/popup_xp_report.h"

#include "engine/kernel/template.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace account {

const TypeOf<XpReportRowPresentation> XpReportRowPresentation::type{
    "XpReportRowPresentation",
    {Field("act", &XpReportRowPresentation::act), Field("maturity", &XpReportRowPresentation::maturity)}};
const TypeOf<Popup_XpReport> Popup_XpReport::type{
    "Popup_XpReport",
    {Base<ui::BasePopup>(), Field("totalXpReportRowPresentation", &Popup_XpReport::totalXpReportRowPresentation),
     Field("content", &Popup_XpReport::content)}};

Popup_XpReport& Popup_XpReport::Setup(const std::vector<XpOutcomeData>& outcomeData) {
    int total = 0;
    for (auto& [act, maturity] : outcomeData) {
        auto& row = Templates::Build<XpReportRowPresentation>(*content);
        row.act->SetText(act);
        row.maturity->SetText(ui::NumberText(maturity));
        total += maturity;
    }
    totalXpReportRowPresentation->maturity->SetText(ui::NumberText(total));
    return *this;
}

}  // namespace account
