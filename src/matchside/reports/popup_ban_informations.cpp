/*
 * Shows the report reasons as a table with a picture and the ban lengths of each. Setup sorts the
 * reasons it is given, or takes the configured defaults, and builds one BanTableRow per reason.
 * SetData fills the row's labels, using SimplifiedDate to reduce each duration text to a single
 * localized unit. Setup also sets IsSeenBanPopup, which ReportManager reads before it queues this
 * popup.
 */
#include "matchside/reports/popup_ban_informations.h"

#include <cstdio>

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace matchside {
namespace {

constexpr int kDaysInMonth = 30;

ReportReasons DefaultReportReasonsConfig() {
    return FromJson<ReportReasons>(foundation::ConfigurationFile("default_report_reasons")["reasons"]);
}

/// By the kind of ban that follows; the built-in reasons name none.
Sprite PictureOf(const ReportReasonDataModel& reason) {
    static const std::map<std::string, const char*> kPictures{
        {"insult", "sticker_angry"},   {"role_expose", "masks"},          {"toxic", "fire"},
        {"leave_game", "door"},        {"inappropriate_name", "id_card"}, {"wrong_age", "calendar"},
        {"unfair_judgement", "scales"}};
    // A punishment that isn't in the map gets the gavel.
    const auto picture = kPictures.find(reason.relatedPunishment);
    return Sprite::Named(picture == kPictures.end() ? "gavel" : picture->second);
}

std::string Amount(const std::string& unit, int count) { return Texts::Get("bans." + unit, {ui::NumberText(count)}); }

/// Runs in its own direction inside a text of another language.
std::string Isolated(const std::string& text) { return "\u2068" + text + "\u2069"; }

}  // namespace

const TypeOf<BanTableRow> BanTableRow::type{
    "Features.Report.BanTableRow",
    {Field("Title", &BanTableRow::Title), Field("picture", &BanTableRow::picture),
     Field("LevelsText", &BanTableRow::LevelsText)}};
const TypeOf<Popup_BanInformations> Popup_BanInformations::type{
    "Features.Report.Popup_BanInformations",
    {Base<ui::BasePopup>(), Field("banTableRowParent", &Popup_BanInformations::banTableRowParent)}};

void BanTableRow::SetData(const ReportReasonDataModel& reason) {
    Title->SetText(reason.title);
    picture->sprite = PictureOf(reason);
    const auto& levels = reason.punishmentlevel;
    // For "wrong_age" the description is put before each duration; other rows show the duration
    // alone.
    const std::string prefix = reason.relatedPunishment == "wrong_age" ? reason.description : "";
    for (std::size_t column = 0; column < std::min(LevelsText.size(), levels.size()); ++column) {
        // The last column shows the final level, whatever its position. With 4 columns and 6
        // levels, the row shows levels 1, 2, 3 and 6. With only 2 levels the loop ends after two
        // columns and the other labels keep their text.
        const Punishmentlevels& level = column + 1 == LevelsText.size() ? levels.back() : levels[column];
        const std::string duration = SimplifiedDate(level.block_duration);
        LevelsText[column]->SetText(prefix.empty() ? duration : prefix + Isolated(duration));
    }
}

std::string BanTableRow::SimplifiedDate(const std::string& duration) {
    int days = 0, hours = 0, minutes = 0;
    // A space marks a leading count of days: "2 12:00:00" gives 2 days and 12 hours, "05:30:00"
    // gives 5 hours and 30 minutes. Seconds aren't read. The widths in the formats bound the
    // digits, so the numbers fit an int.
    const bool hasDays = duration.find(' ') != std::string::npos;
    const bool isReadable = hasDays ? std::sscanf(duration.c_str(), "%6d %2d:%2d", &days, &hours, &minutes) == 3
                                    : std::sscanf(duration.c_str(), "%2d:%2d", &hours, &minutes) == 2;
    if (!isReadable) return "-";
    // Units are rounded down and the rest is dropped: 75 days become 2 months. Exactly 30 days are
    // still shown as days, and 31 become 1 month.
    if (days > kDaysInMonth) return Amount("months", days / kDaysInMonth);
    if (days > 0) return Amount("days", days);
    if (hours > 0) return Amount("hours", hours);
    return minutes > 0 ? Amount("minutes", minutes) : "-";
}

void Popup_BanInformations::Setup(ReportReasons reasons) {
    // Set however the popup was opened, so a player who opened the table by hand isn't shown it
    // again automatically.
    foundation::SetData<foundation::IsSeenBanPopup>(true);
    // Highest code first; reasons with equal codes keep the order they came in. The defaults
    // aren't sorted and appear in the order of their file.
    std::ranges::stable_sort(reasons, std::greater(), &ReportReasonDataModel::code);
    for (auto& reason : reasons.empty() ? DefaultReportReasonsConfig() : reasons)
        Templates::Build<BanTableRow>(*banTableRowParent).SetData(reason);
}

}  // namespace matchside
