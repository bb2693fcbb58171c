#pragma once
#include "engine/view/toggle.h"
#include "ui/popups/base_popup.h"

namespace settings {

/// What the player can set, and the ways to support and credits.
class Popup_UserCostumeSettings_Settings final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_UserCostumeSettings_Settings> type;
    Popup_UserCostumeSettings_Settings& Setup();
    void SupportButton();
    void CreditButton();
    void OpenGameplayThemeInfoPopup();
    void OpenDeleteAccountURL();

private:
    engine::Task<> ChangeSearchable(bool wanted);
    engine::Ref<engine::Toggle> raviVoiceToggleButton, showRondamNameToggleButton, searchableToggleButton;
    engine::Ref<engine::Node> changeThemeGameplayButton, deleteAccountSection;
};

}  // namespace settings
