#pragma once
#include "engine/view/button.h"
#include "ui/toasts/toast_model.h"

namespace ui {

class ToastItem;

/// The canvas over all others in which toasts appear, one below the other. It stays when the scene changes.
class ToastsParent final : public engine::Component {
public:
    static const engine::TypeOf<ToastsParent> type;
    static ToastsParent& Get();  // made at the first toast
    ToastItem& Show(const ToastModel& toast);

private:
    engine::Ref<engine::Node> container;
};

/// One toast.
class ToastItem final : public engine::Component {
public:
    static const engine::TypeOf<ToastItem> type;
    void Setup(const ToastModel& toast);
    void Close();
    void OnButtonClick();

private:
    engine::Task<> ShowFor(float seconds);

    engine::Ref<engine::Label> text;
    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Button> agreedButton;
    engine::Callback<void()> agreedAction;
};

/// Breaks a text into lines of at most `length` letters, between words where possible.
std::string BreakLines(const std::string& text, int length);

}  // namespace ui
