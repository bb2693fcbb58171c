#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "social/lists/social_section.h"
#include "ui/util/tap_pause.h"

namespace social {

/// Where a profile was opened from. It decides which controls show.
struct ProfileOrigin {
    std::optional<socialTabItemType> rowType = {};
    bool notFromChatView = true;
};

/// Loads a player with the achievements and opens the profile. Other features raise `account::ShowProfileRequested`.
class ShowProfileService final : public engine::Object, public foundation::Service {
public:
    ShowProfileService();
    static ShowProfileService& Get() { return foundation::ServiceLocator::Find<ShowProfileService>(); }

    /// An id of -1 is the player's own.
    void Show(int userId, ProfileOrigin origin = {});
    void ShowOwn(engine::Callback<void()> opened = {});
    /// The compact card of a hosted match.
    engine::Task<> ShowInMatch(int userId, bool isInChatView);

private:
    engine::Task<> Open(int userId, ProfileOrigin origin, engine::Callback<void()> opened);

    std::optional<engine::Task<>> opening_;
    int lastUserId_ = 0;
    ui::TapPause taps_;  // on the same player
};

}  // namespace social
