/*
 * Runs the fade, the taps and the icon change of an emote button. Two facts decide whether it can
 * be seen, the button's interactable flag and hasHit_. SetInteractable changes the first and
 * SetIconAsset the second, and both then call FadeInOrOut, which reads the two again and fades to
 * the result.
 */
#include "match/seats/emotes/player_emote_button_view.h"

#include "engine/motion/tween.h"
#include "match/core/texts/locale_provider.h"

using namespace engine;

namespace match {

const TypeOf<PlayerEmoteButtonView> PlayerEmoteButtonView::type{
    "Vorn.PlayerEmoteButtonView",
    {Base<VornView>(), Field("button", &PlayerEmoteButtonView::button),
     Field("visibility", &PlayerEmoteButtonView::visibility), Field("back", &PlayerEmoteButtonView::back),
     Field("icon", &PlayerEmoteButtonView::icon)}};
const TypeOf<PlayerEmoteButtonVornViewNew> PlayerEmoteButtonVornViewNew::type{"Vorn.PlayerEmoteButtonVornViewNew",
                                                                              {Base<PlayerEmoteButtonView>()}};

void PlayerEmoteButtonView::SetIconAsset(const EmoteAsset& asset) {
    constexpr double kSeconds = 0.5;
    // WaitForHit may have switched the whole node off, and then no fade would bring it into view.
    GetNode().SetActive(true);
    // Must be set before the fade below reads it. It is not set back, so after a first hit Hide
    // stops the taps but leaves the icon in view.
    hasHit_ = true;
    FadeInOrOut();
    Node& picture = icon->GetNode();
    // The old icon shrinks to nothing, is swapped at scale 0 where nobody sees the change, and the
    // new one grows to IconScale, 3 or 2 by the form. The id is copied because the callback runs
    // half a second after the asset reference was passed in.
    Sequence(picture)
        .Append(Tween::Scale(picture, {0, 0}, kSeconds).SetEase(Ease::OutQuad))
        .Call(this,
              [this, id = asset.Id] {
                  back->style = "number";  // a bomb can't be seen on the dark one
                  icon->Show(id);
              })
        .Append(Tween::Scale(picture, {IconScale(), IconScale()}, kSeconds).SetEase(Ease::InQuad));
}

void PlayerEmoteButtonView::SetButtonAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void PlayerEmoteButtonView::Show() { SetInteractable(!LocaleProvider::IsForeignLanguage()); }

void PlayerEmoteButtonView::SetInteractable(bool interactable) {
    button->interactable = interactable;
    visibility->blocks_touches = interactable;  // or a tap on the face behind it would be lost
    FadeInOrOut();
}

void PlayerEmoteButtonView::FadeInOrOut() {
    constexpr double kSeconds = 0.25;
    // A fade still under way would pull the alpha towards its own target.
    Tween::Kill(*visibility);
    Tween::Fade(*visibility, button->interactable || hasHit_ ? 1 : 0, kSeconds);
}

}  // namespace match
