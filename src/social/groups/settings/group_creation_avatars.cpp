#include "social/groups/settings/group_creation_avatars.h"

#include "engine/motion/tween.h"
#include "foundation/data/drafts.h"
#include "social/groups/group_views.h"

using namespace engine;

namespace social::groups {

const TypeOf<GroupSelectItem> GroupSelectItem::type{
    "Features.Groups.GroupSelectItem",
    {Field("button", &GroupSelectItem::button), Field("avatarImage", &GroupSelectItem::avatarImage),
     Optional("profileNameText", &GroupSelectItem::profileNameText),
     Field("selectionFrame", &GroupSelectItem::selectionFrame)}};

void GroupSelectItem::Select(bool selected) {
    constexpr double kSelectedScale = 1.05, kSeconds = 0.2;
    const double scale = selected ? kSelectedScale : 1;
    selectionFrame->SetActive(selected);
    Tween::Scale(*avatarImage->GetNode().Parent(), {scale, scale}, kSeconds);
}

const TypeOf<GroupCreationAvatars> GroupCreationAvatars::type{
    "Features.Groups.GroupCreationAvatars", {Field("avatarCount", &GroupCreationAvatars::avatarCount)}};

void GroupCreationAvatars::OnStart() {
    std::vector<std::string> ids;
    for (int number = 1; number <= avatarCount; ++number)
        ids.push_back(std::to_string(number));
    if (!std::ranges::count(ids, selected_)) selected_.clear();
    tiles_ = ui::MakePooledList<GroupSelectItem, std::string>(
        GetNode(), {.rowTemplate = "GroupAvatarSingleRow", .bind = {this, &GroupCreationAvatars::BindTile}});
    tiles_->Show(std::move(ids));
}

void GroupCreationAvatars::KeepChoice(const std::string& about) {
    draft_ = about;
    const auto kept = foundation::DraftOf<std::string>(about);
    if (!kept.empty()) selected_ = kept;
    if (tiles_) tiles_->Redraw();
}

void GroupCreationAvatars::BindTile(GroupSelectItem& tile, const std::string& id, int, Lifetime& use) {
    tile.GetNode().name = "Avatar_" + id;
    tile.avatarImage->sprite = GroupPicture(assets::AssetKind::GroupAvatar, id);
    tile.Select(id == selected_);
    tile.button->clicked.Add(&use, [this, id] {
        selected_ = id;
        if (!draft_.empty()) foundation::KeepDraft(draft_, id);
        tiles_->Redraw();
    });
}

}  // namespace social::groups
