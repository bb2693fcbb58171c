#include "app/startup/game_startup_flow_handler.h"

#include "account/auth/user_account_manager.h"
#include "app/scenes/startup_progress.h"
#include "engine/app/app.h"
#include "engine/kernel/world.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inbox/advance_inbox_activation_service.h"
#include "inbox/advance_inbox_popup_flow_service.h"
#include "matchside/popup_rate_app.h"
#include "matchside/rate_app_handler.h"
#include "matchside/report_manager.h"
#include "net/address/server_uri_retriever.h"
#include "net/cache/feature_version_container.h"
#include "net/http/network_availability.h"
#include "net/http/server_connection.h"
#include "ui/popups/maintenance_popup.h"
#include "ui/texts/message_popup_texts.h"

namespace app {

using namespace foundation;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;
using ui::Popup_Message;

namespace {

struct GetServerTimeResponseData {
    std::int64_t time = 0;  // Unix seconds
    FIELDS(time)
};
struct GetServerTimeRequest : net::Request<GetServerTimeResponseData> {
    GetServerTimeRequest() : Request(GET, "/api/common/configuration/time") { WithoutToken(); }
};

bool IsRestricted() {
    auto* service = ServiceLocator::TryFind<RestrictionService>();
    return service && service->IsRestricted();
}

/// Over when the player has confirmed it, or when it is gone in any other way.
engine::Task<> Show(const MessagePopupFromServer& notice) {
    engine::Completion<> confirmed;
    Popups().EnqueuePopup<Popup_Message>(
        PopupQueuePriority::ServerMessage,
        {&Popups(), [notice, confirmed](Popup_Message& popup) {
             popup.Setup({.Title = notice.title,
                          .Content = notice.message,
                          .ConfirmButtonTitle = notice.confirmButtonText,
                          .ConfirmButtonAction = {&popup,
                                                  [halt = notice.shouldHaltGame, confirmed] {
                                                      if (halt)
                                                          engine::App::Quit();
                                                      else
                                                          confirmed.Set();
                                                  }},
                          .MustDisableBackgroundButton = true});
             popup.DisableBackButton();
         }});
    return confirmed.Result();
}

}  // namespace

GameStartupFlowHandler::GameStartupFlowHandler() { ServiceLocator::Find<EventManager>().Register(this); }

void GameStartupFlowHandler::OnEvent(const GameEvent& event, engine::Object*) {
    if (event.As<GameOpened_GameStartupEvent>()) OnGameOpened();
    if (event.As<AuthenticatedSuccessfully_GameStartupEvent>()) {
        ServiceLocator::Find<account::UserAccountManager>().ReportMarket();
        EnterHome();
    }
    if (event.As<MainMenuLoaded_GameStartupEvent>()) OnMainMenuLoaded();
    if (event.As<UserProfileWasUpdated>() && engine::World::Get().ActiveScene() == "Meta") ShowRatePopupIfNeeded();
}

void GameStartupFlowHandler::OnGameOpened() {
    StartupProgress::Get().Report(StartupStage::Connecting);
    if (!std::exchange(reachChecked_, true) && net::NetworkAvailability::IsOffline()) return ShowPopUpIfRequestFailed();
    attempt_.End();
    if (!std::exchange(clockAsked_, true)) GetServerTime().StopWith(attempt_);
    Start().StopWith(attempt_);
}

engine::Task<> GameStartupFlowHandler::GetServerTime() {
    auto reply = co_await GetServerTimeRequest().Send();
    if (reply)
        Utility::SetServerTime(reply->time);
    else
        OnStartupRequestFailed(reply);
}

engine::Task<> GameStartupFlowHandler::Start() {
    try {
        StartupTimeline::Begin("Net.FeatureVersions");
        auto versions = co_await net::RequestToGetFeatureVersions();
        StartupTimeline::End("Net.FeatureVersions");
        if (versions) ServiceLocator::Find<net::FeatureVersionContainerService>().Initialize(*versions);
        Raise(analytics::SplashScreenFunnel(), this);
        engine::Device::Get().KeepAwake(true);

        StartupTimeline::Begin("Net.CommonConfig");
        auto& configuration = ServiceLocator::Find<StartupConfiguration>();
        auto reply = co_await configuration.Load();
        if (!reply.success) {
            OnStartupRequestFailed(reply);
            co_return;
        }
        StartupTimeline::End("Net.CommonConfig");
        if (auto* failure = std::exchange(failure_, nullptr).Get())
            failure->Close();  // only the clock's, and that can wait

        if (!FlagsHolder::Get().IsGameAvailable) {
            auto& popup = Popup_Message::Show({.Title = PopupTexts::title_gameIsDown,
                                               .Content = PopupTexts::message_gameIsDown,
                                               .ConfirmButtonTitle = PopupTexts::confirmButton_gameIsDown,
                                               .ConfirmButtonAction = [] { engine::App::Quit(); },
                                               .MustDisableBackgroundButton = true});
            popup.WithDetails(PopupTexts::detailsHeader_MaintenanceReason, FlagsHolder::Get().MaintenanceReason)
                .DisableBackButton();
            co_return;
        }
        co_await configuration.HandleForceUpdateIfItsNeccessary();
        co_await DisplayPopupsFor(MessagePopupFromServerPlace::Startup);

        StartupTimeline::Begin("Net.Authenticate");
        StartupProgress::Get().Report(StartupStage::SigningIn);
        auto& account = ServiceLocator::Find<account::UserAccountManager>();
        co_await account.AuthenticateUser();
        account.ReportMarket();
        StartupTimeline::End("Net.Authenticate");
        EnterHome();
    } catch (const engine::Cancelled&) {
        throw;
    } catch (...) {
        engine::LogException("[GameStartupFlowHandler]");
        ShowPopUpIfRequestFailed();
    }
}

/// The home scene does not wait for the data: its features show theirs when it comes.
void GameStartupFlowHandler::EnterHome() {
    StartupProgress::Get().Report(StartupStage::LoadingData);
    Raise(analytics::OnStartLoadingBar(), this);
    dataCollector->ExecuteTasks();
    StartupTimeline::Mark("Flow.IntroLoadingReady");
    Raise(GameIsLoadedAndReady(), this);
    Raise(analytics::LoadingBarCompleteFunnel(), this);
    analytics::FtueFunnel::OnLoadingComplete();
    ServiceLocator::Find<SceneController>().RequestToEnterMetaFromStartup();
}

void GameStartupFlowHandler::OnStartupRequestFailed(const net::RawReply& reply) {
    LogWarning("[GameStartupFlowHandler]: " + reply.link + " failed. => " + reply.text);
    if (reply.text == "hostUnreachable")
        RecoverFromUnreachableHost().Forget();
    else if (reply.code == "maintenance_mode")
        ShowMaintenance(reply.detail).Forget();
    else
        ShowPopUpIfRequestFailed();
}

engine::Task<> GameStartupFlowHandler::RecoverFromUnreachableHost() {
    if (net::NetworkAvailability::IsOffline()) {
        ShowPopUpIfRequestFailed();
        co_return;
    }
    if (std::exchange(recovering_, true)) co_return;
    auto address = co_await ServiceLocator::Find<net::ServerUriRetrieverService>().GetNewAvailableUri();
    recovering_ = false;
    if (!address) {
        ShowPopUpIfRequestFailed();
        co_return;
    }
    ServiceLocator::Find<net::ServerConnection>().SetUrl(*address);
    TryAgain();
}

void GameStartupFlowHandler::ShowPopUpIfRequestFailed() {
    if (failure_) return;
    Raise(analytics::OnGettingDataError("CommonConfigCollection"), this);
    const bool offline = net::NetworkAvailability::IsOffline();
    failure_ = &Popup_Message::Show(
        {.Title = offline ? PopupTexts::title_internetIsntConnected : PopupTexts::title_CommonConfigGetFailed,
         .Content = offline ? PopupTexts::message_internetIsntConnected : PopupTexts::message_CommonConfigGetFailed,
         .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_CommonConfigGetFailed,
         .CancelButtonTitle = PopupTexts::CancelButtonTitle_CommonConfigGetFailed,
         .ConfirmButtonAction = {this, &GameStartupFlowHandler::TryAgain},
         .CancelButtonAction = [] { engine::App::Quit(); },
         .MustDisableBackgroundButton = true});
    failure_->DisableBackButton();
}

/// Whoever closes the notice finds out whether it still holds.
engine::Task<> GameStartupFlowHandler::ShowMaintenance(std::string reason) {
    if (failure_) co_return;
    failure_ = &ui::MaintenancePopup::Show(reason);
    const auto notice = failure_.Life();
    auto closed = failure_->Answer();
    co_await closed.Finished();
    if (failure_.Life() == notice) TryAgain();
}

void GameStartupFlowHandler::TryAgain() {
    failure_ = nullptr;
    clockAsked_ = false;
    OnGameOpened();
}

engine::Task<> GameStartupFlowHandler::DisplayPopupsFor(MessagePopupFromServerPlace place) {
    for (auto& notice : std::vector(ServiceLocator::Find<StartupConfiguration>().popupsList)) {
        if (notice.place != place) continue;
        auto confirmed = Show(notice);
        co_await confirmed.Finished();
    }
}

void GameStartupFlowHandler::OnMainMenuLoaded() {
    if (IsRestricted()) return;
    ServiceLocator::Find<inbox::AdvanceInboxActivationService>().Reevaluate();
    Popups().EnqueueAction(
        PopupQueuePriority::AdvanceInbox,
        {this, [this](std::function<void()> done) {
             ServiceLocator::Find<inbox::AdvanceInboxPopupFlowService>().ShowPendingPopups(
                 {this, [done] {
                      ServiceLocator::Find<matchside::ReportManager>().ShowBanPopupIFHasNotShowedYet();
                      done();
                  }});
         }});
    DisplayPopupsFor(MessagePopupFromServerPlace::MainMenu).Forget();
}

void GameStartupFlowHandler::ShowRatePopupIfNeeded() {
    if (!PlayerSessionSegment::Get().IsReturningFromMatch || IsRestricted()) return;
    const int wins = std::max(0, Data<PlayerWinsAsCity>()) + std::max(0, Data<PlayerWinsAsVavuz>());
    if (!ServiceLocator::Find<matchside::RateAppHandler>().MustShowRatePopupForWins(wins)) return;
    Popups().EnqueuePopup<matchside::Popup_RateApp>(
        PopupQueuePriority::RateApp,
        {this,
         [wins](matchside::Popup_RateApp& popup) {
             ServiceLocator::Find<matchside::RateAppHandler>().TagMilestonePrompted(wins);
             popup.Setup();
         }},
        true);
}

}  // namespace app
