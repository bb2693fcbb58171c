/*
 * Turns distances down the content into row indices, and counts of left-out rows into spacer
 * heights.
 */
#include "ui/lists/row_window.h"

#include <algorithm>
#include <cmath>

namespace ui {

// With 100 rows of 90, a spacing of 10 and a start of 0, a viewport from 500 to 1000 gives rows 3
// to 12.
RowWindow RowGeometry::WindowFor(double top, double bottom) const {
    if (count < 1) return {};
    const auto rowAt = [&](double distance) { return std::floor((distance - start) / (rowHeight + spacing)); };
    const double first = std::clamp(rowAt(top) - kOverscan, 0.0, count - 1.0);
    const double last = std::clamp(rowAt(bottom) + kOverscan, first, count - 1.0);
    return {int(first), int(last)};
}

// Rows have one gap fewer than their number: 3 rows of 100 with a spacing of 10 take 320.
double RowGeometry::SpacerHeight(int rows) const { return rows < 1 ? 0 : (rowHeight + spacing) * rows - spacing; }

}  // namespace ui
