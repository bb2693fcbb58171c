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
const TypeOf<Popup_DefaultPrefab> Popup_DefaultPrefab::type{
    "Features.Core.PopupBase.Popup_DefaultPrefab",
    {Base<BasePopup>(), Operation("ClosePopup", &Popup_DefaultPrefab::ClosePopup)}};
const TypeOf<PopupTester> PopupTester::type{
    "Features.Core.PopupBase.PopupTester",
    {Field("popup", &PopupTester::popup), Operation("OpenPopup", &PopupTester::OpenPopup)}};
const TypeOf<PopupsCanvasHolderObject> PopupsCanvasHolderObject::type{
    "Features.Core.PopupBase.PopupsCanvasHolderObject", {Field("id", &PopupsCanvasHolderObject::id)}};

void BasePopup::OnCreate() {
    popupAnimation = &GetNode().FindOrAdd<BasePopupAnimation>();
    if (Node* scrim = GetNode().Look("Scrim"); scrim && !backgroundButton) backgroundButton = scrim->Find<Button>();
    if (isBackgroundClickable && backgroundButton) backgroundButton->clicked.Add(this, [this] { Close({}, 0.1f); });
}

void BasePopup::OnEnable() {
    PopupRegistry::Register(this);
    popupAnimation->StartOpenAnimation({this, [this] { onOpen_(); }}, openDelay_);
}

void BasePopup::OnDisable() {
    PopupRegistry::Unregister(this);
    closing_ = false;
    closed_.Clear();
}

void BasePopup::Close(Callback<void()> onClose, float closeDelay) {
    closed_.Add(std::move(onClose));
    if (closing_) return;
    Callback<void()> end{this, [this] {
                             closed_.Raise();
                             Page::Close();
                         }};
    if (!Enabled()) return end();  // nothing would move
    popupAnimation->StartCloseAnimation(end, closeDelay);
    closing_ = true;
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

void PopupTester::OpenPopup() {
    if (const Type* wanted = Type::Find(popup); wanted && wanted->Is(BasePopup::type))
        foundation::Popups().OpenPopupUntyped(*wanted);
}

// ---- PopupRegistry

std::vector<Ref<BasePopup>> PopupRegistry::active;

void PopupRegistry::Register(BasePopup* popup) {
    if (popup && std::find(active.begin(), active.end(), popup) == active.end()) active.push_back(popup);
}

void PopupRegistry::Unregister(BasePopup* popup) {
    std::erase_if(active, [&](auto& other) { return !other || other.Get() == popup; });
}

int PopupRegistry::Count() {
    return int(std::count_if(active.begin(), active.end(), [](auto& popup) { return bool(popup); }));
}

void PopupRegistry::CloseAll(float closeDelay, Callback<void()> onAllClosed) {
    std::vector<Ref<BasePopup>> open;
    for (auto& popup : active)
        if (popup && popup->GetNode().Active()) open.push_back(popup);
    if (open.empty()) return onAllClosed();

    auto count = std::make_shared<std::size_t>(open.size());
    auto one_less = [count, onAllClosed] {
        if (--*count == 0) onAllClosed();
    };
    for (auto& popup : open) {
        try {
            popup->Close({popup.Get(), one_less}, closeDelay);
        } catch (...) {
            LogException("closing a popup");
            one_less();
        }
    }
}

}  // namespace ui
