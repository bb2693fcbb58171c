#pragma once
#include "engine/view/button.h"
#include "match/core/assets/match_assets.h"
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/popup_view.h"
#include "match/core/views/role_views.h"
#include "match/flow/dealing/description_role_popup_view.h"

namespace match {

/// The strip below the table that reminds players of their role. It is there from the moment the role has been seen.
class DescriptionButtonView final : public VornView {
public:
    static const engine::TypeOf<DescriptionButtonView> type;
    static constexpr auto place = &MatchScreen::panel;
    void SetDescriptionButtonAction(engine::Callback<void()> onOpenAction);
    void SetRoleName(const std::string& roleName);
    void ShowRoleDescription(double targetAlpha, double fadeDuration);
    void OnCreate() override;
    engine::Ref<RoleMedalView> medal;

private:
    engine::Ref<engine::Button> backgroundButton;
    engine::Ref<engine::Label> roleDescriptionText;
};

struct RoleDescriptionModel {
    RoleType MyRoleType{};
    RoleType ShownRoleType{};  // where the book of all roles is open, also after it was closed
};

/// Keeps the player's role in view, and explains it and all others.
class RoleDescriptionPresenter final : public engine::Object {
public:
    void SetDescriptionButton(RoleType role);
    /// Where in the world the role is kept, also before it shows there.
    engine::Vec2 RolePosition() {
        return screen_->GetOrCreate<DescriptionButtonView>().medal->GetNode().rect.WorldPosition();
    }
    void OpenPopup();
    void ShowNextRole() { TurnPage(GetNextRoleConfigType); }
    void ShowPreviousRole() { TurnPage(GetPreviousRoleConfigType); }

private:
    void TurnPage(RoleType (*neighbour)(RoleType));
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    engine::Ref<DescriptionRolePopupView> popup_;
    RoleDescriptionModel roles_;
};

}  // namespace match
