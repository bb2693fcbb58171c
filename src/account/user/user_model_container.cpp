#include "account/user/user_model_container.h"

#include "account/auth/profile_requests.h"
#include "account/user/user_model_update_requester.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/util/log.h"
#include "net/http/refusal.h"

namespace account {

using engine::Task;

UserModelContainer::UserModelContainer() {
    foundation::WhenAccountEnds({this, [this] { Initialize({}); }});
}

void UserModelContainer::Initialize(UserModel user) {
    user_ = std::move(user);
    changed.Raise();
}

Task<foundation::LoadOutcome> UserModelContainer::SendUserDataGetterRequest() {
    auto reply = co_await LoadOwnProfile();
    if (!reply) foundation::LogWarning("[UserModel]: Get Profile Failed: {}", reply.text);
    co_return net::OutcomeOf(reply);
}

Task<bool> UserModelContainer::UpdateUserAttribute(UserProfile wanted) {
    return UserModelUpdateRequester::RequestUserModelUpdate(user_.profile.value_or(UserProfile()), std::move(wanted));
}

Task<bool> UserModelContainer::UpdateUserAttribute(UserCosmetic wanted) {
    return UserModelUpdateRequester::RequestUserModelUpdate(user_.cosmetic.value_or(UserCosmetic()), std::move(wanted));
}

}  // namespace account
