#include "lobby/matchmaking/back_home.h"

#include "foundation/application/scene_controller.h"
#include "ui/popups/popup_message.h"

namespace lobby {

void GoBackHome() { foundation::ServiceLocator::Find<foundation::SceneController>().ChangeMetaNavigationToHome(false, false); }

void SendBackHome(const std::string& title, const std::string& text) {
    auto& popup = ui::Popup_Message::Show({.Title = title, .Content = text, .ConfirmButtonAction = [] { GoBackHome(); },
        .MustDisableBackgroundButton = true});
    popup.DisableBackButton();
}

}  // namespace lobby
