#include "account/auth/user_account_manager.h"

#include "account/auth/account_requests.h"
#include "account/auth/complaint.h"
#include "account/auth/one_time_codes.h"
#include "account/auth/player_record.h"
#include "account/signin/login_signup_errors.h"
#include "account/user/user_phone_number_checker_service.h"
#include "engine/app/app.h"
#include "engine/device/device.h"
#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/world.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/application/look_again.h"
#include "foundation/application/scene_controller.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inventory/loans/loan_item_expiration_registrar.h"
#include "net/http/refresh_token_request.h"
#include "net/http/send_once.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace account {

using namespace foundation;
using engine::Json;
using engine::Task;
using ui::Popup_Message;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

/// What to tell of a failure that only waiting or a new code can mend.
std::optional<ui::DialogDto> ExplanationOf(const net::RawReply& reply) {
    if (reply.status == kTooManyRequests || reply.code.starts_with("Request was throttled"))
        return ui::DialogDto{.Title = PopupTexts::title_SignupError,
                             .Content = PopupTexts::message_SignupError,
                             .Kind = ui::DialogKind::Error,
                             .ConfirmButtonTitle = PopupTexts::title_SignupErrorConfirmButtontitle};
    if (reply.code == "otp_expired")
        return ui::DialogDto{.Title = PopupTexts::title_VerifyOTPExpired,
                             .Content = PopupTexts::message_verifyOTPExpired,
                             .Kind = ui::DialogKind::Error,
                             .ConfirmButtonTitle = PopupTexts::buttonTitle_verifyOTPExpired};
    return std::nullopt;
}

bool SucceededOrExplained(const net::RawReply& reply) {
    LastComplaint::Get().text = ui::FailureText(reply);  // counts for a success, too, if that holds no player
    if (const auto explanation = ExplanationOf(reply)) ExplainFailure(*explanation);
    return reply.success;
}

constexpr auto kSignedOut = "Account.SignedOut";  // a preference, so that it outlives a restart
enum class SignedOut { Linked = 1, Guest = 2 };   // its values: what the account was

/// The name that belongs to the stored password. A number that still waits for its code is not the account's.
std::string SignInName() {
    const std::string& number = Data<MobileNumber>();
    if (Data<IsUserAuthenticatedProperly>() == 1 && !number.empty() && number == Data<SyncedMobile>()) return number;
    return Data<UserName>().empty() ? Data<DeviceID>() : Data<UserName>();
}

struct SignInPair {
    std::string name, password;
    FIELDS(name, password)
    bool operator==(const SignInPair&) const = default;

    static SignInPair Last() {
        const auto stored = Json::TryParse(Data<LastSignIn>());
        return stored && stored->IsMap() ? engine::FromJson<SignInPair>(*stored) : SignInPair();
    }
    void SaveAsLast() const { SetData<LastSignIn>(engine::ToJson(*this).Text()); }

    /// What may open the account, the likeliest first. A profile's response may have replaced the name or the password
    /// by something useless, and the name lies in a file of its own, which may be lost.
    static std::vector<SignInPair> Candidates() {
        const SignInPair last = Last();
        std::vector<SignInPair> pairs{{SignInName(), Data<PasswordToken>()}};
        for (const SignInPair& other : {SignInPair{last.name, Data<PasswordToken>()}, last})
            if (!other.name.empty() && !std::ranges::count(pairs, other)) pairs.push_back(other);
        return pairs;
    }
};

/// The player of a sign-in's response is the signed-in one from now on.
bool StorePlayer(const Json& player) {
    const PlayerRecord record = PlayerRecord::Read(player);
    if (record.Id.empty()) {
        LogWarning("[UserAccountManager]: The response to a sign-in holds no player.");
        return false;
    }
    if (!Data<ID>().empty() && record.Id != Data<ID>())
        ReplacePlayer(player);
    else
        ProfileResponseDeserializer::CacheData(player);
    ++ProfileChanges::Get().count;
    if (Data<LastSignIn>().empty()) SignInPair{SignInName(), Data<PasswordToken>()}.SaveAsLast();
    if (!record.MobileNumber.empty() || !record.Email.empty()) SetData<IsUserGuest>(false);
    engine::Preferences::Remove(kSignedOut);
    return true;
}

