#include "account/user/user_model_update_requester.h"

#include "account/auth/profile_requests.h"
#include "account/auth/user_account_manager.h"
#include "ui/toasts/toasts.h"

namespace account {

using engine::Json;
using engine::Task;

namespace {

struct UserModelUpdateFailureNotifier {
    static void NotifyUpdateFailure() { ui::Toast(ui::ToastKey::UserDataUpdateFailed); }
};

/// The answer updates the user model. Who has asked shows the change at once, and takes it back after a failure.
Task<bool> Succeeds(Task<net::RawReply> change) {
    try {
        const net::RawReply reply = co_await change;
        if (!reply.success) UserModelUpdateFailureNotifier::NotifyUpdateFailure();
        co_return reply.success;
    } catch (const engine::Cancelled&) {  // an earlier change is still being checked, which the player was told
        co_return false;
    }
}
Task<bool> SaveChange(Json change) { return Succeeds(SaveProfileChanges(change, net::WhoWaits::Nobody)); }

}  // namespace

Task<bool> UserModelUpdateRequester::RequestUserModelUpdate(UserProfile now, UserProfile wanted) {
    if (!wanted.name.empty() && wanted.name != now.name) {
        auto& account = foundation::ServiceLocator::Find<UserAccountManager>();
        if (!co_await Succeeds(account.SendEditProfileNameRequest(wanted.name))) co_return false;
    }
    if (wanted.isNameThemeVisible == now.isNameThemeVisible) co_return true;
    co_return co_await SaveChange({{"visible_name_theme", wanted.isNameThemeVisible}});
}

Task<bool> UserModelUpdateRequester::RequestUserModelUpdate(UserCosmetic now, UserCosmetic wanted) {
    Json changes = Json::Object();
    if (!wanted.avatar.empty() && wanted.avatar != now.avatar) changes.Set("avatar", {{"current", wanted.avatar}});
    if (!wanted.nameplate.empty() && wanted.nameplate != now.nameplate) changes.Set("nameplate", wanted.nameplate);
    if (!wanted.frame.empty() && wanted.frame != now.frame) changes.Set("frame", wanted.frame);
    if (changes.Size() == 0) co_return true;
    co_return co_await SaveChange(changes);
}

}  // namespace account
