#include "hosted/popups/popup_role_description.h"

#include "match/flow/role_mappings.h"

namespace hosted {

using namespace engine;
using RoleBook = Popup_RoleDescription;

const TypeOf<Popup_RoleDescription> Popup_RoleDescription::type{
    "Features.Hosted.Popup_RoleDescription",
    {Base<MatchPopup>(), Field("Avatar", &RoleBook::Avatar), Field("roleName", &RoleBook::roleName),
     Field("Description", &RoleBook::Description), Field("side", &RoleBook::side),
     Operation("LeftSlide", &RoleBook::LeftSlide), Operation("RightSlide", &RoleBook::RightSlide)}};

void Popup_RoleDescription::Setup(const std::vector<RoleList>& roles, RoleList myRole) {
    for (RoleList role : roles)
        if (auto card = ToRoleType(role); card != match::RoleType::None && !Contains(roleCards_, card))
            roleCards_.push_back(card);
    ShowCard(std::size_t(std::ranges::find(roleCards_, ToRoleType(myRole)) - roleCards_.begin()));
}

void Popup_RoleDescription::ShowCard(std::size_t index) {
    if (roleCards_.empty()) return;
    roleIndex_ = index % roleCards_.size();
    const auto& card = match::GetAsset(roleCards_[roleIndex_]);
    Avatar->sprite = Sprite::Of(card.roleTexture.Texture());
    roleName->SetText(card.RoleName());
    Description->SetText(match::RoleMappings::GetDescriptionWithGoal(roleCards_[roleIndex_]));
    side->SetSide(card.roleSide);
}

}  // namespace hosted
