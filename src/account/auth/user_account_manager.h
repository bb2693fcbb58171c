#pragma once
#include "account/auth/profile_requests.h"
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"

namespace account {

/// What the build sets, in configuration/user_account.json.
struct UserAccountBuildOptions {
    bool mustIncludeFakeOtpUrl = false;  // of development builds: codes are not sent, the server accepts fakeOtp
    std::string fakeOtp;
    FIELDS(mustIncludeFakeOtpUrl, fakeOtp)
};

/// For those who follow how new players come in.
struct SignupErrorShown : foundation::GameEvent {};
struct GuestSignupSucceeded : foundation::GameEvent {
    explicit GuestSignupSucceeded(engine::Json player) : player(std::move(player)) {}
    engine::Json player;  // the server's response
};

enum class AuthenticationStatus { LoggedIn, NotLoggedIn, LoginFailed, Disconnected, None };

/// The player's account. Screens await its calls; true means that the server did it:
///
///     auto loading = ui::Loading();
///     if (co_await account.SignupByMobile(number, OtpMode(method))) ShowCodeStep();
///
/// What the response says about the player is stored by then. An expired sign-in is renewed, and what was
/// refused for it sent again, without anybody's doing.
class UserAccountManager final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    UserAccountManager();

    /// Signs in with the account of this device, or makes a guest of a new player. Done when the player is signed in: a
    /// failure is shown here, and the player tries again or leaves. A call meanwhile shares the running sign-in.
    engine::Task<> AuthenticateUser();
    /// Signs in to the guest account of this device, which is made if there is none.
    engine::Task<bool> SignupGuest();
    /// LoggedIn only after a code was verified in this run. Disconnected when the server didn't say whether the last
    /// one was right.
    AuthenticationStatus GetAuthenticationStatus() const { return authenticationStatus_; }
    /// Whether the player is a guest, or was one when signing out: the server still has that account for this device.
    static bool HasGuestAccount();
    /// Whether the code of a new account was verified and its profile is still missing.
    static bool HasUnfinishedSignup();
    /// Forgets the player and restarts the start-up; a guest's account stays with the device. Raise UserLogout first.
    void SignoutOfTheGame();
    /// Puts the account of a sign-in's response in the place of this one, of which nothing stays on the device. False,
    /// and nothing changes, when the response holds no player.
    bool SwitchAccount(const engine::Json& player);
    /// After a switch: runs the start-up again, so that every feature loads the new account's data.
    engine::Task<> RestartWithNewAccount();

    // A mobile number proves who the player is, by a one-time code.
    engine::Task<bool> SignupByMobile(std::string mobileNumber, std::string otpMode);
    engine::Task<bool> SigninByMobile(std::string mobileNumber, std::string otpMode);
    /// Signs in. An account that was here before leaves the device.
    engine::Task<bool> VerifyNormalAccountOTP(std::string phoneNumber, std::string otp);

    // A guest or another player adds a number to the account.
    engine::Task<bool> SyncGuestMobileNumber(std::string mobileNumber, std::string otpMode);
    engine::Task<bool> VerifyGuestOtp(std::string mobileNumber, std::string otp);
    /// These two give the error to show; empty after a success.
    engine::Task<std::string> SendSyncMobileRequest(std::string mobileNumber, std::string otpMode);
    engine::Task<std::string> SendSyncMobileVerifyRequest(std::string mobileNumber, std::string otp);
    /// Asks whether the number or address belongs to this account. After a refused code: the answer that accepted it
    /// may have got lost, and the code is spent.
    engine::Task<bool> HasLinked(std::string contact);

    /// Nothing when the request failed.
    engine::Task<std::optional<bool>> DoesThisAccountExistWithMobile(std::string phoneNumber);

    // The own profile. All raise UserProfileWasUpdated.
    engine::Task<bool> GetThisUserProfile();
    engine::Task<net::RawReply> ChangeAvatarIDAndProfileName(std::string newProfileName,
                                                             std::string newAvatarID);  // empty ones stay
    engine::Task<bool> ChangeUserProfileAgeRange(int ageRangeCode);                     // 1 under age, 2 of age
    /// Paid for at most once: after a lost answer it asks for the name.
    engine::Task<net::RawReply> SendEditProfileNameRequest(std::string profileName);
    engine::Task<net::Reply<GetEditProfileNameCostResponseData>> SendGetChangeProfileRequest();
    engine::Task<net::RawReply> SignUpUserNameProfile(std::string profileName) {
        return SendEditProfileNameRequest(std::move(profileName));
    }
    engine::Task<net::RawReply> SignUpUserAvatarProfile(std::string avatarId) {
        return ChangeAvatarIDAndProfileName("", std::move(avatarId));
    }

    /// Another player's, kept for two hours.
    engine::Task<std::optional<OtherUserProfileDataStructure>> GetOtherUserProfile(std::string id,
                                                                                   bool mustShowLoadingOverlay = false);

    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

    // Kept for others
    bool IsUserLoggedIn() const { return authenticationStatus_ == AuthenticationStatus::LoggedIn; }
    void SetMustIncludeFakeOTP(bool must) { options_.mustIncludeFakeOtpUrl = must; }
    static bool CanResendCode(const std::string& mobileNumber);
    /// Nothing when the request failed.
    engine::Task<std::optional<bool>> DoesThisAccountExistWithDeviceId(std::string deviceId);

private:
    using PlayerReply = net::Reply<engine::Json>;
    engine::Task<> SignIn();
    bool EnterAsGuest(const PlayerReply& reply);
    void WelcomeGuest(const engine::Json& player);
    engine::Task<> RenewAndResend(std::shared_ptr<net::RefusedRequest> refused);
    engine::Task<bool> RenewAccessToken();
    engine::Task<net::RawReply> SaveProfile(engine::Json changes);
    void AnnounceProfile(const net::RawReply& reply);
    std::string DeveloperCode() const { return options_.mustIncludeFakeOtpUrl ? options_.fakeOtp : ""; }

    UserAccountBuildOptions options_;
    std::string marketType_, currentMarket_;
    int bundle_ = 0;
    engine::Lifetime session_{this};  // of one account: its end stops what would bring that back
    std::optional<engine::Task<>> signingIn_;
    std::optional<engine::Task<bool>> renewing_;
    AuthenticationStatus authenticationStatus_ = AuthenticationStatus::None;
};

}  // namespace account
