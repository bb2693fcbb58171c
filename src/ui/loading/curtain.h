#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/services/state_service.h"
#include "ui/popups/popup_message.h"

namespace ui {

/// Hides the screen while scenes change. What opens meanwhile goes unseen, or ends with the old scene; news that come
/// only once have to wait.
class Curtain final : public foundation::StateService<Curtain> {
public:
    using Hold = std::shared_ptr<const void>;
    /// Closed until all who share the result have let it go.
    [[nodiscard]] Hold Close() {
        Hold hold = hold_.lock();
        if (!hold) hold_ = hold = std::make_shared<int>();
        return hold;
    }
    bool IsClosed() const { return !hold_.expired(); }
    /// Done at once while no curtain is there.
    static engine::Task<> Opened() {
        while (Get().IsClosed())
            co_await engine::NextFrame();
    }

private:
    std::weak_ptr<const void> hold_;
};

/// Popup_Message::Show for the outcome of something that may outlast its scene, but not its account.
inline void TellWhenSeen(DialogDto dialog) {
    const auto tell = [](DialogDto news) -> engine::Task<> {
        co_await Curtain::Opened();
        Popup_Message::Show(news);
    };
    tell(std::move(dialog)).StopWith(foundation::AccountLifetime());
}

}  // namespace ui
