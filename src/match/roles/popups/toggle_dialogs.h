#pragma once
#include "match/roles/popups/gameplay_popup_view.h"

// Dialogs with a row of choices, of which one or none is selected. They serve roles that no server deals yet.
namespace match {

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
