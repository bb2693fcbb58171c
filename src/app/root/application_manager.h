#pragma once
#include "foundation/screens/popup_and_state_manager.h"
#include "net/socket/socket_io_manager.h"

namespace app {

/// The root of the game: made once, by the first intro scene, it sets up all services and outlives every scene. It is
/// also the popup and state manager, and watches the scenes for it.
class ApplicationManager final : public foundation::AbstractGameSpecificPopupAndStateManager,
                                 public foundation::Service {
public:
    static const engine::TypeOf<ApplicationManager> type;
    static inline std::string server;  // the main server's address, if not the build's own

    void OnCreate() override;
    /// Whether that scene is a match.
    static bool IsGameplayScene(const std::string& sceneName);
    /// What a new player may see before all else.
    static bool IsFirstRunPopup(const engine::Type* popup);

private:
    void OnSceneLoaded(const std::string& scene) override;
    void AssignCanvases();
    std::string previousSceneName;
};

}  // namespace app
