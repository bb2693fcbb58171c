// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/type.h"

namespace ui {

/// For developers: its operation `OpenPopup` opens the popup class that `popup` names.
class PopupTester final : public engine::Component {
public:
    static const engine::TypeOf<PopupTester> type;
    std::string popup;
    void OpenPopup();
};

}  // namespace ui
