#pragma once
#include "hosted/popups/match_popup.h"
#include "match/core/views/role_views.h"

namespace hosted {

/// The book of the match's roles.
class Popup_RoleDescription final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_RoleDescription> type;

    /// Opens at `myRole` if the book has it.
    void Setup(const std::vector<RoleList>& roles, RoleList myRole);
    void LeftSlide() { ShowCard(roleIndex_ + 1); }
    void RightSlide() { ShowCard(roleIndex_ + roleCards_.size() - 1); }

private:
    void ShowCard(std::size_t index);

    engine::Ref<engine::Image> Avatar;
    engine::Ref<engine::Label> roleName, Description;
    engine::Ref<match::SideView> side;
    std::vector<match::RoleType> roleCards_;
    std::size_t roleIndex_ = 0;
};

}  // namespace hosted
