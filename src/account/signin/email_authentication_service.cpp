#include "account/signin/email_authentication_service.h"

#include <cstring>

#include "account/auth/complaint.h"
#include "account/auth/user_account_manager.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "net/http/main_server_request.h"
#include "ui/texts/message_popup_texts.h"

using namespace foundation;
using engine::Json;
using engine::Task;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace account {
namespace {

struct EmailRequest : net::GeneralPurposeMainServerRequest<net::NoData> {
    EmailRequest(const std::string& path, Json body) : Request(POST, path, std::move(body)) {}
};
struct EmailExistRequest : net::GeneralPurposeMainServerRequest<net::NoData> {
    explicit EmailExistRequest(const std::string& email)
        : Request(GET, Path("/api/player/exists/email/?email={}", email)) {}
};
struct VerifyEmailOtpChangeAccountRequest : net::GeneralPurposeMainServerRequest<Json> {
    VerifyEmailOtpChangeAccountRequest(const std::string& email, const std::string& otp)
        : Request(POST, "/api/player/signup/email/verify/", {{"email", email}, {"otp", otp}}) {}
};
/// The package for linking something, by its type on the server.
struct RegisterRewardRequest : net::GeneralPurposeMainServerRequest<Json> {
    explicit RegisterRewardRequest(int package)
        : Request(GET, Path("/api/reward/package/list_with_item/?type={}", package)) {}
};
constexpr int kEmailPackage = 23, kMobilePackage = 21;

/// Its first item. Throws when it has none.
RewardDto RewardIn(const Json& packages) {
    const Json& item = packages[0]["items"][0];
    const std::string name = item["currency"].Get("name", "");
    return {strcasestr(name.c_str(), "gem") ? RewardType::Gem : RewardType::Coin, item.Get("amount", 0)};
}

Task<bool> Fetch(int package, engine::Callback<void(RewardDto)> keep) {
    auto reply = co_await RegisterRewardRequest(package).Send();
    if (!reply) co_return false;
    try {
        keep(RewardIn(*reply));
    } catch (const std::exception&) {}  // there is none now: the one that is known stays
    co_return true;
}

}  // namespace

Task<bool> EmailAuthentication_Service::SendGettingRewardRequest() {
    auto email = Fetch(kEmailPackage, {this, [this](RewardDto reward) { EmailRewardDto = reward; }});
    auto mobile = Fetch(kMobilePackage, {this, [this](RewardDto reward) { MobileRewardDto = reward; }});
    const bool has_email = co_await email;
    co_return co_await mobile&& has_email;
}

Task<bool> EmailAuthentication_Service::DoesThisEmailExist(std::string emailAddress) {
    co_return (co_await EmailExistRequest(emailAddress).Send()).success;
}

Task<std::string> EmailAuthentication_Service::SendSyncEmailRequest(std::string emailAddress) {
    co_return Complaint(co_await EmailRequest("/api/player/sync_email/", {{"email", emailAddress}}).Send(), 409,
                        PopupTexts::message_emailAlreadyInUsed);
}

Task<std::string> EmailAuthentication_Service::SendVerifyOtpRequest(std::string emailAddress, std::string otpCode) {
    auto reply =
        co_await EmailRequest("/api/player/sync_email/verify/", {{"email", emailAddress}, {"otp", otpCode}}).Send();
    if (reply.success) Raise(analytics::OnUserRegisteredEmail(), this);
    co_return Complaint(reply, 403, PopupTexts::message_verifyOTPInvalid);
}

Task<bool> EmailAuthentication_Service::SendChangeEmailRequest(std::string emailAddress) {
    auto reply =
        co_await EmailRequest("/api/player/resend/email/", {{"email", emailAddress}, {"device_id", Data<DeviceID>()}})
            .Send();
    co_return reply.success;
}

Task<std::string> EmailAuthentication_Service::SendVerifyOtpChangeEmailRequest(std::string emailAddress,
                                                                               std::string otpCode) {
    auto reply = co_await VerifyEmailOtpChangeAccountRequest(emailAddress, otpCode).Send();
    if (!reply.success) co_return Complaint(reply, 403, PopupTexts::message_verifyOTPInvalid);
    if (!reply->Has("id")) co_return PopupTexts::title_CommonConfigGetFailed;  // this is no player
    ServiceLocator::Find<UserAccountManager>().SwitchAccount(*reply);
    SetData<IsUserAuthenticatedProperly>(1);
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToIntro();
    co_return "";
}

}  // namespace account
