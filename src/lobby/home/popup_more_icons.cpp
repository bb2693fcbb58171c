#include "lobby/home/popup_more_icons.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/view/graphics.h"

using namespace engine;

namespace lobby {

const TypeOf<Popup_MoreIcons> Popup_MoreIcons::type{"Features.MainPage.Popup_MoreIcons",
                                                    {Base<ui::BasePopup>(), Field("grid", &Popup_MoreIcons::grid)}};

void SetHomeBadge(Node& badge, const std::string& text) {
    badge.SetActive(!text.empty());
    badge.At("Text").Find<Label>()->SetText(utf8::PersianDigits(text));
}

Node& BuildHomeIcon(const ui::HomeIcon& icon, Node& parent, Callback<void()> onTap) {
    Node& node = Templates::Build(icon.view, parent);
    node.name = icon.name;
    node.At("Picture").Find<Image>()->sprite = Sprite::Named(icon.picture);
    Label& text = *node.At("Text").Find<Label>();
    if (icon.text.starts_with('@'))
        text.SetKey(icon.text.substr(1));
    else
        text.SetText(icon.text);
    SetHomeBadge(node.At("Badge"), icon.badge);
    node.Find<Button>()->clicked.Add(std::move(onTap));
    icon.setup(node);
    return node;
}

void Popup_MoreIcons::Setup(const std::vector<ui::HomeIcon>& icons) {
    for (auto& icon : icons)
        BuildHomeIcon(icon, *grid, {this, [this, action = icon.action] { Choose(action); }});
}

void Popup_MoreIcons::Choose(const Callback<void()>& action) {
    if (!std::exchange(chosen_, true)) Close(action);
}

}  // namespace lobby
