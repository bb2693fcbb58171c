#include "account/signin/login_signup_errors.h"

#include "foundation/settings/sounds.h"
#include "ui/popups/popup_message.h"

using namespace engine;

namespace account {
namespace {

void Show(Label& line, const ui::LocalizedText& text, const char* look) {
    Tween::Kill(line.GetNode(), true);
    Tween::Kill(line, true);
    line.SetLook(look);
    line.SetKey(text.Key());
    line.GetNode().SetActive(true);
}

}  // namespace

void ShowHint(Label& line, const ui::LocalizedText& text) { Show(line, text, "secondary"); }

void ShowError(Label& line, const ui::LocalizedText& text) {
    Show(line, text, "error");
    line.render_alpha = 0;
    Tween::FadeRender(line, 1, 0.1).SetRealTime();
    Tween::ShakePosition(line.GetNode(), 5, 0.25, 20).SetDelay(0.1).SetRealTime();
    foundation::PlaySound(foundation::SoundType::HardError);
}

void HideLine(Label& line) { line.GetNode().SetActive(false); }

void ShowErrorMessagePopup(const std::string& title, const std::string& message) {
    foundation::PlaySound(foundation::SoundType::HardError);
    ui::Popup_Message::Show({.Title = title, .Content = message});
}

void PopIn(Node& mark) {
    Tween::Kill(mark, true);
    mark.rect.scale = {};
    Tween::Scale(mark, {1, 1}, 0.22).SetEase(Ease::OutBack, 2).SetRealTime().OnEnd(&mark, [&mark] {
        mark.rect.scale = {1, 1};
    });
}

}  // namespace account
