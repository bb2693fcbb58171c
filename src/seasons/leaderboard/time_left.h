#pragma once
#include "foundation/util/date_time.h"

namespace seasons {

/// What is left of a time, for the countdowns. A time that is over is all zeros.
struct TimeLeft {
    explicit TimeLeft(foundation::TimeSpan span);
    static TimeLeft Until(foundation::DateTime end);
    /// Two Persian digits each.
    std::vector<std::string> Texts() const;
    int days, hours, minutes;
};

}  // namespace seasons
