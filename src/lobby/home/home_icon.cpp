#include "lobby/home/home_icon.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"

using namespace engine;

namespace lobby {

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

}  // namespace lobby