bool AcceptSignIn(const net::Reply<Json>& reply) { return SucceededOrExplained(reply) && StorePlayer(*reply); }

AuthenticationStatus StatusAfterFailure(const net::RawReply& reply) {
    return net::IsRefusal(reply) ? AuthenticationStatus::LoginFailed : AuthenticationStatus::Disconnected;
}

/// Without a stored password, a guest is made silently unless the player has signed out or guests are not allowed.
bool MustChooseWayIn() {
    return Data<PasswordToken>().empty() && (engine::Preferences::Has(kSignedOut) || !Data<IsGuestModeAvailable>());
}

/// Ends the sign-in that is running: the scene raises AuthenticatedSuccessfully_GameStartupEvent instead.
[[noreturn]] void LeaveForSigninScene() {
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToSignupSigninFlow();
    throw engine::Cancelled();
}

/// Whether the server has understood the sign-in and said no, so that the same password will hardly do better.
bool IsSignInRefusal(const net::RawReply& reply) {
    const bool isForbidden = reply.status == kForbidden && net::IsReasonedRefusal(reply);  // not by a proxy
    return reply.code == "user_not_found" || reply.code == "invalid_credentials" || reply.status == kUnauthorized ||
           isForbidden;
}

struct SignInAttempt {
    net::Reply<Json> reply;
    SignInPair pair = {};
};

/// After a refusal it tries whatever else may open the account.
Task<SignInAttempt> TryStoredPairs() {
    SignInAttempt attempt;
    for (const SignInPair& pair : SignInPair::Candidates()) {
        attempt = {co_await SignInWithUserNamePasswordRequest(pair.name, pair.password).Send(), pair};
        if (!IsSignInRefusal(attempt.reply)) break;
    }
    co_return attempt;
}

bool AcceptSignIn(const SignInAttempt& attempt) {
    if (!AcceptSignIn(attempt.reply)) return false;
    if (Data<PasswordToken>().empty()) SetData<PasswordToken>(attempt.pair.password);
    attempt.pair.SaveAsLast();
    return true;
}

/// The game may have been closed in the moment in which it had made the account, so nobody has heard of the new guest.
bool IsNamelessGuest() {
    return Data<ProfileName>().empty() && Data<SyncedMobile>().empty() && Data<SyncedEmail>().empty();
}

enum class SignInFault { NoAnswer, Refused, FullDisk };

/// True when the player wants to try again, or the network that was missing is back. The other button quits, or after a
/// refusal leads to another way in.
Task<bool> AskToTryAgain(SignInFault fault, net::RawReply reply = {}) {
    ui::DialogDto question{.Title = PopupTexts::title_AuthenticationFailed,
                           .Content = ui::FailureText(reply),
                           .Kind = ui::DialogKind::Connection,
                           .Leaves = ui::DialogAnswer::Cancel,
                           .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_AuthenticationFailed,
                           .CancelButtonTitle = PopupTexts::CancelButtonTitle_AuthenticationFailed,
                           .MustDisableBackgroundButton = true};
    if (fault == SignInFault::Refused) {
        question.Content = engine::Texts::Get("account.refused.message");
        question.CancelButtonTitle = engine::Texts::Get("account.refused.other_way");
    }
    if (fault == SignInFault::FullDisk) {
        question.Content = engine::Texts::Get("account.full_disk");
        question.Kind = ui::DialogKind::Error;
    }
    const auto answer = Popup_Message::Ask(question);
    auto& popup = *Popups().CurrentPopup();
    popup.DisableBackButton();
    const engine::Completion<> looksAgain;
    if (fault == SignInFault::NoAnswer) Listen<LookAgain>(&popup, [looksAgain] { looksAgain.Set(); });
    const bool isAnswered = co_await engine::WhenAny(answer, looksAgain.Result()) == 0;
    if (isAnswered) co_return co_await answer;
    popup.Close();
    co_return true;
}

