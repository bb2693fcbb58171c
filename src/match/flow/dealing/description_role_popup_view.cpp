#include "match/flow/dealing/description_role_popup_view.h"

#include "engine/motion/tween.h"
#include "match/flow/role_mappings.h"

using namespace engine;

namespace match {

const TypeOf<DescriptionRolePopupView> DescriptionRolePopupView::type{
    "Popup.DescriptionRolePopupView",
    {Base<PopupView>(), Field("roleCard", &DescriptionRolePopupView::roleCard),
     Field("title", &DescriptionRolePopupView::title), Field("description", &DescriptionRolePopupView::description),
     Field("side", &DescriptionRolePopupView::side),
     Field("previousRoleButton", &DescriptionRolePopupView::previousRoleButton),
     Field("nextRoleButton", &DescriptionRolePopupView::nextRoleButton)}};

void DescriptionRolePopupView::SetRole(RoleType role) {
    auto& asset = GetAsset(role);
    roleCard->sprite = Sprite::Of(asset.roleTexture.Texture());
    title->SetText(asset.RoleName());
    description->SetText(RoleMappings::GetDescriptionWithGoal(role));
    side->SetSide(asset.roleSide);
    side->GetNode().SetActive(role != RoleType::GameMasterRoleType);

    Node& card = roleCard->GetNode();  // turns to its face
    Tween::Kill(card);
    card.rect.scale = {0, 1};
    Tween::Scale(card, {1, 1}, 0.25).SetEase(Ease::OutBack);
}

}  // namespace match
