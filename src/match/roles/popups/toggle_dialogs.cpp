#include "match/roles/popups/toggle_dialogs.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<ToggleButtonVornView> ToggleButtonVornView::type{
    "Vorn.ToggleButtonVornView",
    {Base<VornView>(), Field("backgroundImage", &ToggleButtonVornView::backgroundImage),
     Field("text", &ToggleButtonVornView::text), Field("button", &ToggleButtonVornView::button)}};
const TypeOf<GunnerGiveGunToggleButtonVornView> GunnerGiveGunToggleButtonVornView::type{
    "Vorn.GunnerGiveGunToggleButtonVornView",
    {Base<ToggleButtonVornView>(), Field("gunIcon", &GunnerGiveGunToggleButtonVornView::gunIcon),
     Field("gunCountText", &GunnerGiveGunToggleButtonVornView::gunCountText)}};

void GunnerGiveGunToggleButtonVornView::SetCountText(int count) { gunCountText->SetText(ui::NumberText(count)); }

namespace {

/// The row of choices. Each has a value; `changed` gets that of the selected one, or nothing.
class ToggleRow final : public Component {
public:
    static ToggleRow& AddTo(GameplayPopupView& dialog) {
        return Templates::Build("Dialog_Toggle_Row", dialog.GetNode().At("Panel/Body")).Add<ToggleRow>();
    }

    template <class V> V& AddChoice(int value) {
        V& choice = Templates::Build<V>(GetNode());
        choice.SetButtonAction({this, [this, &choice, value] { Toggle(choice, value); }});
        return choice;
    }

    Event<std::optional<int>> changed;

private:
    void Toggle(ToggleButtonVornView& choice, int value) {
        if (selected_) selected_->SetSelected(false);
        selected_ = selected_.Get() == &choice ? nullptr : &choice;
        if (selected_) selected_->SetSelected(true);
        changed.Raise(selected_ ? std::optional(value) : std::nullopt);
    }

    Ref<ToggleButtonVornView> selected_;
};

}  // namespace

GameplayPopupView& GameplayBoomberPopupBuilder::Open() const {
    auto& dialog = Dialog.Open();
    auto& row = ToggleRow::AddTo(dialog);
    for (int password : Passwords)
        row.AddChoice<ToggleButtonVornView>(password).SetText(ui::NumberText(password));
    row.changed.Add(&row, [action = ToggleAction](std::optional<int> chosen) { action(chosen.value_or(kNoPassword)); });
    return dialog;
}

GameplayPopupView& GameplayGunnerPopupBuilder::Open() const {
    auto& dialog = Dialog.Open();
    auto& row = ToggleRow::AddTo(dialog);
    for (const Gun& gun : Guns) {
        const bool isReal = gun.Type == GunType::Real;
        auto& choice = row.AddChoice<GunnerGiveGunToggleButtonVornView>(int(gun.Type));
        choice.SetIntractableState(gun.Interactable);
        choice.SetText(Texts::Get(isReal ? "match_roles.gun.real" : "match_roles.gun.fake"));
        choice.SetGunIcon(Sprite::Named(isReal ? "pistol" : "gun_fake"));
        choice.SetCountText(gun.Count);
    }
    row.changed.Add(&row, [action = ToggleAction](std::optional<int> chosen) {
        action(chosen ? GunType(*chosen) : GunType::None);
    });
    return dialog;
}

}  // namespace match
