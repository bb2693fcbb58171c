#include "app/startup/game_startup_flow_handler.h"

#include "account/auth/account_requests.h"
#include "account/signin/new_signup_and_signin_controller.h"
#include "app/scenes/startup_progress.h"
#include "engine/app/app.h"
#include "engine/device/device.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/strings.h"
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
#include "foundation/util/retry_pause.h"
#include "foundation/util/utility.h"
#include "inbox/messages/advance_inbox_activation_service.h"
#include "inbox/screens/advance_inbox_popup_flow_service.h"
#include "matchside/opinion/popup_rate_app.h"
#include "matchside/opinion/rate_app_handler.h"
#include "matchside/reports/report_manager.h"
#include "net/address/server_uri_retriever_service.h"
#include "net/cache/feature_version_container_service.h"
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

constexpr double kLongestRetrySeconds = 60;

bool IsInStartupScene() {
    const std::string& scene = engine::World::Get().ActiveScene();
    return scene == "Intro" || scene == "SubIntro" || scene == "PhoneSignupVerification";
}

void ShowGameIsDown() {
    auto& popup = Popup_Message::Show({.Title = PopupTexts::title_gameIsDown,
                                       .Content = PopupTexts::message_gameIsDown,
                                       .Kind = ui::DialogKind::Connection,
                                       .ConfirmButtonTitle = PopupTexts::confirmButton_gameIsDown,
                                       .ConfirmButtonAction = [] { engine::App::Quit(); },
                                       .MustDisableBackgroundButton = true});
    popup.WithDetails(PopupTexts::detailsHeader_MaintenanceReason, FlagsHolder::Get().MaintenanceReason);
    popup.DisableBackButton();
}

bool IsRestricted() {
    auto* service = ServiceLocator::TryFind<RestrictionService>();
    return service && service->IsRestricted();
}

