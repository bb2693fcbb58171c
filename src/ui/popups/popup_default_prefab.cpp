#include "ui/popups/popup_default_prefab.h"

using namespace engine;

namespace ui {

const TypeOf<Popup_DefaultPrefab> Popup_DefaultPrefab::type{
    "Features.Core.PopupBase.Popup_DefaultPrefab",
    {Base<BasePopup>(), Operation("ClosePopup", &Popup_DefaultPrefab::ClosePopup)}};

}  // namespace ui
