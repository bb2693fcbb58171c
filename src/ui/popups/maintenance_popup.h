#pragma once
#include "ui/popups/popup_message.h"

namespace ui {

/// Tells the player that the servers are under maintenance.
struct MaintenancePopup {
    /// A blank message is replaced by the reason from the configuration, if there is one.
    static Popup_Message& Show(const std::string& serverMessage = "");
};

}  // namespace ui
