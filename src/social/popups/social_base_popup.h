#pragma once
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"

namespace social {

/// Base of the social and group popups. Opening, closing and the tap beside it are those of every popup.
class SocialBasePopup : public ui::BasePopup {
public:
    static const engine::TypeOf<SocialBasePopup> type;  // its operation: Closing

    /// Closes after a button's press animation.
    void Closing() { Close({}, kCloseDelay); }
};

/// For a popup whose content rests at a scale of its own.
class SocialBasePopupAnimation final : public ui::BasePopupAnimation {
public:
    static const engine::TypeOf<SocialBasePopupAnimation> type;

    float contentScale = 1;

    double GetTargetScale() override { return maxScale * contentScale; }
};

/// One line from the server, or the result of an action.
class Popup_SocialMessage final : public SocialBasePopup {
public:
    static const engine::TypeOf<Popup_SocialMessage> type;

    static void Show(const std::string& text);
    void SetMessage(const std::string& text) { message->SetText(text); }

private:
    engine::Ref<engine::Label> message;
};

/// Fades an error in, shakes it and plays the error's sound.
void ShowInputError(engine::Label& target, const std::string& text);

}  // namespace social
