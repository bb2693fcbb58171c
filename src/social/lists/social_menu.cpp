#include "social/lists/social_menu.h"

#include "foundation/screens/back_key.h"
#include "social/lists/social_motion.h"

using namespace engine;

namespace social {

using ContextMenu = ActiveDeactiveMenuComponent;

const TypeOf<SetupMenuItemComponent> SetupMenuItemComponent::type{
    "Features.Social.SetupMenuItemComponent",
    {Field("text", &SetupMenuItemComponent::text), Field("icon", &SetupMenuItemComponent::icon),
     Field("menuItemBtn", &SetupMenuItemComponent::menuItemBtn)}};

void SetupMenuItemComponent::Execute(const SetupMenuItemDto& item, Lifetime& use) {
    GetNode().name = EnumName(item.Identifier);
    text->SetText(item.Name);
    icon->GetNode().SetActive(!item.Icon.empty());
    if (!item.Icon.empty()) icon->sprite = Sprite::Named(item.Icon);
    menuItemBtn->interactable = item.Action.Alive();
    menuItemBtn->clicked.Add(&use, [this, action = item.Action] {
        if (auto* menu = GetNode().FindAbove<ActiveDeactiveMenuComponent>()) menu->DisableMenu();
        action();
    });
}

const TypeOf<SetupMenuComponent> SetupMenuComponent::type{
    "Features.Social.SetupMenuComponent", {Field("buttunsParrent", &SetupMenuComponent::buttunsParrent)}};

void SetupMenuComponent::Execute(std::vector<SetupMenuItemDto> items) {
    const auto bind = [](SetupMenuItemComponent& row, const SetupMenuItemDto& item, int, Lifetime& use) {
        row.Execute(item, use);
    };
    if (!rows_)
        rows_ = ui::MakePooledList<SetupMenuItemComponent, SetupMenuItemDto>(
            *buttunsParrent, {.rowTemplate = "SetupMenuItemComponent", .bind = bind});
    rows_->Show(std::move(items));
}

const TypeOf<ActiveDeactiveMenuComponent> ActiveDeactiveMenuComponent::type{
    "Features.Social.ActiveDeactiveMenuComponent",
    {Field("setupMenu", &ContextMenu::setupMenu), Field("menuContent", &ContextMenu::menuContent),
     Field("outside", &ContextMenu::outside), Field("holdTime", &ContextMenu::holdTime),
     Operation("DisableMenu", &ContextMenu::DisableMenu)}};

void ActiveDeactiveMenuComponent::OnCreate() {
    Pointer::pressed.Add(this, [this](Vec2 place) {
        lastClickTime_ = Loop::Get().real.now;
        lastClickPlace_ = place;
    });
    const auto close = [this] {
        const bool wasOpen = menuContent->ActiveSelf();
        DisableMenu();
        return wasOpen;
    };
    foundation::CloseOnBack(this, close, foundation::BackKey::Layer::OverPopups);
}

void ActiveDeactiveMenuComponent::Execute(ActiveDeactiveMenuDto row) {
    if (Loop::Get().real.now - lastClickTime_ < holdTime)
        row.OpenProfile();
    else if (!row.MenuItems.empty())
        OpenMenu(std::move(row.MenuItems));
}

void ActiveDeactiveMenuComponent::OpenMenu(std::vector<SetupMenuItemDto> items) {
    constexpr double kRightOfTouch = 160, kLeftOfTouch = 140;
    outside->SetActive(true);
    menuContent->SetActive(true);
    setupMenu->Execute(std::move(items));

    Vec2 place = ScreenToLocal(GetNode(), lastClickPlace_);
    place.x += lastClickPlace_.x < Screen::width / 2.0 ? kRightOfTouch : -kLeftOfTouch;
    const Area room = GetNode().rect.Local();
    const Vec2 half = menuContent->rect.Size() * 0.5;
    place.x = std::max(room.x + half.x, std::min(place.x, room.Right() - half.x));
    place.y = std::max(room.y + half.y, std::min(place.y, room.Top() - half.y));
    menuContent->rect.SetLocalPosition(place);
    SocialMotion::Open(*menuContent);
}

void ActiveDeactiveMenuComponent::DisableMenu() {
    outside->SetActive(false);
    menuContent->SetActive(false);
}

}  // namespace social
