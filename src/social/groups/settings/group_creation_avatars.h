#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "ui/lists/pooled_list.h"

namespace social::groups {

/// A tile that can be selected: an avatar, or a friend.
class GroupSelectItem final : public engine::Component {
public:
    static const engine::TypeOf<GroupSelectItem> type;

    void Select(bool selected);

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> avatarImage;
    engine::Ref<engine::Label> profileNameText;  // a friend's only

private:
    engine::Ref<engine::Node> selectionFrame;
};

/// The avatars that cost nothing. A new group's choice begins with the first one.
class GroupCreationAvatars final : public engine::Component {
public:
    static const engine::TypeOf<GroupCreationAvatars> type;

    const std::string& Selected() const { return selected_; }
    /// Begins with the avatar that a group has; called before the first frame. None is selected when it was bought.
    void BeginWith(const std::string& id) { selected_ = id; }
    /// Begins with the choice of this draft, and keeps each later one in it.
    void KeepChoice(const std::string& about);
    void OnStart() override;

private:
    void BindTile(GroupSelectItem& tile, const std::string& id, int index, engine::Lifetime& use);

    int avatarCount = 4;
    std::string selected_ = "1", draft_;
    engine::Own<ui::PooledList<GroupSelectItem, std::string>> tiles_;
};

}  // namespace social::groups
