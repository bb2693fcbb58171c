#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "ui/facades/identifiers.h"
#include "ui/lists/pooled_list.h"

/// The context menu of a row (template `Social_Menu`): a long press opens it, a short tap opens the profile.
namespace social {

struct SetupMenuItemDto {
    ui::Identifiers::Identidier_MenuItem Identifier = {};
    std::string Name;
    std::string Icon;                      // of the game's art; none when empty
    engine::Callback<void()> Action = {};  // runs after the menu has closed; without one the item is disabled
};

class SetupMenuItemComponent final : public engine::Component {
public:
    static const engine::TypeOf<SetupMenuItemComponent> type;

    void Execute(const SetupMenuItemDto& item, engine::Lifetime& use);

private:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Button> menuItemBtn;
};

/// Fills the menu with a button for each item.
class SetupMenuComponent final : public engine::Component {
public:
    static const engine::TypeOf<SetupMenuComponent> type;

    void Execute(std::vector<SetupMenuItemDto> items);

private:
    engine::Ref<engine::Node> buttunsParrent;
    engine::Own<ui::PooledList<SetupMenuItemComponent, SetupMenuItemDto>> rows_;
};

struct ActiveDeactiveMenuDto {
    std::vector<SetupMenuItemDto> MenuItems;  // none: the player may do nothing with this row
    engine::Callback<void()> OpenProfile = {};
};

class ActiveDeactiveMenuComponent final : public engine::Component {
public:
    static const engine::TypeOf<ActiveDeactiveMenuComponent> type;

    /// Call it when a row has been clicked.
    void Execute(ActiveDeactiveMenuDto row);
    /// Opens the menu where the screen was last pressed, however briefly.
    void OpenMenu(std::vector<SetupMenuItemDto> items);
    void DisableMenu();

    void OnCreate() override;
    void OnDisable() override { DisableMenu(); }

private:
    engine::Ref<SetupMenuComponent> setupMenu;
    engine::Ref<engine::Node> menuContent;
    engine::Ref<engine::Node> outside;  // a tap on it closes the menu
    double holdTime = 0.5;

    double lastClickTime_ = 0;
    engine::Vec2 lastClickPlace_;
};

}  // namespace social
