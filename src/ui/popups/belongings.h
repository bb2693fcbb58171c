#pragma once
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/state_service.h"

namespace ui {

/// A popup names what it belongs to, and closes with it:
///
///     Belongings::Get().Add("group 12", popup);  // as it opens
///     Belongings::Get().Close("group 12");       // the player is no longer in that group
class Belongings final : public foundation::StateService<Belongings> {
public:
    void Add(const std::string& owner, foundation::Page& popup);
    void Close(const std::string& owner);

private:
    std::map<std::string, std::vector<engine::Ref<foundation::Page>>> popups_;
};

}  // namespace ui
