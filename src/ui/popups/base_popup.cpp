#include "ui/popups/base_popup.h"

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

constexpr double kCoverSeconds = 0.2;

/// Knows when the popup was opened: a tap beside it soon after that still belongs to what opened it.
class Opening final : public Component {
public:
    void OnEnable() override { openedAt_ = Loop::Get().real.now; }
    bool MayBeDoubleTap() const {
        constexpr double kSeconds = 0.5;
        return Loop::Get().real.now < openedAt_ + kSeconds;
    }

private:
    double openedAt_ = 0;
};

}  // namespace

void BasePopup::OnCreate() {
    popupAnimation = &GetNode().FindOrAdd<BasePopupAnimation>();
    if (Node* scrim = GetNode().Look("Scrim"); scrim && !backgroundButton) backgroundButton = scrim->Find<Button>();
    if (isBackgroundClickable && backgroundButton)
        backgroundButton->clicked.Add(this, [this, &opening = GetNode().Add<Opening>()] {
            if (!opening.MayBeDoubleTap()) Close({}, kCloseDelay);
        });
}

void BasePopup::OnEnable() {
    ShowNewestPopup();
    popupAnimation->StartOpenAnimation({this, [this] { onOpen_(); }}, openDelay_);
}

void BasePopup::OnDisable() {
    closing_ = false;
    closed_.Clear();
    ShowNewestPopup();
}

void BasePopup::Close(Callback<void()> onClose, float closeDelay) {
    closed_.Add(std::move(onClose));
    if (closing_) return;
    if (!Enabled()) return FinishClosing();  // a hidden popup plays no animation
    popupAnimation->StartCloseAnimation({this, &BasePopup::FinishClosing}, closeDelay);
    closing_ = true;
    ShowNewestPopup();
}

void BasePopup::ShowNewestPopup() {
    auto* manager = PopupAndStateManagerInstance();
    if (!manager) return;
    const auto& popups = manager->OpenPopups();
    const bool isNew = Enabled() && std::ranges::find(popups, this, &Ref<Page>::Get) == popups.end();
    bool isCovered = isNew && !closing_ && DimsScreen() && !popupAnimation->quiet;
    for (auto& page : popups) {
        auto* popup = dynamic_cast<BasePopup*>(page.Get());
        if (!popup || !popup->Enabled() || popup->closing_ || !popup->DimsScreen()) continue;
        popup->SetCovered(isCovered);
        isCovered |= !popup->popupAnimation->quiet;
    }
}

bool BasePopup::DimsScreen() {
    Node* scrim = GetNode().Look("Scrim");
    const auto* panel = scrim && scrim->ActiveSelf() ? scrim->Find<Panel>() : nullptr;
    return panel && panel->style == "scrim";
}

void BasePopup::SetCovered(bool covered) {
    if (std::exchange(covered_, covered) == covered) return;
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    Tween::Kill(group);
    Tween::Fade(group, covered ? 0 : 1, kCoverSeconds);
}

void BasePopup::FinishClosing() {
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
