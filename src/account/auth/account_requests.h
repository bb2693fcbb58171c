#pragma once
#include "engine/kernel/enums.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"
#include "net/http/main_server_request.h"

/// The main server's requests for accounts. Most responses are the player's own object, see player_object.h; the
/// account manager sends all of these but those for profiles.
namespace account {

using engine::Json;
using AccountRequest = net::GeneralPurposeMainServerRequest<Json>;

/// How the server's accounts name the store of a build.
inline std::string MarketCode(foundation::MarketType market) {
    return market == foundation::MarketType::Bazaar ? "ZUV-ZAZE" : engine::EnumName(market);
}

// New accounts, and the way back into an old one
struct SignupGuestRequest : AccountRequest {
    SignupGuestRequest(std::string deviceId, std::string currentMarket, int currentBundle)
        : Request(POST, "/api/player/signup/guest/",
                  {{"device_id", deviceId}, {"current_market", currentMarket}, {"current_bundle", currentBundle}}) {}
};
struct SignInWithUserNamePasswordRequest : AccountRequest {
    SignInWithUserNamePasswordRequest(std::string userName, std::string password)
        : Request(POST, "/api/player/signin/username/", {{"username", userName}, {"password", password}}) {
        WithoutToken();
    }
};
struct SigninGuestWithPasswordTokenRequest : AccountRequest {
    SigninGuestWithPasswordTokenRequest(std::string deviceId, int currentMarket, int currentBundle,
                                        std::string passwordToken)
        : Request(POST, "/api/player/signin/guest/",
                  {{"device_id", deviceId},
                   {"password", passwordToken},
                   {"current_market", currentMarket},
                   {"current_bundle", currentBundle}}) {}
};
struct SigninWithMobilePasswordTokenRequest : AccountRequest {
    SigninWithMobilePasswordTokenRequest(std::string mobileNumber, std::string password, std::string version,
                                         std::string deviceId, std::string zone, int marketBundleId)
        : Request(POST, "/api/player/signin/mobile/",
                  {{"mobile_number", mobileNumber},
                   {"password", password},
                   {"device_id", deviceId},
                   {"bundle_id", marketBundleId}}) {
        WithoutToken();
        NeverResendAsLast();
        if (!version.empty()) AppendHeader("version", version);
        if (!zone.empty()) AppendHeader("zone", zone);
    }
};

// One-time codes. `otpMode` is the way that the code takes, see OtpMode.
struct SendCodeRequest : AccountRequest {
    /// With a developer's code the server sends none, and accepts that one.
    SendCodeRequest(std::string path, std::string developerCode, Json body)
        : Request(POST, net::WithQuery(path, {{"fake", developerCode}}), std::move(body)) {}
};
struct SignupMobileRequest : SendCodeRequest {
    SignupMobileRequest(std::string mobileNumber, std::string deviceId, std::string otpMode, std::string developerCode,
                        std::string currentMarket, int currentBundle, std::string path = "/api/player/signup/mobile/")
        : SendCodeRequest(path, developerCode,
                          {{"mobile_number", mobileNumber},
                           {"device_id", deviceId},
                           {"otp_mode", otpMode},
                           {"current_market", currentMarket},
                           {"current_bundle", currentBundle}}) {}
};
struct SigninMobileRequest : SignupMobileRequest {
    SigninMobileRequest(std::string mobileNumber, std::string deviceId, std::string otpMode, std::string developerCode,
                        std::string currentMarket, int currentBundle)
        : SignupMobileRequest(mobileNumber, deviceId, otpMode, developerCode, currentMarket, currentBundle,
                              "/api/player/resend/mobile/") {}
};
struct SignupOrSigninMobileVerifyOTPRequest : AccountRequest {
    SignupOrSigninMobileVerifyOTPRequest(std::string mobileNumber, std::string deviceId, std::string otp,
                                         std::string marketType, int currentBundle)
        : Request(POST, "/api/player/signup/mobile/verify/",
                  {{"mobile_number", mobileNumber},
                   {"device_id", deviceId},
                   {"otp", otp},
                   {"current_market", marketType},
                   {"current_bundle", currentBundle}}) {}
};

// A guest keeps the account and gets a mobile number for it
struct SyncGuestMobileNumberRequest : SendCodeRequest {
    SyncGuestMobileNumberRequest(std::string mobileNumber, std::string deviceId, std::string otpMode,
                                 std::string developerCode)
        : SendCodeRequest("/api/player/guest/sync/", developerCode,
                          {{"device_id", deviceId}, {"mobile_number", mobileNumber}, {"otp_mode", otpMode}}) {}
};
struct VerifyGuestOtpRequest : AccountRequest {
    VerifyGuestOtpRequest(std::string phoneNumber, std::string deviceId, std::string otp)
        : Request(POST, "/api/player/signup/mobile/guest_verify/",
                  {{"mobile_number", phoneNumber}, {"device_id", deviceId}, {"otp", otp}}) {}
};
struct SyncMobileRequest : AccountRequest {
    SyncMobileRequest(std::string mobileNumber, std::string otpMode)
        : Request(POST, "/api/player/sync-mobile-number/", {{"mobile_number", mobileNumber}, {"otp_mode", otpMode}}) {}
};
struct SyncMobileVerifyRequest : AccountRequest {
    SyncMobileVerifyRequest(std::string mobileNumber, std::string otpCode)
        : Request(POST, "/api/player/sync-mobile-number-verify/", {{"mobile_number", mobileNumber}, {"otp", otpCode}}) {
    }
};

/// Whether somebody has an account with that number, or on that device.
struct DoesAccountExistResponseData {
    bool doesItExist = false;
    FIELDS((doesItExist, "detail"))
};
struct DoesAccountExistWithMobileRequest : net::GeneralPurposeMainServerRequest<DoesAccountExistResponseData> {
    explicit DoesAccountExistWithMobileRequest(std::string phoneNumber)
        : Request(GET, Path("/api/player/exists/mobile/?mobile_number={}", phoneNumber)) {}
};
struct DoesAccountExistWithDeviceIdRequest : net::GeneralPurposeMainServerRequest<DoesAccountExistResponseData> {
    explicit DoesAccountExistWithDeviceIdRequest(std::string deviceId)
        : Request(GET, Path("/api/player/exists/device_id/?device_id={}", deviceId)) {}
};

/// Tells which store the build is from.
struct SetMarketRequest : net::GeneralPurposeMainServerRequest<net::NoData> {
    SetMarketRequest(std::string currentMarket, int currentBundle)
        : Request(POST, "/api/player/set_market/", {{"market", currentMarket}, {"bundle", currentBundle}}) {}
};

}  // namespace account
