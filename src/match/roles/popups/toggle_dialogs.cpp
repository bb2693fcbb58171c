#include "match/roles/popups/toggle_dialogs.h"

#include "engine/kernel/template.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {
namespace {

/// The row of choices. Each has a value; `changed` gets that of the selected one, or nothing.
class ToggleRow final : public Component {
public:
    static ToggleRow& AddTo(GameplayPopupView& dialog) {
        return Templates::Build("Dialog_Toggle_Row", dialog.GetNode().At("Panel/Body")).Add<ToggleRow>();
    }

    Node& AddChoice(const std::string& look, int value, bool interactable) {
        Node& choice = Templates::Build(look, GetNode());
        Button& button = *choice.Find<Button>();
        button.interactable = interactable;
        button.SetClick(this, [this, &choice, value] { Toggle(choice, value); });
        return choice;
    }

    Event<std::optional<int>> changed;

private:
    void Toggle(Node& choice, int value) {
        if (selected_) selected_->Find<Panel>()->style = "button.violet";
        selected_ = selected_.Get() == &choice ? nullptr : &choice;
        if (selected_) selected_->Find<Panel>()->style = "button.gold";
        changed.Raise(selected_ ? std::optional(value) : std::nullopt);
    }

    Ref<Node> selected_;
};

}  // namespace

GameplayPopupView& GameplayBoomberPopupBuilder::Open() const {
    auto& dialog = Dialog.Open();
    auto& row = ToggleRow::AddTo(dialog);
    for (int password : Passwords)
        row.AddChoice("Dialog_Toggle", password, true).At("Text").Find<Label>()->SetText(ui::NumberText(password));
    row.changed.Add(&row, [action = ToggleAction](std::optional<int> chosen) { action(chosen.value_or(kNoPassword)); });
    return dialog;
}

GameplayPopupView& GameplayGunnerPopupBuilder::Open() const {
    auto& dialog = Dialog.Open();
    auto& row = ToggleRow::AddTo(dialog);
    for (const Gun& gun : Guns) {
        const bool isReal = gun.Type == GunType::Real;
        Node& choice = row.AddChoice("Dialog_Gun_Toggle", int(gun.Type), gun.Interactable);
        choice.At("Text").Find<Label>()->SetKey(isReal ? "match_roles.gun.real" : "match_roles.gun.fake");
        choice.At("Icon").Find<Image>()->sprite = Sprite::Named(isReal ? "pistol" : "gun_fake");
        choice.At("Count/Text").Find<Label>()->SetText(ui::NumberText(gun.Count));
    }
    row.changed.Add(&row, [action = ToggleAction](std::optional<int> chosen) {
        action(chosen ? GunType(*chosen) : GunType::None);
    });
    return dialog;
}

}  // namespace match
