#include "account/install.h"

#include "account/auth/authentication_method_repository_service.h"
#include "account/auth/user_account_manager.h"
#include "account/lookup/player_profile_getter_request_service.h"
#include "account/progress/signup_funnel.h"
#include "account/progress/xp_system_manager.h"
#include "account/signin/email_authentication_service.h"
#include "account/user/chat_phone_number_restriction_activation_service.h"
#include "account/user/user_model_container.h"
#include "foundation/application/feature_setup.h"

namespace account {

using namespace foundation;

void Install() {
    AddBuildSettings<UserAccountBuildOptions>("user_account");
    AddServices<AuthenticationMethodRepositoryService, XpSystemManager, UserModelContainer, UserAccountManager>();
    AddServices<SignupFunnel, EmailAuthentication_Service>();
    AddServices<PlayerProfileGetterRequesterImplementation,
                PlayerProfileGetterWithOrganizationIdRequesterImplementation>();
    AddScene("PhoneSignupVerification");

    AddSwitch<ChatPhoneNumberRestrictionActivationService>(&CommonConfigDto::IsChatPhoneNumberRestrictionActive);
    AddConfigurationReader([](const CommonConfigDto& config) {
        auto& methods = ServiceLocator::Find<AuthenticationMethodRepositoryService>();
        methods.AddAuthenticationMethods(config.AuthenticationMethods);
    });

    // After a failure the rewards of the build hold.
    AddStartupTask(
        {.name = "GetLoginReward", .run = Run<&EmailAuthentication_Service::SendGettingRewardRequest>, .attempts = 1});
    AddStartupTask({.name = "GetUserModelData", .run = Run<&UserModelContainer::SendUserDataGetterRequest>});
    AddStartupTask({.name = "GetXpLevelData", .run = Run<&XpSystemManager::GetXpLevelDataFromServer>});
}

}  // namespace account
