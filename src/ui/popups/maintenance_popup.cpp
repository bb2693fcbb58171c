#include "ui/popups/maintenance_popup.h"

#include "engine/kernel/strings.h"
#include "foundation/settings/flags_holder.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;

namespace ui {

Popup_Message& MaintenancePopup::Show(const std::string& serverMessage) {
    using PopupTexts = MessagePopupTitleAndContentContainer;
    auto& popup =
        Popup_Message::Show({.Title = PopupTexts::title_ServerUpdating, .Content = PopupTexts::message_ServerUpdating});
    popup.DisableBackgroundClose();
    popup.DisableBackButton();
    return popup.WithDetails(
        PopupTexts::detailsHeader_MaintenanceReason,
        engine::IsBlank(serverMessage) ? foundation::FlagsHolder::Get().MaintenanceReason : serverMessage);
}

}  // namespace ui
