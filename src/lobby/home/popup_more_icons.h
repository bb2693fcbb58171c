#pragma once
#include "ui/home/home_board.h"
#include "ui/popups/base_popup.h"

namespace lobby {

/// The icons for which the sides of the home page have no room.
class Popup_MoreIcons final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_MoreIcons> type;
    void Setup(const std::vector<ui::HomeIcon>& icons);

private:
    void Choose(const engine::Callback<void()>& action);

    engine::Ref<engine::Node> grid;
    bool chosen_ = false;
};

}  // namespace lobby
