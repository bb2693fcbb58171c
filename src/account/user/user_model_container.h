#pragma once
#include "account/user/user_model.h"
#include "engine/kernel/task.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"

namespace account {

/// The signed-in player as all features see them. Every response that describes the player updates the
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

    /// For a feature that knows a part which the server's description of the player lacks, such as the clan's tag. It
    /// stays until the next description comes.
    template <class Kind> void AddUserAttribute(Kind attribute) {
        user_.Attribute<Kind>() = std::move(attribute);
        changed.Raise();
    }
    template <class Kind> void RemoveUserAttribute() {
        user_.Attribute<Kind>().reset();
        changed.Raise();
    }

    /// Fetches the profile. False: the request failed, and the model stays.
    engine::Task<foundation::LoadOutcome> SendUserDataGetterRequest();
    /// Sends what is different to the server. The model follows as far as the server agrees; if it refuses anything,
    /// the player is told.
    engine::Task<bool> UpdateUserAttribute(
        UserProfile wanted);  // the name, which costs coins, and whether its theme shows
    engine::Task<bool> UpdateUserAttribute(UserCosmetic wanted);

private:
    UserModel user_;
};

/// The names under which its users know it.
using UserModelInitializerService = UserModelContainer;
using UserModelAttributeAdderService = UserModelContainer;
using UserModelAttributeRemoverService = UserModelContainer;
using UserModelAttributeFetcherService = UserModelContainer;
using UserModelDataGetterRequestService = UserModelContainer;
using UserModelUpdaterService = UserModelContainer;
using UserModelUpdater = UserModelContainer;
using UserAttributeFetcher = UserModelContainer;
using UserModelAttributeAdder = UserModelContainer;
using UserModelAttributeRemover = UserModelContainer;
using UserModelUpdateSuccessNotifier = UserModelContainer;  // by its event `changed`

}  // namespace account
