#pragma once
#include "engine/view/button.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "ui/popups/answers.h"
#include "ui/popups/popup_animation.h"

namespace ui {

/// Base of all popups: opens and closes with the game's motion, and closes when the player taps beside it. README.md in
/// this folder shows how to write one.
class BasePopup : public foundation::Page {
public:
    static const engine::TypeOf<BasePopup> type;

    // Set by the template, if at all.
    bool isBackgroundClickable = true;
    engine::Ref<engine::Button> backgroundButton;  // the one on "Scrim"

    /// The way of all buttons, taps beside the popup and the back key: plays the closing motion, then calls `onClose`,
    /// then hands the popup to the manager. Called again meanwhile, it only adds its call.
    void Close(engine::Callback<void()> onClose, float closeDelay = 0);
    void Close() override { Close({}, 0); }
    /// For popups that must be answered; DisableBackButton does the same for the back key.
    BasePopup& DisableBackgroundClose();
    void OnComingSoonClick();

    void OnCreate() override;  // what derives from this calls these two first
    void OnEnable() override;
    void OnDisable() override;

protected:
    /// For OnCreate: calls when the popup has opened, `openDelay` seconds later than usual.
    void OnOpenAction(engine::Callback<void()> onOpen, float openDelay = 0);
    void SetMaxScale();  // smaller on narrow screens
    engine::Ref<BasePopupAnimation> popupAnimation;

private:
    engine::Callback<void()> onOpen_;
    float openDelay_ = 0;
    engine::Event<> closed_;
    bool closing_ = false;
};

/// For templates that need no code of their own.
class Popup_DefaultPrefab final : public BasePopup {
public:
    static const engine::TypeOf<Popup_DefaultPrefab> type;
    Popup_DefaultPrefab& Setup() { return *this; }
    void ClosePopup() { Close({}, 0.1f); }
};

/// For developers: a button that runs its OpenPopup opens the popup of that name.
class PopupTester final : public engine::Component {
public:
    static const engine::TypeOf<PopupTester> type;
    std::string popup;
    void OpenPopup();
};

/// The popups that are on the screen now.
class PopupRegistry {
public:
    static void Register(BasePopup* popup);
    static void Unregister(BasePopup* popup);
    static int Count();
    /// Closes them all in the usual way, and calls when the last one has.
    static void CloseAll(float closeDelay, engine::Callback<void()> onAllClosed = {});
    static void CloseAllImmediate(engine::Callback<void()> onAllClosed = {}) { CloseAll(0, std::move(onAllClosed)); }

private:
    static std::vector<engine::Ref<BasePopup>> active;
};

/// Marks the canvas of a scene on which popups appear.
class PopupsCanvasHolderObject final : public engine::Component {
public:
    static const engine::TypeOf<PopupsCanvasHolderObject> type;
    int id = 0;
};

}  // namespace ui
