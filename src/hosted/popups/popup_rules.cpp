#include "hosted/popups/popup_rules.h"

namespace hosted {

const engine::TypeOf<Popup_Rules> Popup_Rules::type{
    "Features.Gameplay.Popup_Rules",
    {engine::Base<ui::BasePopup>(), engine::Operation("ClosePopup", &Popup_Rules::ClosePopup)}};

}  // namespace hosted
