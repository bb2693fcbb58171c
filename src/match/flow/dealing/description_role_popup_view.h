#pragma once
#include "engine/view/button.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/popup_view.h"
#include "match/core/views/role_views.h"

namespace match {

/// The book of roles.
class DescriptionRolePopupView final : public PopupView {
public:
    static const engine::TypeOf<DescriptionRolePopupView> type;
    void SetRole(RoleType role);
    void SetNextButtonAction(engine::Callback<void()> action) { nextRoleButton->SetClick(this, std::move(action)); }
    void SetPreviousButtonAction(engine::Callback<void()> action) {
        previousRoleButton->SetClick(this, std::move(action));
    }

private:
    engine::Ref<engine::Image> roleCard;
    engine::Ref<engine::Label> title, description;
    engine::Ref<SideView> side;
    engine::Ref<engine::Button> previousRoleButton, nextRoleButton;
};

}  // namespace match
