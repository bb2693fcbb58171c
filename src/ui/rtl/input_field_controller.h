#pragma once
#include "engine/view/text_input.h"

namespace ui {

/// Lies beside a text input of several lines and keeps it as high as its text. The template `Input_Growing` has one.
class InputFieldController final : public engine::Component {
public:
    static const engine::TypeOf<InputFieldController> type;
    double padding = 0;    // above and below the text together
    double maxHeight = 0;  // from here on the text scrolls; 0 for no limit

    void AfterFrame(double) override { FixSize(); }

private:
    void FixSize();
};

}  // namespace ui
