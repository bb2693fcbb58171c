/*
 * Builds the given icons into a grid and closes the popup with the action of the one that is
 * tapped.
 */
#include "lobby/home/popup_more_icons.h"

#include "lobby/home/home_icon.h"

using namespace engine;

namespace lobby {

const TypeOf<Popup_MoreIcons> Popup_MoreIcons::type{"Features.MainPage.Popup_MoreIcons",
                                                    {Base<ui::BasePopup>(), Field("grid", &Popup_MoreIcons::grid)}};

void Popup_MoreIcons::Setup(const std::vector<ui::HomeIcon>& icons) {
    for (auto& icon : icons)
        BuildHomeIcon(icon, *grid, {this, [this, action = icon.action] { Choose(action); }});
}

void Popup_MoreIcons::Choose(const Callback<void()>& action) {
    // `chosen_` stays true after the first tap, so a second one can't hand Close another action.
    if (!std::exchange(chosen_, true)) Close(action);
}

}  // namespace lobby
