/*
 * Takes a popup from its opening animation to its removal from the stack. OnCreate connects the
 * animation and the button behind the popup, and each OnEnable plays the opening with the delay
 * and callback that OnOpenAction stored, so that must be called earlier. Close gathers callbacks
 * in closed_ and starts the closing animation once, and FinishClosing runs them.
 */
#include "ui/popups/base_popup.h"

#include "engine/view/text_input.h"
#include "ui/popups/popup_scrims.h"
#include "ui/toasts/toasts.h"
#include "ui/util/presenter_utility.h"

using namespace engine;

namespace ui {

const TypeOf<BasePopup> BasePopup::type{
    "Features.Core.PopupBase.BasePopup",
    {Base<Page>(), Field("isBackgroundClickable", &BasePopup::isBackgroundClickable),
     Optional("backgroundButton", &BasePopup::backgroundButton),
     Operation("OnComingSoonClick", &BasePopup::OnComingSoonClick)}};
const TypeOf<PopupsCanvasHolderObject> PopupsCanvasHolderObject::type{
    "Features.Core.PopupBase.PopupsCanvasHolderObject", {Field("id", &PopupsCanvasHolderObject::id)}};

namespace {

/// Knows when the popup was opened: a tap beside it soon after that still belongs to what opened it.
class Opening final : public Component {
public:
    // Taken at each enabling, so a popup that is shown again gets its half second anew.
    void OnEnable() override { openedAt_ = Loop::Get().real.now; }
    bool MayBeDoubleTap() const {
        constexpr double kSeconds = 0.5;
        return Loop::Get().real.now < openedAt_ + kSeconds;
    }

private:
    double openedAt_ = 0;
};

/// A tap beside a field is meant to put a phone's keyboard away, and mustn't throw away what was typed.
bool HasField(const Node& popup) { return !popup.FindAll<TextInput>(/*inactive=*/false).empty(); }

}  // namespace

void BasePopup::OnCreate() {
    popupAnimation = &GetNode().FindOrAdd<BasePopupAnimation>();
    // A button set in the template goes before the one found on "Scrim".
    if (Node* scrim = GetNode().Look("Scrim"); scrim && !backgroundButton) backgroundButton = scrim->Find<Button>();
    // Read only here: changing isBackgroundClickable after OnCreate has no effect.
    if (isBackgroundClickable && backgroundButton)
        backgroundButton->clicked.Add(this, [this, &opening = GetNode().Add<Opening>()] {
            if (!opening.MayBeDoubleTap() && !HasField(GetNode())) Close({}, kCloseDelay);
        });
}

void BasePopup::OnEnable() {
    if (auto* manager = PopupAndStateManagerInstance()) manager->GetNode().FindOrAdd<PopupScrims>();
    popupAnimation->StartOpenAnimation({this, [this] { onOpen_(); }}, openDelay_);
}

void BasePopup::OnDisable() {
    // A popup disabled in the middle of closing drops its waiting callbacks. If closing_ stayed
    // set, Close would return early the next time the popup is shown.
    closing_ = false;
    closed_.Clear();
}

void BasePopup::Close(Callback<void()> onClose, float closeDelay) {
    // Added before the check, so a call during the animation still gets its callback.
    closed_.Add(std::move(onClose));
    if (closing_) return;
    if (!Enabled()) return FinishClosing();  // a hidden popup plays no animation
    popupAnimation->StartCloseAnimation({this, &BasePopup::FinishClosing}, closeDelay);
    closing_ = true;
}

Panel* BasePopup::Scrim() {
    Node* scrim = GetNode().Look("Scrim");
    auto* panel = scrim && scrim->ActiveSelf() ? scrim->Find<Panel>() : nullptr;
    return panel && panel->style == "scrim" ? panel : nullptr;
}

void BasePopup::Show(double share) {
    // A popup whose share never leaves 1 gets no CanvasGroup from here.
    if (std::exchange(share_, share) != share) GetNode().FindOrAdd<CanvasGroup>().alpha = share;
}

void BasePopup::FinishClosing() {
    // The callbacks run before the page itself is closed.
    closed_.Raise();
    Page::Close();
}

BasePopup& BasePopup::DisableBackgroundClose() {
    if (backgroundButton) backgroundButton->interactable = false;
    return *this;
}

void BasePopup::OnOpenAction(Callback<void()> onOpen, float openDelay) {
    onOpen_ = std::move(onOpen);
    openDelay_ = openDelay;
}

void BasePopup::OnComingSoonClick() { Toast(ToastKey::FeatureComingSoon); }
void BasePopup::SetMaxScale() { popupAnimation->SetMaxScale(float(PresenterUtility::ScreenFitScale())); }

}  // namespace ui