[[noreturn]] void LeaveGame() {
    engine::App::Quit();
    throw engine::Cancelled();
}

/// A guest's account is found again only by what the device keeps, so that must be on the disk before there is one.
Task<> PrepareDeviceForGuest() {
    while (!engine::Device::Get().StoreId() || !engine::Secrets::Flush())
        if (!co_await AskToTryAgain(SignInFault::FullDisk)) LeaveGame();
}

}  // namespace

/// The server says what the player wears in place of an avatar whose loan is over.
static Task<> ReplaceLentAvatar(UserAccountManager& accounts) {
    constexpr double kClockToleranceSeconds = 2;  // the server's time is known only to the second
    co_await engine::RealSeconds(kClockToleranceSeconds);
    accounts.GetThisUserProfile().Forget();
}

UserAccountManager::UserAccountManager() {
    auto& build = ServiceLocator::Find<ApplicationMetaDataContainer>();
    marketType_ = engine::EnumName(build.GetMarketType());
    currentMarket_ = MarketCode(build.GetMarketType());
    bundle_ = build.GetBundleVersion();
    ServiceLocator::Find<ConfigurationManager>().Configure(options_);
    ServiceLocator::Find<EventManager>().Register(this);
}

void UserAccountManager::OnEvent(const GameEvent& event, engine::Object*) {
    auto* expired = event.As<net::AccessTokenExpiredEvent>();
    const bool canRenew = !Data<RefreshToken>().empty();  // else nobody is signed in
    if (expired && canRenew) RenewAndResend(expired->request).StopWith(session_);
    if (event.As<net::RefreshTokenExpiredEvent>() && !Data<PasswordToken>().empty()) AuthenticateUser().Forget();
    auto* loan = event.As<inventory::LoanItemExpiredEvent<LoanAvatarInventory>>();
    if (loan && loan->item.avatarId == Data<AvatarID>()) ReplaceLentAvatar(*this).StopWith(session_);
}

// Signing in and out

Task<> UserAccountManager::AuthenticateUser() {
    if (!signingIn_ || signingIn_->Done()) {
        signingIn_ = SignIn();
        signingIn_->StopWith(session_);
    }
    return *signingIn_;
}

Task<> UserAccountManager::SignIn() {
    if (MustChooseWayIn()) LeaveForSigninScene();
    authenticationStatus_ = AuthenticationStatus::NotLoggedIn;
    for (;;) {
        const bool isSignedIn = !Data<PasswordToken>().empty();
        LogInfo("[UserAccountManager]: Authenticating user - isSignedIn:{}", isSignedIn ? "True" : "False");
        LogInfo(isSignedIn
                    ? "[UserAccountManager]: Signin user - With UserName:" + Data<UserName>() + " , Password:<hidden>"
                    : "[UserAccountManager]: Signup user - With DeviceId:<hidden>");
        if (!isSignedIn) {
            SetData<AccessToken>("");  // if the server refused an old one, its renewal would wait for this very sign-up
            co_await PrepareDeviceForGuest();
        }
        const SignInAttempt attempt =
            isSignedIn ? co_await TryStoredPairs()
                       : SignInAttempt{co_await SignupGuestRequest(Data<DeviceID>(), currentMarket_, bundle_).Send()};
        // A failure is explained by the question below.
        if (attempt.reply && (isSignedIn ? AcceptSignIn(attempt) : EnterAsGuest(attempt.reply))) {
            if (isSignedIn && IsNamelessGuest()) WelcomeGuest(*attempt.reply.data);
            break;
        }
        if (!isSignedIn) Raise(SignupErrorShown(), this);
        const bool isRefused = isSignedIn && IsSignInRefusal(attempt.reply);
        if (co_await AskToTryAgain(isRefused ? SignInFault::Refused : SignInFault::NoAnswer, attempt.reply)) continue;
        if (!isRefused) LeaveGame();
        SignoutOfTheGame();
        throw engine::Cancelled();
    }
    if (HasUnfinishedSignup() && engine::World::Get().ActiveScene() == "Intro") LeaveForSigninScene();
}

