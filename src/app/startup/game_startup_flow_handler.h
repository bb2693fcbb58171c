#pragma once
#include "app/startup/game_startup_sequential_task_executor.h"
#include "app/startup/startup_needs.h"
#include "foundation/services/event_manager.h"
#include "ui/popups/popup_message.h"

namespace app {

/// Leads from the intro to the home scene: configuration, notices of the server, sign-in, data, home. Its one road is
/// Start(); whatever fails on it ends in a popup that offers another attempt.
class GameStartupFlowHandler final : public engine::Object,
                                     public foundation::Service,
                                     public foundation::EventListener {
public:
    GameStartupFlowHandler();
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    void OnGameOpened();
    engine::Task<> GetServerTime();
    engine::Task<> Start();
    void EnterHome();

    void OnStartupRequestFailed(const net::RawReply& reply);
    engine::Task<> RecoverFromUnreachableHost();
    void ShowPopUpIfRequestFailed();
    engine::Task<> ShowMaintenance(std::string reason);
    void TryAgain();

    engine::Task<> DisplayPopupsFor(MessagePopupFromServerPlace place);
    void OnMainMenuLoaded();
    void ShowRatePopupIfNeeded();

    engine::Own<GameStartupSequentialTaskExecutor> dataCollector = engine::Make<GameStartupSequentialTaskExecutor>();
    engine::Lifetime attempt_{this};  // a new attempt ends what is left of the one before
    engine::Ref<ui::Popup_Message> failure_;
    bool clockAsked_ = false, reachChecked_ = false, recovering_ = false;
};

}  // namespace app
