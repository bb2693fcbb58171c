#pragma once
#include "engine/kernel/task.h"
#include "engine/kernel/type.h"

namespace social::clans {

/// Loads the player's clan anew and opens the manage-clan popup. It lies on the clan page:
///
///     if (auto* manage = World::Get().Find<ManageClanPresenter>()) manage->OpenJoinRequests();
class ManageClanPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ManageClanPresenter> type;
    enum class FirstTab { Detail, JoinRequests };

    /// After a failed load it opens with what is held.
    void Setup() { Open(FirstTab::Detail).Forget(); }
    /// Opens nothing after a failed load, and closes again for anybody but the leader.
    void OpenJoinRequests() { Open(FirstTab::JoinRequests).Forget(); }

private:
    engine::Task<> Open(FirstTab firstTab);
};

}  // namespace social::clans
