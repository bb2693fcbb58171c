/*
 * Sends the requests of the two e-mail flows, linking an address and going over to another
 * account, and fetches the rewards for linking. Each flow first asks for a code and then verifies
 * it. These methods return the text to show the player, and a verification that worked returns an
 * empty one. Linking changes the stored player data only after its verification has succeeded.
 * Going over notes both replies in OneTimeCodes, switches the account and then restarts with it.
 */
#include "account/signin/email_authentication_service.h"

#include "account/auth/complaint.h"
#include "account/auth/one_time_codes.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/login_signup_errors.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "net/http/refusal.h"

using namespace foundation;
using engine::Json;
using engine::Task;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace account {
namespace {

struct EmailExistRequest : net::Request<> {
    explicit EmailExistRequest(const std::string& email)
        : Request(GET, Path("/api/player/exists/email/?email={}", email)) {}
};
struct SyncEmailRequest : net::Request<> {
    explicit SyncEmailRequest(const std::string& email)
        : Request(POST, "/api/player/sync_email/", {{"email", email}}) {}
};
struct SyncEmailVerifyRequest : net::Request<> {
    SyncEmailVerifyRequest(const std::string& email, const std::string& otp)
        : Request(POST, "/api/player/sync_email/verify/", {{"email", email}, {"otp", otp}}) {}
};
struct ChangeAccountByEmailRequest : net::Request<> {
    explicit ChangeAccountByEmailRequest(const std::string& email)
        : Request(POST, "/api/player/resend/email/", {{"email", email}, {"device_id", Data<DeviceID>()}}) {}
};
// Reads the reply as Json, unlike the requests above, because SwitchAccount needs its content.
struct VerifyEmailOtpChangeAccountRequest : net::Request<Json> {
    VerifyEmailOtpChangeAccountRequest(const std::string& email, const std::string& otp)
        : Request(POST, "/api/player/signup/email/verify/",
                  {{"email", email}, {"otp", otp}, {"device_id", Data<DeviceID>()}}) {}
};

struct RewardPackage {
    struct Item {
        int Amount = 0;
        std::string Currency;
        FIELDS(kSnakeCase, kLenient, Amount, (Currency, "currency.name"))
    };
    std::vector<Item> Items;
    FIELDS(kSnakeCase, Items)
};
struct RegisterRewardRequest : net::Request<std::vector<RewardPackage>> {
    explicit RegisterRewardRequest(int packageType)
        : Request(GET, Path("/api/reward/package/list_with_item/?type={}", packageType)) {}
};
constexpr int kEmailPackage = 23;
constexpr int kMobilePackage = 21;

/// Stores the first item of a package. Without one, the known reward stays.
Task<LoadOutcome> FetchReward(int packageType, engine::Callback<void(RewardDto)> store) {
    auto reply = co_await RegisterRewardRequest(packageType).Send();
    if (!reply) co_return net::OutcomeOf(reply);
    // An empty list is no failure: the outcome is true, and store isn't called.
    if (reply->empty() || reply->front().Items.empty()) co_return true;
    const RewardPackage::Item& item = reply->front().Items.front();
    // The name decides, in upper or lower case: "Gems" counts as gems, and a name without "gem" as
    // coins.
    const bool isGem = engine::Lower(item.Currency).find("gem") != std::string::npos;
    store({isGem ? RewardType::Gem : RewardType::Coin, item.Amount});
    co_return true;
}

}  // namespace

Task<LoadOutcome> EmailAuthentication_Service::SendGettingRewardRequest() {
    auto email = FetchReward(kEmailPackage, {this, [this](RewardDto reward) { EmailRewardDto = reward; }});
    auto mobile = FetchReward(kMobilePackage, {this, [this](RewardDto reward) { MobileRewardDto = reward; }});
    // Both are awaited before either outcome is looked at, so a failed e-mail reward doesn't keep
    // the mobile one from being stored.
    const LoadOutcome emailReward = co_await email;
    const LoadOutcome mobileReward = co_await mobile;
    // A failure of the e-mail reward is reported first; otherwise the mobile one decides. The
    // result is good only if both are.
    co_return emailReward ? mobileReward : emailReward;
}

Task<bool> EmailAuthentication_Service::DoesThisEmailExist(std::string emailAddress) {
    auto reply = co_await EmailExistRequest(emailAddress).Send();
    // False covers every failed request, so it doesn't prove that the address is unknown.
    co_return reply.success;
}

Task<std::string> EmailAuthentication_Service::SendSyncEmailRequest(std::string emailAddress) {
    auto reply = co_await SyncEmailRequest(emailAddress).Send();
    // A conflict gets its own text, that the address is in use already.
    co_return Complaint(reply, kConflict, PopupTexts::message_emailAlreadyInUsed);
}

Task<std::string> EmailAuthentication_Service::SendVerifyOtpRequest(std::string emailAddress, std::string otpCode) {
    auto reply = co_await SyncEmailVerifyRequest(emailAddress, otpCode).Send();
    // The server may have linked the address although this reply doesn't say so, for instance when
    // the answer to an earlier try was lost. The account itself is therefore asked, and its answer
    // replaces the reply's success.
    if (net::IsRefusal(reply) || net::IsOutcomeUnknown(reply))
        reply.success = co_await ServiceLocator::Find<UserAccountManager>().HasLinked(emailAddress);
    if (!reply.success) co_return Complaint(reply, kForbidden, PopupTexts::message_verifyOTPInvalid);
    // From here on the link is certain. The stored address is also what marks the e-mail as done
    // in Popup_ChooseEmailOrMobile, and the player no longer counts as a guest.
    SetData<SyncedEmail>(emailAddress);
    ++ProfileChanges::Get().count;
    SetData<IsUserGuest>(false);
    Raise(analytics::OnUserRegisteredEmail(), this);
    co_return "";
}

Task<std::string> EmailAuthentication_Service::SendChangeEmailRequest(std::string emailAddress) {
    auto reply = co_await ChangeAccountByEmailRequest(emailAddress).Send();
    // Noted whether it worked or not, under the same address that the verification uses later.
    OneTimeCodes::Get().NoteRequest(emailAddress, reply);
    co_return Complaint(reply, kNotFound, engine::Texts::Get("linking.change.email_not_found"));
}

Task<std::string> EmailAuthentication_Service::SendVerifyOtpChangeEmailRequest(std::string emailAddress,
                                                                               std::string otpCode) {
    auto reply = co_await VerifyEmailOtpChangeAccountRequest(emailAddress, otpCode).Send();
    // Must stay ahead of MayBeSpent, which asks the same object about the same address.
    OneTimeCodes::Get().NoteVerification(emailAddress, reply);
    // Only a refusal can mean a spent code. Other failures, such as a lost connection, go on to
    // the general complaint below.
    const bool isSpent = net::IsRefusal(reply) && OneTimeCodes::Get().MayBeSpent(emailAddress);
    if (isSpent) co_return LoginSignupErrorMassages::OTPSpent;
    if (!reply.success) co_return Complaint(reply, kForbidden, PopupTexts::message_verifyOTPInvalid);
    auto& account = ServiceLocator::Find<UserAccountManager>();
    // If the switch fails, the method ends here, with neither the sign-in flag set nor a restart.
    if (!account.SwitchAccount(*reply)) co_return PopupTexts::title_CommonConfigGetFailed;
    SetData<IsUserAuthenticatedProperly>(1);
    // The flag is set before the restart, and the caller gets the empty text only once
    // RestartWithNewAccount has ended.
    co_await account.RestartWithNewAccount();
    co_return "";
}

}  // namespace account
