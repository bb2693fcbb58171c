/*
 * Registers the popup's type, with ClosePopup as an operation under that name.
 */
#include "lobby/home/popup_tutorial.h"

using namespace engine;

namespace lobby {

const TypeOf<Popup_Tutorial> Popup_Tutorial::type{
    "Features.HUD.Popup_Tutorial", {Base<ui::BasePopup>(), Operation("ClosePopup", &Popup_Tutorial::ClosePopup)}};

}  // namespace lobby
