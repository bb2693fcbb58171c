#pragma once
#include "matchside/tv/reduv_od_popup_view.h"

namespace matchside {

/// Opens the live-match list from its icon, and leads into the match that the player picks.
class ReduvOdPresenter final : public engine::Object {
public:
    /// Shows the icon on the home page, if the feature is on.
    void Initialize();
    /// Connects to the game server first. Closes the list if it is open.
    void OpenPopup();
    /// Opens the list as the player left it.
    void ReopenFromSpectate();

private:
    engine::Task<> ConnectAndShow();
    void ShowPopup();
    engine::Task<> OnWatch(std::string matchGuid);

    engine::Ref<ReduvOdPopupView> view_;
    bool isConnecting_ = false, isJoining_ = false;
};

}  // namespace matchside
