#include "ui/popups/error_event_presentation_handler.h"

#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace ui {

ErrorEventPresentationHandler::ErrorEventPresentationHandler() {
    foundation::Listen<CouldntGetDataFromServerEvent>(this, [] {
        using PopupTexts = MessagePopupTitleAndContentContainer;
        Popup_Message::Show({.Title = PopupTexts::title_internetIsntConnected,
                             .Content = PopupTexts::message_internetIsntConnected,
                             .Kind = DialogKind::Connection})
            .DisableBackgroundClose()
            .DisableBackButton();
    });
}

}  // namespace ui
