/*
 * Gives the social popups their engine type names and offers two ways to tell the player
 * something. A message opens a popup of its own through the popup manager, while an input error
 * stays in the label that the caller passes in.
 */
#include "social/popups/social_base_popup.h"

#include "engine/motion/tween.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/sounds.h"

using namespace engine;

namespace social {

const TypeOf<SocialBasePopup> SocialBasePopup::type{
    "Features.Social.SocialBasePopup", {Base<ui::BasePopup>(), Operation("Closing", &SocialBasePopup::Closing)}};

const TypeOf<SocialBasePopupAnimation> SocialBasePopupAnimation::type{
    "Features.Social.SocialBasePopupAnimation",
    {Base<ui::BasePopupAnimation>(), Field("contentScale", &SocialBasePopupAnimation::contentScale)}};

const TypeOf<Popup_SocialMessage> Popup_SocialMessage::type{
    "Features.Social.Popup_SocialMessage", {Base<SocialBasePopup>(), Field("message", &Popup_SocialMessage::message)}};

void Popup_SocialMessage::Show(const std::string& text) {
    // If no popup is returned, the text is dropped without a sign.
    if (auto* popup = foundation::Popups().OpenPopup<Popup_SocialMessage>()) popup->SetMessage(text);
}

void ShowInputError(Label& target, const std::string& text) {
    constexpr double kFadeSeconds = 0.1, kShakeSeconds = 0.25, kShakeStrength = 5;
    constexpr int kShakeVibrato = 20;
    target.SetText(text);
    target.GetNode().SetActive(true);
    target.render_alpha = 0;
    Tween::Kill(target.GetNode(), true);
    Tween::FadeRender(target, 1, kFadeSeconds);
    // The shake waits until the fade is over, so the effect takes 0.1 + 0.25 = 0.35 seconds.
    Tween::ShakePosition(target.GetNode(), kShakeStrength, kShakeSeconds, kShakeVibrato).SetDelay(kFadeSeconds);
    foundation::PlaySound(foundation::SoundType::HardError);
}

}  // namespace social
