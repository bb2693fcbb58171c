/*
 * Puts hints and errors into a form's single line or into a popup. ShowHint and ShowError share
 * Show, which clears away a running animation before it changes the line. ExplainFailure remembers
 * its popup, and ShowErrorMessagePopup looks at that first, so one failed request doesn't bring up
 * two windows.
 */
#include "account/signin/login_signup_errors.h"

#include "foundation/services/state_service.h"
#include "foundation/settings/sounds.h"
#include "ui/popups/popup_message.h"

using namespace engine;

namespace account {
namespace {

void Show(Label& line, const std::string& text, const char* look) {
    // ShowError shakes the node and fades the label, so both have to be stopped before the line is
    // used again.
    Tween::Kill(line.GetNode(), true);
    Tween::Kill(line, true);
    line.SetLook(look);
    line.SetText(text);
    line.GetNode().SetActive(true);
}

struct Explanation final : foundation::StateService<Explanation> {
    Ref<ui::Popup_Message> popup;
};

}  // namespace

void ShowHint(Label& line, const std::string& text) { Show(line, text, "secondary"); }

void ShowError(Label& line, const std::string& text) {
    constexpr double kFadeSeconds = 0.1;
    constexpr double kShakeSeconds = 0.25;
    constexpr double kShakeStrength = 5;
    constexpr int kShakeVibrato = 20;
    Show(line, text, "error");
    // Starts invisible and fades in for 0.1 seconds; the shake waits for that and takes 0.25, so
    // the whole lasts 0.35 seconds.
    line.render_alpha = 0;
    Tween::FadeRender(line, 1, kFadeSeconds).SetRealTime();
    Tween::ShakePosition(line.GetNode(), kShakeStrength, kShakeSeconds, kShakeVibrato)
        .SetDelay(kFadeSeconds)
        .SetRealTime();
    foundation::PlaySound(foundation::SoundType::HardError);
}

void HideLine(Label& line) { line.GetNode().SetActive(false); }

void ExplainFailure(const ui::DialogDto& explanation) {
    Explanation::Get().popup = &ui::Popup_Message::Show(explanation);
}

void ShowErrorMessagePopup(const std::string& title, const std::string& message) {
    // Returns before the sound as well, and this title and message are dropped, not kept for
    // later.
    if (Explanation::Get().popup) return;
    foundation::PlaySound(foundation::SoundType::HardError);
    ui::Popup_Message::Show({.Title = title, .Content = message, .Kind = ui::DialogKind::Error});
}

void PopIn(Node& mark, double delay) {
    constexpr double kSeconds = 0.22;
    constexpr double kOvershoot = 2;
    Tween::Kill(mark, true);
    // The mark has no size until the delay is over, so marks with different delays can appear one
    // after another.
    mark.rect.scale = {};
    Tween growing = Tween::Scale(mark, {1, 1}, kSeconds).SetEase(Ease::OutBack, kOvershoot);
    growing.SetDelay(delay).SetRealTime().OnEnd(&mark, [&mark] { mark.rect.scale = {1, 1}; });
}

}  // namespace account
