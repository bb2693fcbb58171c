/*
 * Gives pages their delayed calls and their way to the popup and state manager. Delays by time and
 * by frames are both coroutines run under WhileEnabled, so a page disabled in the meantime doesn't
 * get its call.
 */
#include "foundation/screens/page.h"

#include "foundation/screens/popup_and_state_manager.h"

namespace foundation {
namespace {

// Takes the callback by value, so the coroutine owns it after the caller has returned.
engine::Task<> CallAfter(double seconds, engine::Callback<void()> call) {
    co_await engine::Seconds(seconds);
    call();
}
engine::Task<> CallAfterFrames(int frames, engine::Callback<void()> call) {
    // For zero or fewer frames the loop is skipped and the call comes without a wait.
    while (frames-- > 0)
        co_await engine::EndOfFrame();
    call();
}

}  // namespace

const engine::TypeOf<PrimitiveGameManager> PrimitiveGameManager::type{"Zolvane.Fundamental.Game.PrimitiveGameManager",
                                                                      {}};
const engine::TypeOf<Page> Page::type{
    "Zolvane.Fundamental.Game.Page",
    {engine::Base<PrimitiveGameManager>(), engine::Field("canForceClose", &Page::canForceClose),
     engine::Field("backButtonWorks", &Page::backButtonWorks), engine::Field("preCloseDelay", &Page::preCloseDelay),
     engine::Operation("Close", &Page::Close), engine::Operation("Back", &Page::Back)}};

AbstractGameSpecificPopupAndStateManager* PrimitiveGameManager::PopupAndStateManagerInstance() {
    // Null also when the manager is of another class, so callers must check, as Close does.
    return dynamic_cast<AbstractGameSpecificPopupAndStateManager*>(GeneralPurposePopupAndStateManager::Instance());
}

void PrimitiveGameManager::DelayCall(double seconds, engine::Callback<void()> call) {
    WhileEnabled(CallAfter(seconds, std::move(call))).Forget();
}

void Page::Close() {
    if (auto* manager = PopupAndStateManagerInstance()) manager->Back(this);
}

void Page::Reset() { GetNode().name = GetType()->ShortName(); }

void Page::Wait(double delay, engine::Callback<void()> call) {
    if (delay > 0)
        DelayCall(delay, std::move(call));
    else
        WaitFrame(std::move(call), 2);
}

void Page::WaitFrame(engine::Callback<void()> call, int frames) {
    WhileEnabled(CallAfterFrames(frames, std::move(call))).Forget();
}

}  // namespace foundation
