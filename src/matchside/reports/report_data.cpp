/*
 * Joins a report's reasons and keeps track of which seats each reason has been used against.
 */
#include "matchside/reports/report_data.h"

#include "engine/kernel/enums.h"

namespace matchside {

std::vector<int> ReportDataModel::GetAllReasons() const {
    std::vector<int> all = approvedReasons;
    all.insert(all.end(), unprovenReasons.begin(), unprovenReasons.end());
    return all;
}

// A reason that hasn't been recorded yet is open for every seat.
bool ReportReasonSavedData::Allows(ReportCode code, int seat) const {
    const auto seats = reasons.find(engine::EnumName(code));
    return seats == reasons.end() || std::ranges::count(seats->second, seat) == 0;
}

// A seat may be added twice under one reason, which changes nothing, since Allows only asks
// whether it is there.
void ReportReasonSavedData::Add(const std::vector<int>& codes, int seat) {
    for (int code : codes)
        reasons[engine::EnumName(ReportCode(code))].push_back(seat);
}

}  // namespace matchside
