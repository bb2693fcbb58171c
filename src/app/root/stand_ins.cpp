#include "app/root/stand_ins.h"

#include "app/startup/startup_needs.h"
#include "engine/app/app.h"
#include "engine/kernel/world.h"
#include "foundation/application/application_meta_data.h"
#include "foundation/application/feature_init_buffer.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace foundation;
using engine::Json;
using engine::Task;

const engine::TypeOf<matchside::Popup_RateApp> matchside::Popup_RateApp::type{"Features.RateApp.Popup_RateApp", {engine::Base<ui::BasePopup>()}};

namespace app {
namespace {

/// Reads what decides whether the game may start, and where the social server is.
struct Configuration final : engine::Object, StartupConfiguration {
    Task<net::RawReply> Load() override {
        auto reply = co_await net::GeneralPurposeMainServerRequest<Json>(net::BaseRequest::GET, "/api/common/configuration/").Send();
        if (reply) {
            const Json& all = (*reply)[0];
            minimum_ = all.Get("minimum_supported_bundle_version", -1);
            for (auto& entry : all["json_config"].Items())
                if (entry["name"] == Json("game_is_available")) {
                    FlagsHolder::IsGameAvailable = entry["config"].Get("is_available", true);
                    FlagsHolder::MaintenanceReason = entry["config"].Get("reason", "");
                }
            for (auto& server : all["servers"].Items())
                if (server["name"] == Json("socket")) SetData<SocketIP>(server.Get("url", ""));
        }
        co_return reply;
    }
    Task<bool> MustForceUpdate() override {
        using Texts = ui::MessagePopupTitleAndContentContainer;
        if (ServiceLocator::Find<ApplicationMetaDataContainer>().GetBundleVersion() >= minimum_) co_return false;
        auto update = ui::Popup_Message::Ask({.Title = Texts::title_ForceUpdate, .Content = Texts::message_ForceUpdate,
            .ConfirmButtonTitle = Texts::confirmButtonTitle_ForceUpdate});
        co_await update;
        co_return true;
    }
    int minimum_ = -1;
};

/// A guest by the device's id; the server finds one again that it knows.
struct GuestSignIn final : engine::Object, StartupSignIn {
    Task<> AuthenticateUser() override {
        while (true) {
            auto guest = co_await net::GeneralPurposeMainServerRequest<Json>(net::BaseRequest::POST, "/api/player/signup/guest/",
                {{"device_id", Data<DeviceID>()}, {"current_market", "Website"}, {"current_bundle", "1"}}).Send();
            if (guest) {
                SetData<AccessToken>((*guest)["credentials"].Get("access", ""));
                SetData<ID>((*guest)["id"].Text());
                SetData<ProfileName>(guest->Get("profile_name", ""));
                co_return;
            }
            using Texts = ui::MessagePopupTitleAndContentContainer;
            auto again = ui::Popup_Message::Ask({.Title = Texts::title_AuthenticationFailed, .Content = Texts::message_AuthenticationFailed,
                .ConfirmButtonTitle = Texts::confirmButtonTitle_AuthenticationFailed, .CancelButtonTitle = Texts::CancelButtonTitle_AuthenticationFailed});
            if (!co_await again) engine::App::Quit();
        }
    }
    void ReportMarket() override {}
};

/// Changes scenes without any show.
struct PlainSceneController final : engine::Object, SceneController {
    PlainSceneController() {
        engine::World::Get().scene_loaded.Add(this, [this](std::string scene) { if (scene == "Meta") Raise(MetaSceneWasLoaded(), this); });
    }
    void RequestToChangeScene(const std::string& name) override { if (engine::World::Get().Knows(name)) engine::World::Get().Load(name); }
    void RequestToChangeSceneToMeta(bool autoStartMatch) override {
        FlagsHolder::MustFindMatchAutomatically = autoStartMatch;
        FlagsHolder::IsMainMenuLoaded = false;
        RequestToChangeScene("Meta");
    }
    void RequestToEnterMetaFromStartup() override { if (engine::World::Get().ActiveScene() != "Meta") RequestToChangeSceneToMeta(false); }
    void RequestToChangeSceneToGamePlay() override { RequestToChangeScene("ServerAuthoritativeGameplay"); }
    void RequestToChangeSceneToIntro() override { RequestToChangeScene("Intro"); }
    void RequestToChangeSceneToSplashScreen() override { RequestToChangeScene("SplashScreen"); }
    void RequestToChangeSceneToSignupSigninFlow() override { RequestToChangeScene("PhoneSignupVerification"); }
    void RequestToChangeSlideToMetaHome(bool) override {}
    void ChangeSceneToMetaAfterGameplaySession(bool, bool autoStartMatch) override { RequestToChangeSceneToMeta(autoStartMatch); }
    void ChangeMetaNavigationToHome(bool, bool) override {}
    void ChangeSceneToMetaAfterGameplayPhoton(bool) override { RequestToChangeSceneToMeta(false); }
};

/// An empty home screen.
struct EmptyHome final : engine::Component {
    static const engine::TypeOf<EmptyHome> type;
    void OnStart() override {
        Raise(MainMenuLoaded_GameStartupEvent(), this);
        FlagsHolder::IsMainMenuLoaded = true;
    }
};
const engine::TypeOf<EmptyHome> EmptyHome::type{"EmptyHome", {}};

}  // namespace

Task<bool> NothingToLoadYet() {
    for (auto key : {"shopConfiguration", "shopCommonConfiguration", "sponsorAds", "matchTypeDiscountData", "seasonpass", "starterpack",
                     "specialOfferData", "advancesupporter", "xp"})
        ServiceLocator::Find<FeatureInitBufferService>().MarkReady(key);
    co_return true;
}

void InstallStandIns() {
    ServiceLocator::Register(engine::Make<Configuration>());
    ServiceLocator::Register(engine::Make<GuestSignIn>());
    ServiceLocator::Register(engine::Make<PlainSceneController>());
    ServiceLocator::Register(engine::Make<inbox::AdvanceInboxActivationService>());
    ServiceLocator::Register(engine::Make<inbox::AdvanceInboxPopupFlowService>());
    ServiceLocator::Register(engine::Make<matchside::ReportManager>());
    ServiceLocator::Register(engine::Make<matchside::RateAppHandler>());
}

}  // namespace app
