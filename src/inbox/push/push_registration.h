#pragma once
#include "inbox/device/push_client.h"

namespace inbox {

/// When a device token is to be registered.
namespace FCMDeviceRegistration {

inline constexpr auto DeviceType = "android";

struct Registration {
    std::string token, player;
    std::int64_t sentAt = 0;  // Unix seconds
};

bool IsOurs(const Registration& stored, const Registration& wanted);
bool IsDue(const Registration& stored, const Registration& wanted, int resendDays);
bool SaysAlreadyRegistered(int status, const std::string& response);

}  // namespace FCMDeviceRegistration

/// Ends the pushes of a player who leaves this device. If the server can't be told, the device gives its token up, so
/// that they reach nobody.
class FCMDeviceDeactivation final : public engine::Object, public foundation::Service {
public:
    static constexpr double MaxWaitSec = 20;
    struct Leaving {
        std::string AccessToken, RegistrationId;
    };

    FCMDeviceDeactivation();
    /// Nothing unless the stored registration is the signed-in player's.
    static std::optional<Leaving> Capture();
    engine::Task<> Send(Leaving leaving);
    bool IsInFlight() const;
    engine::Event<> Settled;

private:
    std::optional<double> inFlightSince_;
};

/// Registers the push client's token for the signed-in player, and hands tapped pushes to the router. The token, the
/// start-up and a deactivation may end in any order.
class FirebaseNotificationController final : public engine::Object, public foundation::Service {
public:
    static constexpr int resendTokenDayInterval = 15;
    static constexpr std::array retryDelaysSec{10.0, 60.0};

    FirebaseNotificationController();
    /// For the log, which never shows a whole token.
    static std::string Describe(const std::string& token);

private:
    engine::Task<> Start();
    void Received(const std::string& token);
    void HandleMessage(const PushMessage& message);
    void RegisterIfDue();
    engine::Task<> Register(std::string registrationId);
    engine::Task<> RetryAfter(double seconds);
    void Registered(const std::string& registrationId);
    void ReplaceToken(const std::string& stale);
    void Failed();

    std::string token_;
    std::size_t failedAttempts_ = 0;
    bool gameIsReady_ = false;
    bool registering_ = false;
    bool hasReplacedToken_ = false;  // for this account
};

}  // namespace inbox
