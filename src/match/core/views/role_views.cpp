/*
 * Turns a role or a side into pictures and colours by looking up its asset and writing the results
 * into the graphics that the template has bound to the fields. PreparePictures works ahead of
 * that: it collects the icon names straight from the asset table, without needing a view.
 */
#include "match/core/views/role_views.h"

#include "engine/draw/prepared_pictures.h"
#include "match/core/assets/match_assets.h"

using namespace engine;

namespace match {

const TypeOf<RoleMedalView> RoleMedalView::type{"Vorn.RoleMedalView",
                                                {Base<VornView>(), Field("portrait", &RoleMedalView::portrait)}};
const TypeOf<SideView> SideView::type{"Vorn.SideView",
                                      {Base<VornView>(), Field("plate", &SideView::plate),
                                       Field("emblem", &SideView::emblem), Field("text", &SideView::text)}};

void RoleMedalView::SetRole(RoleType role) {
    portrait->GetNode().SetActive(role != RoleType::None);
    // None has to stop here, before the asset lookups below.
    if (role == RoleType::None) return;
    auto& asset = GetAsset(role);
    const Color side = GetAsset(asset.roleSide).color;
    portrait->sprite = asset.roleIcon;
    // Ring and bottom take the side's plain colour, and the top gets it mixed with white, which
    // gives the backdrop a gradient.
    portrait->ring = portrait->bottom = side;
    portrait->top = Color::Mix(side, {1, 1, 1, 1}, 0.7);
}

void RoleMedalView::PreparePictures() {
    std::vector<std::string> faces;
    for (auto& [role, entry] : AssetTable::Group("RoleType").Members())
        faces.push_back(entry["icon"].String());
    engine::PreparePictures(faces);
}

void SideView::SetSide(WinnerSide side) {
    plate->sprite = GetAsset(side).boarder;
    emblem->sprite = GetAsset(side).emblem;
    text->SetText(GetText(side));
}

}  // namespace match
