/*
 * Keeps the index of the chosen option and shows that option in the caption and picture. Opening
 * builds a list from templates below the root canvas, with a row for each option; a tap on a row
 * closes the list and passes its index to Set. Whether the list is open is known from `list_`
 * alone, which Hide clears after destroying the node.
 */
#include "engine/view/drop_down.h"

#include "engine/kernel/template.h"
#include "engine/view/button.h"
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"

namespace engine {

const TypeOf<DropDown> DropDown::type{
    "Engine.DropDown",
    {Base<Selectable>(), Optional("caption", &DropDown::caption), Optional("picture", &DropDown::picture),
     Field("options", &DropDown::options), Field("value", &DropDown::value_)}};

namespace {

constexpr double kRowHeight = 100, kMaxListHeight = 640, kGap = 12;

void ShowOption(const DropDown::Option& option, Label* text, Image* picture) {
    if (text && option.key.empty())
        text->SetText(option.text);
    else if (text)
        text->SetKey(option.key);
    if (!picture) return;
    picture->sprite = option.picture;
    picture->GetNode().SetActive(bool(option.picture));
}

}  // namespace

void Read(const Json& from, DropDown::Option& to, Node& at) {
    const std::string& text = from.IsString() ? from.String() : from["text"].String();
    // "@shop.title" is stored as the key "shop.title"; anything else is plain text.
    if (text.starts_with('@'))
        to.key = text.substr(1);
    else
        to.text = text;
    if (from.Has("picture")) Read(from["picture"], to.picture, at);
}

void DropDown::Set(int index, bool notify) {
    // With three options, Set(7) picks index 2. Without options the index is 0 and a blank option
    // is shown.
    index = options.empty() ? 0 : std::clamp(index, 0, int(options.size()) - 1);
    ShowOption(options.empty() ? Option() : options[std::size_t(index)], caption.Get(), picture.Get());
    // The new value is stored before the event, so listeners read it from Value(). The caption is
    // refreshed even when the index stays the same, which SetOptions and OnEnable rely on.
    if (std::exchange(value_, index) != index && notify) changed.Raise(index);
}

void DropDown::OnClick(Touch&) {
    if (!Interactable()) return;
    PlaySound();
    if (list_)
        Hide();
    else
        Show();
}

void DropDown::Show() {
    Hide();
    Canvas* canvas = CanvasOf(GetNode());
    if (!canvas) return;
    Node& top = canvas->Root().GetNode();
    list_ = &Templates::Build("Drop_Down_List", top);
    list_->Find<Canvas>()->layer = Canvas::layers.back();  // above every popup
    list_->Find<Button>()->SetClick(this, &DropDown::Hide);
    auto* scroll = list_->FindBelow<ScrollView>();
    Node* chosen = nullptr;
    for (int i = 0; i < int(options.size()); ++i) {
        Node& row = Templates::Build("Drop_Down_Row", *scroll->content);
        Node* picture = row.Look("Picture");
        ShowOption(options[std::size_t(i)], row.At("Text").Find<Label>(), picture ? picture->Find<Image>() : nullptr);
        row.At("Chosen").SetActive(i == value_);
        if (i == value_) chosen = &row;
        row.Find<Button>()->SetClick(this, [this, i] {
            // Hiding first means that listeners of `changed` find the list closed.
            Hide();
            Set(i);
        });
    }
    // Below the control, or above it where there is more room.
    Node& panel = list_->At("Panel");
    Area own = GetNode().rect.WorldBounds(), all = top.rect.WorldBounds();
    // Three options need 324 units; ten would need 1024 and are held to 640, leaving the rest to
    // scrolling.
    double height = std::min(kMaxListHeight, 2 * kGap + double(options.size()) * kRowHeight);
    // A list 640 high with 500 units free below and 900 above opens upwards; with only 300 above
    // it would still open downwards.
    bool below = own.y - all.y > height + kGap || own.y - all.y > all.Top() - own.Top();
    panel.rect.SetSize({own.w, height});
    // The pivot is on the edge facing the control, so the height extends away from it.
    panel.rect.pivot = {0.5, below ? 1.0 : 0.0};
    panel.rect.SetWorldPosition({own.Center().x, below ? own.y - kGap : own.Top() + kGap});
    if (chosen) scroll->Reveal(*chosen, kRowHeight);
}

void DropDown::Hide() {
    if (list_) list_->Destroy();
    list_ = nullptr;
}

void DropDown::OnDisable() {
    Selectable::OnDisable();
    // The list hangs below the root canvas, not below this node, so it wouldn't vanish along with
    // the control.
    Hide();
}

}  // namespace engine
