/*
 * Sets up the account side of the app for tests: the constructor registers settings, stored data
 * and services with the ServiceLocator, while http holds the scripted answers of the server. A
 * test gets a player either by scripting an answer made with Player and awaiting the sign-in, or
 * by calling SignIn, which caches the same object directly. Derived fixtures add their own
 * services with Service once this constructor has run.
 */
#pragma once
#include "account/auth/user_account_manager.h"
#include "account/progress/xp_system_manager.h"
#include "account/user/user_model_container.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/address/server_connection_configurer.h"
#include "test/support/fake_http.h"
#include "test/support/screen_test.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

namespace test {

/// A screen, a main server that answers by script, and all that belongs to the player's account. Nobody is signed in at
/// first:
///
///     http.On("POST", "/api/player/signup/guest/", Player(7));
///     Await(account->AuthenticateUser());
class AccountTest : public ScreenTest {
protected:
    static constexpr const char* kGuest = "/api/player/signup/guest/";
    static constexpr const char* kExists = "/api/player/exists/mobile/";
    static constexpr const char* kSigninCode = "/api/player/resend/mobile/";
    static constexpr const char* kVerify = "/api/player/signup/mobile/verify/";
    static constexpr const char* kWallet = "/api/player/wallet/";

    /// Notes where it was to go.
    struct Scenes final : engine::Object, foundation::SceneController {
        // Holds only the latest destination. The overrides with empty bodies leave it unchanged,
        // and both ways into the meta scene write "Meta", so a test can't tell those two apart
        // here.
        std::string went;
        void RequestToChangeScene(const std::string& name) override { went = name; }
        void RequestToChangeSceneToMeta(bool) override { went = "Meta"; }
        void RequestToChangeSlideToMetaHome(bool) override {}
        void RequestToEnterMetaFromStartup() override { went = "Meta"; }
        void RequestToChangeSceneToGamePlay() override {}
        void RequestToChangeSceneToIntro() override { went = "Intro"; }
        void RequestToChangeSceneToSplashScreen() override {}
        void RequestToChangeSceneToSignupSigninFlow() override { went = "PhoneSignupVerification"; }
        void ChangeSceneToMetaAfterGameplaySession(foundation::WayHome) override {}
        void ChangeMetaNavigationToHome(foundation::WayHome) override { went = "home"; }
        void ChangeSceneToMetaAfterGameplayPhoton(bool) override {}
    };

    AccountTest() {
        using foundation::ServiceLocator;
        // Has to come first, because Configure looks this manager up in the ServiceLocator. The
        // settings follow before the services they are meant for, and DataManager is registered
        // before the first SetData.
        auto& settings = Service<foundation::ConfigurationManager>();
        settings.Register<net::VornServerConnectionManager>(
            std::make_shared<net::ServerConnectionConfigurer>("https://main.example"));
        Configure<foundation::ApplicationMetaDataConfig>("application");
        Configure<account::UserAccountBuildOptions>("user_account");
        Service<foundation::DataManager>();
        foundation::SetData<foundation::IsGuestModeAvailable>(true);
        Service<net::VornServerConnectionManager>();
        Service<foundation::ApplicationMetaDataContainer>();
        Service<foundation::FeatureLevelCacheScheduler>();
        Service<foundation::FeatureInitBufferService>();
        Service<inventory::InventoryWalletContainer>();
        Service<inventory::WalletDataGetterRequestService>();
        Service<ui::LoadingOverlay>();
        Service<ui::ToastController>();
        Service<account::XpSystemManager>();
        // The three pointers refer to objects registered with the ServiceLocator; the fixture
        // doesn't delete them.
        me = &Service<account::UserModelContainer>();
        account = &Service<account::UserAccountManager>();
        scenes = &Service<Scenes>();
    }
    // Needs a registered ConfigurationManager. The file name is handed to a FileConfigurer for T,
    // so T decides which settings type the file fills.
    template <class T> static void Configure(const std::string& file) {
        auto& settings = foundation::ServiceLocator::Find<foundation::ConfigurationManager>();
        settings.Register<T>(std::make_shared<foundation::FileConfigurer<T>>(file));
    }
    // Makes a new T and registers it on each call, so it is meant for setting up; use
    // ServiceLocator::Find to reach a service that is already there.
    template <class T> static T& Service() { return foundation::ServiceLocator::Register(engine::Make<T>()); }

    /// The server's object of a player, with `more` laid over it.
    static engine::Json Player(int id, const engine::Json& more = engine::Json::Object()) {
        const std::string n = std::to_string(id);
        // Most values derive from the id, which lets tests predict them: player 7 has uuid "u7",
        // code "ZUV-7" and 700 coins. The mobile number is empty.
        engine::Json player{
            {"id", id},
            {"uuid", "u" + n},
            {"username", "g" + n},
            {"zolvane_id", "ZUV-" + n},
            {"profile_name", "Player " + n},
            {"mobile_number", ""},
            {"avatar", {{"current", "2"}}},
            {"cohort", {{"name", "a"}}},
            {"cup", 12},
            {"maturity", 0},
            {"credentials",
             {{"access", "access-" + n}, {"refresh", "refresh-" + n}, {"jwt", "jwt-" + n}, {"token", "password-" + n}}},
            {"wallet",
             engine::Json::Array({{{"currency", {{"id", 1}, {"type", 0}, {"name", "coin"}}}, {"amount", 100 * id}}})}};
        // Goes through the top-level names only, so a nested object in `more` has to be complete:
        // {"avatar", {{"current", "1"}}} is set as one value.
        for (auto& [name, value] : more.Members())
            player.Set(name, value);
        return player;
    }
    // Sends nothing through http, so tests that count requests start without one for signing in.
    void SignIn(int id, const engine::Json& more = engine::Json::Object()) {
        account::ProfileResponseDeserializer::CacheData(Player(id, more));
    }
    template <class T> T Await(const engine::Task<T>& task) { return Result(task); }

    // As a member it is constructed before the constructor's body runs, so it exists before the
    // first service is made.
    FakeHttp http;
    account::UserModelContainer* me;
    account::UserAccountManager* account;
    Scenes* scenes;
};

}  // namespace test
