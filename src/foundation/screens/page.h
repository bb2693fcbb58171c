#pragma once
#include "engine/kernel/type.h"

namespace foundation {

class AbstractGameSpecificPopupAndStateManager;

/// What screens are made of: a component that reaches the popup and state manager.
class PrimitiveGameManager : public engine::Component {
public:
    static const engine::TypeOf<PrimitiveGameManager> type;
    /// The game's one popup and state manager, or null before there is one.
    static AbstractGameSpecificPopupAndStateManager* PopupAndStateManagerInstance();

    void SetVisible(bool visible) { GetNode().SetActive(visible); }
    bool Visible() const { return GetNode().ActiveSelf(); }
    /// Calls after so many seconds of game time, unless this is disabled before.
    void DelayCall(double seconds, engine::Callback<void()> call);
};

/// A state, which fills the screen, or a popup, which lies over it. Each kind of page is a class of its own with a
/// template named like it, and is opened by the popup and state manager.
class Page : public PrimitiveGameManager {
public:
    static const engine::TypeOf<Page> type;  // its operations: Close, Back

    // Set by the template.
    bool canForceClose = true;  // CloseAllClosablePopup closes it
    bool backButtonWorks = true;
    double preCloseDelay = 0;  // seconds for which a closed page still shows

    /// Called when the page is being closed; the answer is for how many seconds it still shows. A closing motion starts
    /// here.
    virtual double PreClose() { return preCloseDelay; }
    /// The device's back key, while this page is on top.
    virtual void Back() {
        if (backButtonWorks) Close();
    }
    virtual void Close();
    /// Gives the page's node the name of its class again.
    virtual void Reset();

    void SetPreCloseDelay(double delay) { preCloseDelay = delay; }
    void DisableBackButton() { backButtonWorks = false; }
    void EnableBackButton() { backButtonWorks = true; }
    /// Calls after so many seconds; for none, when this frame and the next are over.
    void Wait(double delay, engine::Callback<void()> call);
    /// Calls when so many frames are over.
    void WaitFrame(engine::Callback<void()> call, int frames);
};

}  // namespace foundation
