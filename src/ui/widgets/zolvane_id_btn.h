#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// Copies the player ID that a label shows. Its button runs it: `"Button": {"click": "Execute"}`.
class ZolvaneIdBtn final : public engine::Component {
public:
    static const engine::TypeOf<ZolvaneIdBtn> type;
    engine::Ref<engine::Label> idText;                        // may have a caption before the ID
    std::string IdCopied = "toast_messages.ZolvaneIdCopied";  // the key of the confirmation

    void Execute();
};

}  // namespace ui
