#pragma once
#include "match/roles/popups/gameplay_popup_view.h"

// Dialogs with a row of choices, of which one or none is selected. They serve roles that no server deals yet.
namespace match {

/// One choice of the row.
class ToggleButtonVornView : public VornView {
public:
    static const engine::TypeOf<ToggleButtonVornView> type;
    void SetText(const std::string& choice) { text->SetText(choice); }
    void SetSelected(bool selected) { backgroundImage->style = selected ? "button.gold" : "button.violet"; }
    void SetButtonAction(engine::Callback<void()> action) { button->SetClick(this, std::move(action)); }
    void SetIntractableState(bool interactable) { button->interactable = interactable; }

private:
    engine::Ref<engine::Panel> backgroundImage;
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Button> button;
};

/// A kind of gun, with its picture and how many there are.
class GunnerGiveGunToggleButtonVornView final : public ToggleButtonVornView {
public:
    static const engine::TypeOf<GunnerGiveGunToggleButtonVornView> type;
    void SetGunIcon(const engine::Sprite& icon) { gunIcon->sprite = icon; }
    void SetCountText(int count);

private:
    engine::Ref<engine::Image> gunIcon;
    engine::Ref<engine::Label> gunCountText;
};

/// Numbers to choose from.
struct GameplayBoomberPopupBuilder {
    static constexpr int kNoPassword = -1;
    GameplayPopupBuilder Dialog;
    std::vector<int> Passwords;
    engine::Callback<void(int)> ToggleAction;  // kNoPassword when the selected one is tapped again

    GameplayPopupView& Open() const;
};

enum class GunType { Real, Fake, None };

/// Kinds of guns to choose from.
struct GameplayGunnerPopupBuilder {
    struct Gun {
        GunType Type;
        int Count = 0;
        bool Interactable = true;
    };
    GameplayPopupBuilder Dialog;
    std::vector<Gun> Guns;
    engine::Callback<void(GunType)> ToggleAction;  // None when the selected one is tapped again

    GameplayPopupView& Open() const;
};

}  // namespace match
