#pragma once
#include "app/startup/game_startup_sequential_task_executor.h"
#include "app/startup/startup_configuration.h"
#include "ui/popups/popup_message.h"

namespace app {

/// Leads from the intro to the home scene: configuration, notices of the server, sign-in, data, home. Whatever fails on
/// the way ends in a popup that offers another attempt. Once the player is past the start, it shows no such popup.
class GameStartupFlowHandler final : public engine::Object, public foundation::Service {
public:
    GameStartupFlowHandler();

private:
    void OnGameOpened();
    engine::Task<> SyncServerTime();
    engine::Task<> RunAttempt();
    engine::Task<bool> LoadConfiguration();
    engine::Task<> SignIn();
    void OnAuthenticatedSuccessfully();
    void CollectDataFromServer();
    void SignalIntroLoadingReady();

    void OnStartupRequestFailed(const net::RawReply& reply);
    engine::Task<> RecoverFromUnreachableHost();
    void ShowPopUpIfRequestFailed();
    engine::Task<> TryAgainOnceReachable(ui::Popup_Message& notice);
    engine::Task<> ShowMaintenance(std::string reason);
    void TryAgain();

    engine::Task<> DisplayPopupsFor(MessagePopupFromServerPlace place, engine::Object& owner);
    void OnMainMenuLoaded();
    void ShowRatePopupIfNeeded();

    engine::Own<GameStartupSequentialTaskExecutor> dataCollector = engine::Make<GameStartupSequentialTaskExecutor>();
    engine::Lifetime attempt_{this};  // a new attempt ends what is left of the one before
    engine::Lifetime timeSync_{this};
    engine::Ref<ui::Popup_Message> errorPopup_;
    bool hasServerTime_ = false;
    bool hasConfiguration_ = false;  // in this attempt
    bool _didCheckReachability = false;
    bool _isRecoveringFromUnreachableHost = false;
};

}  // namespace app