Task<bool> UserAccountManager::SignupGuest() {
    authenticationStatus_ = AuthenticationStatus::NotLoggedIn;
    co_await PrepareDeviceForGuest();
    auto reply = co_await SignupGuestRequest(Data<DeviceID>(), currentMarket_, bundle_).Send();
    co_return EnterAsGuest(reply);
}

bool UserAccountManager::EnterAsGuest(const PlayerReply& reply) {
    if (!AcceptSignIn(reply)) return false;
    WelcomeGuest(*reply.data);
    return true;
}

void UserAccountManager::WelcomeGuest(const Json& player) {
    SetData<IsUserGuest>(true);
    Raise(GuestSignupSucceeded(player), this);
}

bool UserAccountManager::HasGuestAccount() {
    return Data<IsUserGuest>() || engine::Preferences::Int(kSignedOut) == int(SignedOut::Guest);
}

bool UserAccountManager::HasUnfinishedSignup() { return Data<IsUserOTPVerifiedButHaventEnteredInfoYet>() == 1; }

void UserAccountManager::SignoutOfTheGame() {
    const SignedOut account = HasGuestAccount() ? SignedOut::Guest : SignedOut::Linked;
    session_.End();
    ForgetPlayer();
    engine::Preferences::Set(kSignedOut, int(account));
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToIntro();
}

bool UserAccountManager::SwitchAccount(const Json& player) {
    if (!StorePlayer(player)) return false;
    session_.End();
    SetData<IsUserGuest>(false);
    return true;
}

Task<> UserAccountManager::RestartWithNewAccount() {
    constexpr double kLongestWait = 3;
    ServiceLocator::Find<ui::LoadingOverlay>().StopShowingLoadingOverlay();  // a running one would keep its text
    ui::Loading loading(engine::Texts::Get("linking.change.loading"));
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToIntro();
    const auto timeout = engine::RealSeconds(kLongestWait);
    while (engine::World::Get().ActiveScene() != "Intro" && !timeout.Done())
        co_await engine::NextFrame();
}

// A new access token for requests that were refused

Task<> UserAccountManager::RenewAndResend(std::shared_ptr<net::RefusedRequest> refused) {
    if (!renewing_ || renewing_->Done()) {
        renewing_ = RenewAccessToken();
        renewing_->StopWith(session_);
    }
    if (co_await *renewing_) refused->RetryRequest();
}

Task<bool> UserAccountManager::RenewAccessToken() {
    auto reply = co_await net::RefreshTokenRequest(Data<RefreshToken>(), Data<DeviceID>()).Send();
    if (reply && !reply->access.empty()) {
        SetData<AccessToken>(reply->access);
        co_await engine::RealSeconds(0.5);
        co_return true;
    }
    LogWarning("Refresh Failed: {}", reply ? "there is no token in the answer" : reply.text);
    const bool isOver = reply.detail == "Token is invalid or expired" || reply.code == "token_not_valid" ||
                        reply.code == "user_not_found";
    if (!isOver) co_return false;
    co_await AuthenticateUser();
    co_return true;
}

// Mobile numbers

Task<bool> UserAccountManager::SignupByMobile(std::string mobileNumber, std::string otpMode) {
    SetData<MobileNumber>(mobileNumber);
    authenticationStatus_ = AuthenticationStatus::NotLoggedIn;
    const auto reply =
        co_await SignupMobileRequest(mobileNumber, Data<DeviceID>(), otpMode, DeveloperCode(), marketType_, bundle_)
            .Send();
    OneTimeCodes::Get().NoteRequest(mobileNumber, reply);
    co_return SucceededOrExplained(reply);
}

