#include "account/user/user_model_container.h"

#include "account/auth/profile_requests.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/util/log.h"
#include "ui/toasts/toasts.h"

namespace account {

using engine::Json;
using engine::Task;

namespace {

/// Whether the server took the changes; a refusal shows a toast.
Task<bool> SendChange(OwnProfileRequest request) {
    auto reply = co_await request.Send();
    if (!reply) ui::Toast(ui::ToastKey::UserDataUpdateFailed);
    co_return bool(reply);
}

}  // namespace

UserModelContainer::UserModelContainer() {
    foundation::WhenAccountEnds({this, [this] { Initialize({}); }});
}

void UserModelContainer::Initialize(UserModel user) {
    user_ = std::move(user);
    changed.Raise();
}

Task<bool> UserModelContainer::SendUserDataGetterRequest() {
    auto reply = co_await GetThisUserProfileInfoRequest().Send();
    if (!reply) foundation::LogWarning("[UserModel]: Get Profile Failed: " + reply.text);
    co_return bool(reply);
}

Task<bool> UserModelContainer::UpdateUserAttribute(UserProfile wanted) {
    const UserProfile now = user_.profile.value_or(UserProfile());
    if (!wanted.name.empty() && wanted.name != now.name) {
        auto renamed = SendChange(EditProfileNameRequest(wanted.name));
        if (!co_await renamed) co_return false;
    }
    if (wanted.isNameThemeVisible == now.isNameThemeVisible) co_return true;
    auto shown = SendChange(EditProfileDataRequest({{"visible_name_theme", wanted.isNameThemeVisible}}));
    co_return co_await shown;
}

Task<bool> UserModelContainer::UpdateUserAttribute(UserCosmetic wanted) {
    const UserCosmetic now = user_.cosmetic.value_or(UserCosmetic());
    Json changes = Json::Object();
    if (!wanted.avatar.empty() && wanted.avatar != now.avatar) changes.Set("avatar", {{"current", wanted.avatar}});
    if (!wanted.nameplate.empty() && wanted.nameplate != now.nameplate) changes.Set("nameplate", wanted.nameplate);
    if (!wanted.frame.empty() && wanted.frame != now.frame) changes.Set("frame", wanted.frame);
    if (changes.Size() == 0) co_return true;
    auto dressed = SendChange(EditProfileDataRequest(changes));
    co_return co_await dressed;
}

}  // namespace account
