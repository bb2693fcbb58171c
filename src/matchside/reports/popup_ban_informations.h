#pragma once
#include "engine/view/graphics.h"
#include "matchside/reports/report_data.h"
#include "ui/popups/base_popup.h"

namespace matchside {

/// One reason, with the bans for its first three offences and for the last.
class BanTableRow final : public engine::Component {
public:
    static const engine::TypeOf<BanTableRow> type;
    void SetData(const ReportReasonDataModel& reason);
    /// In its largest unit: "۲ روز" for "2 12:00:00". A dash for less than a minute, and for what can't be read.
    static std::string SimplifiedDate(const std::string& duration);

private:
    engine::Ref<engine::Label> Title;
    engine::Ref<engine::Image> picture;
    std::vector<engine::Ref<engine::Label>> LevelsText;
};

/// The table of report reasons and their bans.
class Popup_BanInformations final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_BanInformations> type;
    /// Without reasons it shows those of configuration/default_report_reasons.json.
    void Setup(ReportReasons reasons);

private:
    engine::Ref<engine::Node> banTableRowParent;
};

}  // namespace matchside