Task<bool> UserAccountManager::SigninByMobile(std::string mobileNumber, std::string otpMode) {
    SetData<MobileNumber>(mobileNumber);
    authenticationStatus_ = AuthenticationStatus::NotLoggedIn;
    auto reply =
        co_await SigninMobileRequest(mobileNumber, Data<DeviceID>(), otpMode, DeveloperCode(), currentMarket_, bundle_)
            .Send();
    OneTimeCodes::Get().NoteRequest(mobileNumber, reply);
    co_return SucceededOrExplained(reply);
}

Task<bool> UserAccountManager::VerifyNormalAccountOTP(std::string phoneNumber, std::string otp) {
    auto reply =
        co_await SignupOrSigninMobileVerifyOTPRequest(phoneNumber, Data<DeviceID>(), otp, currentMarket_, bundle_)
            .Send();
    OneTimeCodes::Get().NoteVerification(phoneNumber, reply);
    const bool isVerified = SucceededOrExplained(reply) && SwitchAccount(*reply);
    authenticationStatus_ = isVerified ? AuthenticationStatus::LoggedIn : StatusAfterFailure(reply);
    if (!isVerified) co_return false;
    SetData<IsUserAuthenticatedProperly>(-1);
    co_return true;
}

bool UserAccountManager::CanResendCode(const std::string& mobileNumber) {
    if (Utility::GetCurrentUnixTime() <= Data<NextCodeResendTime>() && mobileNumber == Data<MobileNumber>())
        return false;
    SetData<NextCodeResendTime>(0);
    return true;
}

/// The response names the guest, but only the code signs in. When the answer to an earlier code was lost, the number is
/// linked already, and the device has no guest any more: then the code is sent as to any account.
Task<bool> UserAccountManager::SyncGuestMobileNumber(std::string mobileNumber, std::string otpMode) {
    constexpr int kNoGuest = 404;
    const auto reply =
        co_await SyncGuestMobileNumberRequest(mobileNumber, Data<DeviceID>(), otpMode, DeveloperCode()).Send();
    if (reply.status == kNoGuest) co_return co_await SignupByMobile(mobileNumber, otpMode);
    OneTimeCodes::Get().NoteRequest(mobileNumber, reply);
    co_return SucceededOrExplained(reply);
}

Task<bool> UserAccountManager::VerifyGuestOtp(std::string mobileNumber, std::string otp) {
    auto reply = co_await VerifyGuestOtpRequest(mobileNumber, Data<DeviceID>(), otp).Send();
    OneTimeCodes::Get().NoteVerification(mobileNumber, reply);
    const bool isVerified = AcceptSignIn(reply);
    if (!isVerified) authenticationStatus_ = StatusAfterFailure(reply);
    co_return isVerified;
}

Task<std::string> UserAccountManager::SendSyncMobileRequest(std::string mobileNumber, std::string otpMode) {
    co_return Complaint(co_await SyncMobileRequest(mobileNumber, otpMode).Send(), kConflict,
                        PopupTexts::message_mobileAlreadyInUsed);
}

Task<std::string> UserAccountManager::SendSyncMobileVerifyRequest(std::string mobileNumber, std::string otp) {
    auto reply = co_await SyncMobileVerifyRequest(mobileNumber, otp).Send();
    reply.success = reply.success && AcceptSignIn(reply);
    if (net::IsRefusal(reply) || net::IsOutcomeUnknown(reply)) reply.success = co_await HasLinked(mobileNumber);
    if (reply.success) UserPhoneNumberCheckerService::Get().MarkPhoneNumberAsSet();
    co_return Complaint(reply, kForbidden, PopupTexts::message_verifyOTPInvalid);
}

