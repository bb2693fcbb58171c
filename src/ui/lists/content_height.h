#pragma once
#include "engine/view/layout.h"

namespace ui {

/// Makes a list in a popup as high as its rows, between two bounds; a longer one scrolls. It lies on a `ListView` or on
/// a bare scroll view: `"ContentHeight": {"greatest": 1090}`.
class ContentHeight final : public engine::LayoutElement {
public:
    static const engine::TypeOf<ContentHeight> type;
    void Measure() override;

private:
    double least = 128;  // of a single row
    double greatest = 1090;
    double withoutRows = 540;  // while a `ListView` loads, is empty or has failed
};

}  // namespace ui