/// Done when the player has confirmed it, or when it is gone in any other way. It waits for its turn as long as its
/// owner lives.
engine::Task<> ShowNotice(const MessagePopupFromServer& notice, engine::Object& owner) {
    engine::Completion<> confirmed;
    Popups().EnqueuePopup<Popup_Message>(
        PopupQueuePriority::ServerMessage,
        {&owner, [notice, confirmed](Popup_Message& popup) {
             popup.Setup({.Title = notice.title,
                          .Content = notice.message,
                          .ConfirmButtonTitle = engine::IsBlank(notice.confirmButtonText)
                                                    ? ui::DialogDto().ConfirmButtonTitle
                                                    : notice.confirmButtonText,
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

GameStartupFlowHandler::GameStartupFlowHandler() {
    Listen<GameOpened_GameStartupEvent>(this, &GameStartupFlowHandler::OnGameOpened);
    Listen<AuthenticatedSuccessfully_GameStartupEvent>(this, &GameStartupFlowHandler::OnAuthenticatedSuccessfully);
    Listen<MainMenuLoaded_GameStartupEvent>(this, &GameStartupFlowHandler::OnMainMenuLoaded);
    Listen<UserProfileWasUpdated>(this, &GameStartupFlowHandler::ShowRatePopupIfNeeded);
}

void GameStartupFlowHandler::OnGameOpened() {
    StartupProgress::Get().Report(StartupStage::Connecting);
    if (!std::exchange(_didCheckReachability, true) && net::NetworkAvailability::IsOffline()) {
        LogInfo("[GameStartupFlowHandler]: No network at startup.");
        return ShowPopUpIfRequestFailed();
    }
    attempt_.End();
    hasConfiguration_ = false;
    if (hasServerTime_) {
        LogWarning("[GameStartupFlowHandler]: OnGameOpened re-entered; skipping the server time request.");
    } else {
        timeSync_.End();
        SyncServerTime().StopWith(timeSync_);
    }
    RunAttempt().StopWith(attempt_);
}

/// Ends when the device's clock has moved against the frame loop's: the player has set it, or the phone has slept.
static engine::Task<> UntilClockMoves() {
    constexpr double kToleranceSeconds = 2, kPauseSeconds = 5;
    const auto lead = [] { return double(engine::UnixMillis()) / 1000 - engine::Loop::Get().real.now; };
    for (const double before = lead(); std::abs(lead() - before) < kToleranceSeconds;)
        co_await engine::RealSeconds(kPauseSeconds);
}

/// Asks until the server has told its time, however far the game is by then, and again when the clock has moved. The
/// player hears only of the first failure, and only while the start still waits for the configuration.
engine::Task<> GameStartupFlowHandler::SyncServerTime() {
    bool isFirst = true;
    for (RetryPause pause(kLongestRetrySeconds);; co_await pause.Next()) {
        auto reply = co_await GetServerTimeRequest().Send();
        if (reply && reply->time > 0) {
            Utility::SetServerTime(reply->time);
            hasServerTime_ = true;
            co_await UntilClockMoves();
            pause = RetryPause(kLongestRetrySeconds);
            continue;
        }
        LogWarning("[GameStartupFlowHandler]: Server time GET request failed. =>{}", reply.text);
        if (std::exchange(isFirst, false) && !reply && !hasConfiguration_) OnStartupRequestFailed(reply);
    }
}

engine::Task<> GameStartupFlowHandler::RunAttempt() {
    try {
        if (!co_await LoadConfiguration()) co_return;
        if (!FlagsHolder::Get().IsGameAvailable) co_return ShowGameIsDown();
        co_await ServiceLocator::Find<StartupConfiguration>().HandleForceUpdateIfItsNeccessary();
        co_await DisplayPopupsFor(MessagePopupFromServerPlace::Startup, attempt_);
        co_await SignIn();
        CollectDataFromServer();
        SignalIntroLoadingReady();
    } catch (const engine::Cancelled&) {
        throw;
    } catch (...) {
        engine::LogException("[GameStartupFlowHandler]");
        ShowPopUpIfRequestFailed();
    }
}

engine::Task<bool> GameStartupFlowHandler::LoadConfiguration() {
    StartupTimeline::Begin("Net.FeatureVersions");
    auto versions = co_await net::RequestToGetFeatureVersions();
    StartupTimeline::End("Net.FeatureVersions");
    if (versions) ServiceLocator::Find<net::FeatureVersionContainerService>().Initialize(*versions);
    Raise(analytics::SplashScreenFunnel(), this);
    engine::Device::Get().KeepAwake(true);

    StartupTimeline::Begin("Net.CommonConfig");
    auto reply = co_await ServiceLocator::Find<StartupConfiguration>().Load();
    if (!reply.success) {
        LogWarning("[GameStartupFlowHandler]: Common config GET request failed. =>{}", reply.text);
        OnStartupRequestFailed(reply);
        co_return false;
    }
    StartupTimeline::End("Net.CommonConfig");
    hasConfiguration_ = true;
    // An open error popup can only be about the time, which is asked for again in the background.
    if (auto* popup = std::exchange(errorPopup_, nullptr).Get()) popup->Close();
    co_return true;
}

engine::Task<> GameStartupFlowHandler::SignIn() {
    StartupTimeline::Begin("Net.Authenticate");
    StartupProgress::Get().Report(StartupStage::SigningIn);
    const auto controller = engine::Make<account::NewSignupAndSigninController>();
    co_await controller->AuthenticateUser();
    StartupTimeline::End("Net.Authenticate");
}

void GameStartupFlowHandler::OnAuthenticatedSuccessfully() {
    LogInfo("[GameStartupFlowHandler]: OnAuthenticatedSuccessfully: Authenticated successfully");
    auto& build = ServiceLocator::Find<ApplicationMetaDataContainer>();
    account::SetMarketRequest(engine::EnumName(build.GetMarketType()), build.GetBundleVersion()).SendRequest();
    CollectDataFromServer();
    SignalIntroLoadingReady();
}

/// The home scene does not wait for the data: its features show theirs when it comes.
void GameStartupFlowHandler::CollectDataFromServer() {
    StartupProgress::Get().Report(StartupStage::LoadingData);
    Raise(analytics::OnStartLoadingBar(), this);
    StartupTimeline::Begin("Tasks.Fanout");
    dataCollector->ExecuteTasks();
}

void GameStartupFlowHandler::SignalIntroLoadingReady() {
    StartupTimeline::Mark("Flow.IntroLoadingReady");
    Raise(GameIsLoadedAndReady(), this);
    Raise(analytics::LoadingBarCompleteFunnel(), this);
    analytics::FtueFunnel::OnLoadingComplete();
    if (IsInStartupScene()) ServiceLocator::Find<SceneController>().RequestToEnterMetaFromStartup();
}

void GameStartupFlowHandler::OnStartupRequestFailed(const net::RawReply& reply) {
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
    if (std::exchange(_isRecoveringFromUnreachableHost, true)) co_return;
    auto address = co_await ServiceLocator::Find<net::ServerUriRetrieverService>().GetNewAvailableUri();
    _isRecoveringFromUnreachableHost = false;
    if (!IsInStartupScene()) co_return;  // the old address has worked after all
    if (!address) {
        ShowPopUpIfRequestFailed();
        co_return;
    }
    ServiceLocator::Find<net::ServerConnection>().SetUrl(*address);
    TryAgain();
}

void GameStartupFlowHandler::ShowPopUpIfRequestFailed() {
    if (errorPopup_ || !IsInStartupScene()) return;
    Raise(analytics::OnGettingDataError("CommonConfigCollection"), this);
    const bool offline = net::NetworkAvailability::IsOffline();
    errorPopup_ = &Popup_Message::Show(
        {.Title = offline ? PopupTexts::title_internetIsntConnected : PopupTexts::title_CommonConfigGetFailed,
         .Content = offline ? PopupTexts::message_internetIsntConnected : PopupTexts::message_CommonConfigGetFailed,
         .Kind = ui::DialogKind::Connection,
         .Leaves = ui::DialogAnswer::Cancel,
         .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_CommonConfigGetFailed,
         .CancelButtonTitle = PopupTexts::CancelButtonTitle_CommonConfigGetFailed,
         .ConfirmButtonAction = {this, &GameStartupFlowHandler::TryAgain},
         .CancelButtonAction = [] { engine::App::Quit(); },
         .MustDisableBackgroundButton = true});
    errorPopup_->DisableBackButton();
    if (offline || !hasConfiguration_) TryAgainOnceReachable(*errorPopup_).Forget();
}

/// Waits for the network, or else for the configuration, without which no start gets further.
engine::Task<> GameStartupFlowHandler::TryAgainOnceReachable(Popup_Message& notice) {
    RetryPause pause(kLongestRetrySeconds);
    for (bool isReachable = false; !isReachable;) {
        const bool wasOffline = net::NetworkAvailability::IsOffline();
        co_await (wasOffline ? engine::RealSeconds(1) : pause.Next());
        if (wasOffline) {
            isReachable = !net::NetworkAvailability::IsOffline();
        } else {
            const net::RawReply reply = co_await ServiceLocator::Find<StartupConfiguration>().Load();
            isReachable = reply.success;
        }
    }
    if (errorPopup_.Get() != &notice) co_return;  // it is closing
    TryAgain();
    notice.Close();
}

/// Whoever closes the notice finds out whether it still holds.
engine::Task<> GameStartupFlowHandler::ShowMaintenance(std::string reason) {
    if (errorPopup_) co_return;
    errorPopup_ = &ui::MaintenancePopup::Show(reason);
    const auto notice = errorPopup_.Life();
    co_await errorPopup_->Answer().Finished();
    if (errorPopup_.Life() == notice) TryAgain();
}

void GameStartupFlowHandler::TryAgain() {
    errorPopup_ = nullptr;
    OnGameOpened();
}

engine::Task<> GameStartupFlowHandler::DisplayPopupsFor(MessagePopupFromServerPlace place, engine::Object& owner) {
    for (auto& notice : std::vector(ServiceLocator::Find<StartupConfiguration>().popupsList)) {
        if (notice.place != place) continue;
        co_await ShowNotice(notice, owner).Finished();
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
    engine::Node& home = engine::World::Get().Root();  // after a match they begin anew
    DisplayPopupsFor(MessagePopupFromServerPlace::MainMenu, home).StopWith(home);
}

void GameStartupFlowHandler::ShowRatePopupIfNeeded() {
    const bool isKnown = Data<PlayerWinsAsCity>() >= 0 && Data<PlayerWinsAsVavuz>() >= 0;
    if (!isKnown || engine::World::Get().ActiveScene() != "Meta") return;
    if (!PlayerSessionSegment::Get().IsReturningFromMatch || IsRestricted()) return;
    const int wins = Data<PlayerWinsAsCity>() + Data<PlayerWinsAsVavuz>();
    if (!ServiceLocator::Find<matchside::RateAppHandler>().MustShowRatePopupForWins(wins)) return;
    Popups().EnqueuePopup<matchside::Popup_RateApp>(
        PopupQueuePriority::RateApp,
        {this,
         [wins](matchside::Popup_RateApp&) {
             ServiceLocator::Find<matchside::RateAppHandler>().TagMilestonePrompted(wins);
             Popups().SetQueueGroupLimit(PopupQueueGroups::Offers, 0);  // they come with the next visit
         }},
        true);
}

}  // namespace app
