#include "account/user/user_model_update_requester.h"

#include "account/auth/profile_requests.h"
#include "ui/toasts/toasts.h"

namespace account {

using engine::Json;
using engine::Task;

namespace {

struct UserModelUpdateFailureNotifier {
    static void NotifyUpdateFailure() { ui::Toast(ui::ToastKey::UserDataUpdateFailed); }
};

/// The answer updates the user model.
Task<bool> SendChange(OwnProfileRequest request) {
    auto reply = co_await request.Send();
    if (!reply) UserModelUpdateFailureNotifier::NotifyUpdateFailure();
    co_return bool(reply);
}

}  // namespace

Task<bool> UserModelUpdateRequester::RequestUserModelUpdate(UserProfile now, UserProfile wanted) {
    if (!wanted.name.empty() && wanted.name != now.name) {
        if (!co_await SendChange(EditProfileNameRequest(wanted.name))) co_return false;
    }
    if (wanted.isNameThemeVisible == now.isNameThemeVisible) co_return true;
    co_return co_await SendChange(EditProfileDataRequest({{"visible_name_theme", wanted.isNameThemeVisible}}));
}

Task<bool> UserModelUpdateRequester::RequestUserModelUpdate(UserCosmetic now, UserCosmetic wanted) {
    Json changes = Json::Object();
    if (!wanted.avatar.empty() && wanted.avatar != now.avatar) changes.Set("avatar", {{"current", wanted.avatar}});
    if (!wanted.nameplate.empty() && wanted.nameplate != now.nameplate) changes.Set("nameplate", wanted.nameplate);
    if (!wanted.frame.empty() && wanted.frame != now.frame) changes.Set("frame", wanted.frame);
    if (changes.Size() == 0) co_return true;
    co_return co_await SendChange(EditProfileDataRequest(changes));
}

}  // namespace account
