/*
 * Fits the loading popup to a message, a bare spinner or a countdown. Setup chooses the width and
 * whether the label shows, and starts CountDown if a time is given. CountDown then rewrites the
 * label each second and calls the action at the end, without closing the popup.
 */
#include "ui/loading/popup_loading.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"

using namespace engine;

namespace ui {
namespace {

constexpr float kAppearDelay = 0.15f;

}  // namespace

const TypeOf<Popup_Loading> Popup_Loading::type{
    "Features.LayerOne.Loading.Popup_Loading",
    {Base<BasePopup>(), Field("message", &Popup_Loading::message),
     Field("secondLocalizedString", &Popup_Loading::secondLocalizedString)}};

void Popup_Loading::OnCreate() {
    BasePopup::OnCreate();
    OnOpenAction({}, kAppearDelay);
}

Popup_Loading& Popup_Loading::Setup(const std::string& messageText, int targetTimespan,
                                    Callback<void()> doneActionAfterTimerFinish) {
    constexpr double kWithText = 620, kSpinnerOnly = 240;
    GetNode().SetActive(true);
    message->SetText(messageText);
    // A countdown needs the label even when the message is blank, because the seconds are written
    // into it.
    const bool hasText = !IsBlank(messageText) || targetTimespan > 0;
    message->GetNode().SetActive(hasText);
    message->GetNode().Parent()->rect.SetWidth(hasText ? kWithText : kSpinnerOnly);
    if (targetTimespan > 0)
        WhileEnabled(CountDown(messageText, targetTimespan, std::move(doneActionAfterTimerFinish))).Forget();
    return *this;
}

// Takes its text by value, since the coroutine goes on after Setup has returned and a reference
// could dangle by then.
Task<> Popup_Loading::CountDown(std::string text, int counter, Callback<void()> done) {
    // From 3, it shows 3, 2 and 1 for a second each and calls the action after the third wait; 0
    // is never shown.
    for (; counter > 0; --counter) {
        message->SetText(text + " \n " + utf8::PersianDigits(std::to_string(counter)) +
                         Texts::Get(secondLocalizedString));
        co_await RealSeconds(1);
    }
    done();
}

}  // namespace ui
