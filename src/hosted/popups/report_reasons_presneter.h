#pragma once
#include "engine/view/button.h"
#include "match/seats/report/in_game_report_view.h"
#include "matchside/reports/report_data.h"

namespace hosted {

/// A reason to tick in a report.
class ReportReasonsPresneter final : public engine::Component {
public:
    static const engine::TypeOf<ReportReasonsPresneter> type;
    using OnTicked = engine::Callback<void(int id, bool isSelected)>;

    /// Greyed out when the reason can't be selected.
    static ReportReasonsPresneter& Create(const matchside::ReportReasonDataModel& reason, engine::Node& parent,
                                          OnTicked onTicked);
    void OnSelectCheckBox();

private:
    engine::Ref<match::InGameProfileOptionView> view;
    int id_ = 0;
    bool reasonIsSelected_ = false;
    OnTicked onTicked_;
};

/// Keeps the ticked ids in a list of the owner, in the order of ticking.
ReportReasonsPresneter::OnTicked TickInto(engine::Object& owner, std::vector<int>& ids);
/// `name` is one of the ReportStaticStrings.
void ShowReportMessage(const std::string& name);

}  // namespace hosted
