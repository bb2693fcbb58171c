#pragma once
#include "engine/view/graphics.h"
#include "engine/view/pointer.h"

namespace ui {

/// Lies beside a rich label and opens the web address of a link that is tapped in it.
class RichTextLinkOpener final : public engine::Component, public engine::PressHandler {
public:
    static const engine::TypeOf<RichTextLinkOpener> type;
    engine::Ref<engine::Label> label;  // the one on the same node, unless set

    /// Only an absolute http or https address is one.
    static bool IsWebAddress(const std::string& address);

    void OnCreate() override;
    void OnClick(engine::Touch& touch) override;
};

}  // namespace ui
