#pragma once

namespace ui {

/// The indices of the rows that a list has built, both ends included.
struct RowWindow {
    int first = 0;
    int last = -1;
    bool Contains(int index) const { return index >= first && index <= last; }
    bool operator==(const RowWindow&) const = default;
};

/// Where the equally high rows of a long list lie. Distances run down from the top edge of its content.
struct RowGeometry {
    static constexpr int kOverscan = 2;  // rows built beyond each edge of the viewport

    int count = 0;
    double start = 0;  // of the first row
    double rowHeight = 0;
    double spacing = 0;

    /// The rows to build for a viewport between these two distances.
    RowWindow WindowFor(double top, double bottom) const;
    /// The height of one spacer that stands in for so many rows.
    double SpacerHeight(int rows) const;
};

}  // namespace ui
