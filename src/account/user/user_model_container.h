#pragma once
#include "account/user/user_model.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace account {

/// The signed-in player as all features see them. Every answer of the server that describes the player renews the
/// model.
///
///     auto& me = ServiceLocator::Find<UserModelContainer>();
///     if (me.User().profile) Greet(me.User().profile->name);
///     me.changed.Add(this, [this] { Show(); });
class UserModelContainer final : public engine::Object, public foundation::Service {
public:
    UserModelContainer();

    /// Without any parts until the player is signed in.
    const UserModel& User() const { return user_; }
    void Initialize(UserModel user);
    engine::Event<> changed;

    /// Asks the server anew. False: it gave no answer, and the model stays.
    engine::Task<bool> SendUserDataGetterRequest();
    /// Sends what is different to the server. The model follows as far as the server agrees; if it refuses anything,
    /// the player is told.
    engine::Task<bool> UpdateUserAttribute(
        UserProfile wanted);  // the name, which costs coins, and whether its theme shows
    engine::Task<bool> UpdateUserAttribute(UserCosmetic wanted);

private:
    UserModel user_;
};

/// Its sides, as their users know them.
using UserModelInitializerService = UserModelContainer;
using UserModelAttributeFetcherService = UserModelContainer;
using UserModelDataGetterRequestService = UserModelContainer;
using UserModelUpdaterService = UserModelContainer;

/// Chats ask who has no phone number to register one first, if the server's configuration says so.
class ChatPhoneNumberRestrictionActivationService final : public engine::Object, public foundation::Service {
public:
    void SetFeatureActivationState(bool state) { active_ = state; }
    /// Whether this player has to.
    bool MustRegisterPhoneNumber() const;

private:
    bool active_ = false;
};

}  // namespace account
