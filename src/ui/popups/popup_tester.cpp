/*
 * Opens a popup by its class name; a name that is unknown or belongs to no BasePopup does nothing.
 */
#include "ui/popups/popup_tester.h"

#include "ui/popups/base_popup.h"

using namespace engine;

namespace ui {

const TypeOf<PopupTester> PopupTester::type{
    "Features.Core.PopupBase.PopupTester",
    {Field("popup", &PopupTester::popup), Operation("OpenPopup", &PopupTester::OpenPopup)}};

void PopupTester::OpenPopup() {
    if (const Type* wanted = Type::Find(popup); wanted && wanted->Is(BasePopup::type))
        foundation::Popups().OpenPopupUntyped(*wanted);
}

}  // namespace ui
