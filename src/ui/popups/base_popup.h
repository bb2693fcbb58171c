#pragma once
#include "engine/view/button.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "ui/popups/answers.h"
#include "ui/popups/popup_animation.h"

namespace ui {

/// Base of all popups: animates its opening and closing, and closes on a tap beside it, unless it has a field to type
/// in. Where one dims the screen, those below it fade out until it closes. src/ui/README.md shows how to write one.
class BasePopup : public foundation::Page {
public:
    static const engine::TypeOf<BasePopup> type;

    static constexpr float kCloseDelay = 0.1f;  // lets a button finish its press animation

    // Optional in the template.
    bool isBackgroundClickable = true;
    engine::Ref<engine::Button> backgroundButton;  // the one on "Scrim"

    /// Plays the closing animation, calls `onClose`, and takes the popup off the stack. Buttons, taps beside the popup
    /// and the back key all end here. A second call during the animation only adds its callback.
    void Close(engine::Callback<void()> onClose, float closeDelay = 0);
    void Close() override { Close({}, 0); }
    /// For popups that must be answered; DisableBackButton does the same for the back key.
    BasePopup& DisableBackgroundClose();
    void OnComingSoonClick();

    void OnCreate() override;  // an override of these three calls the base first
    void OnEnable() override;
    void OnDisable() override;

protected:
    /// Call it in OnCreate. The popup opens `openDelay` seconds later than usual, and then calls `onOpen`.
    void OnOpenAction(engine::Callback<void()> onOpen, float openDelay = 0);
    void SetMaxScale();  // smaller on narrow screens
    engine::Ref<BasePopupAnimation> popupAnimation;

private:
    friend class PopupScrims;
    void FinishClosing();
    engine::Panel* Scrim();  // null when it doesn't dim the screen
    bool IsQuiet() const { return popupAnimation->quiet; }
    void Show(double share);

    engine::Callback<void()> onOpen_;
    float openDelay_ = 0;
    engine::Event<> closed_;
    bool closing_ = false;
    double share_ = 1;  // how much of it shows: less while a newer popup covers it
};

/// Marks the canvas of a scene on which popups appear.
class PopupsCanvasHolderObject final : public engine::Component {
public:
    static const engine::TypeOf<PopupsCanvasHolderObject> type;
    int id = 0;
};

}  // namespace ui