/// The server may spell a number without spaces and with the country's code, and an address in small letters.
Task<bool> UserAccountManager::HasLinked(std::string contact) {
    constexpr std::size_t kDigitsAfterPrefix = 10;
    std::erase(contact, ' ');
    if (!co_await GetThisUserProfile()) co_return false;
    const std::string number = Data<SyncedMobile>(), address = engine::Lower(Data<SyncedEmail>());
    const bool isNumber =
        number.size() >= kDigitsAfterPrefix && contact.ends_with(number.substr(number.size() - kDigitsAfterPrefix));
    const bool isLinked = isNumber || (!address.empty() && address == engine::Lower(contact));
    if (isLinked) SetData<IsUserGuest>(false);
    co_return isLinked;
}

Task<std::optional<bool>> UserAccountManager::DoesThisAccountExistWithMobile(std::string phoneNumber) {
    auto reply = co_await DoesAccountExistWithMobileRequest(phoneNumber).Send();
    co_return SucceededOrExplained(reply) ? std::optional(reply->doesItExist) : std::nullopt;
}

Task<std::optional<bool>> UserAccountManager::DoesThisAccountExistWithDeviceId(std::string deviceId) {
    auto reply = co_await DoesAccountExistWithDeviceIdRequest(deviceId).Send();
    co_return SucceededOrExplained(reply) ? std::optional(reply->doesItExist) : std::nullopt;
}

// Profiles

Task<net::RawReply> UserAccountManager::SaveProfile(Json changes) {
    const net::RawReply reply = co_await SaveProfileChanges(changes);
    AnnounceProfile(reply);
    co_return reply;
}

void UserAccountManager::AnnounceProfile(const net::RawReply& reply) {
    if (reply.success)
        Raise(UserProfileWasUpdated(), this);
    else
        LogWarning("[UserAccountManager]: {} failed: {}", reply.link, reply.text);
}

Task<bool> UserAccountManager::GetThisUserProfile() {
    const auto reply = co_await LoadOwnProfile();
    AnnounceProfile(reply);
    co_return bool(reply);
}

Task<net::RawReply> UserAccountManager::ChangeAvatarIDAndProfileName(std::string newProfileName,
                                                                     std::string newAvatarID) {
    Json changes = Json::Object();
    if (!newProfileName.empty()) changes.Set("profile_name", newProfileName);
    if (!newAvatarID.empty()) changes.Set("avatar", {{"current", newAvatarID}});
    return SaveProfile(changes);
}

Task<bool> UserAccountManager::ChangeUserProfileAgeRange(int ageRangeCode) {
    const net::RawReply reply = co_await SaveProfile({{"age_range", ageRangeCode}});
    co_return reply.success;
}

Task<net::RawReply> UserAccountManager::SendEditProfileNameRequest(std::string profileName) {
    const net::RawReply reply = co_await SaveProfileName(std::move(profileName));
    AnnounceProfile(reply);
    co_return reply;
}

Task<net::Reply<GetEditProfileNameCostResponseData>> UserAccountManager::SendGetChangeProfileRequest() {
    return GetEditProfileNameCostRequest().Send();
}

Task<std::optional<OtherUserProfileDataStructure>> UserAccountManager::GetOtherUserProfile(
    std::string id, bool mustShowLoadingOverlay) {
    auto& cache = ServiceLocator::Find<FeatureLevelCacheScheduler>();
    const std::string key = "other_profile_cache" + id;
    if (auto kept = cache.ShouldUseCachedDataAndIfYesIncludeDataInResponse(key))
        if (auto json = Json::TryParse(*kept)) co_return engine::FromJson<OtherUserProfileDataStructure>(*json);
    std::optional<ui::Loading> loading;
    if (mustShowLoadingOverlay) loading.emplace(engine::Texts::Get("busy.profile"));
    auto reply = co_await GetOtherUserProfileInfoRequest(id).Send();
    if (!reply) co_return std::nullopt;
    cache.ScheduleCacheWithATimespan(std::chrono::hours(2), key, engine::ToJson(reply->structure).Text());
    co_return reply->structure;
}

}  // namespace account
