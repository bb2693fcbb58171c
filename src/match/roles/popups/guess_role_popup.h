#pragma once
#include "match/core/assets/match_assets.h"
#include "match/core/views/message_dialog.h"

namespace match {

/// Has a player name a role, with a button for each.
class GuessRolePopupView final : public PopupView {
public:
    static const engine::TypeOf<GuessRolePopupView> type;
    void OnFrame(double) override;

private:
    friend struct GuessRolePopupBuilder;
    void AddRole(RoleType role, engine::Callback<void(RoleType)> guessed);
    engine::Ref<engine::Label> title, message;
    engine::Ref<engine::Node> buttonsSection;
    std::optional<DateTime> end_;
};

struct GuessRolePopupBuilder {
    int Player = 0;  // whose role it is
    std::vector<RoleType> Roles;
    engine::Callback<void(RoleType)> Guessed;
    DateTime StartTime, EndTime;  // by the match's clock; it closes without a guess then

    GuessRolePopupView& Open() const;
};

}  // namespace match
