#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

namespace ui {

/// Says when a link or a tapped notification may take the player to another screen: on the home scene, once the player
/// has a name, and never out of a search, a page change or the loading overlay.
class RedirectGate final : public foundation::StateService<RedirectGate> {
public:
    static constexpr double SettleSeconds = 0.75;

    /// For what must not be covered or closed, such as a lobby, or a question that comes first.
    void CloseWhileAlive(engine::Object& holder);
    /// Ends once the gate has been open for SettleSeconds. Meanwhile no offer opens by itself, only to be closed again.
    engine::Task<> WaitUntilOpen();

private:
    bool IsOpen();
    std::vector<engine::Ref<engine::Object>> holders_;
};

}  // namespace ui
