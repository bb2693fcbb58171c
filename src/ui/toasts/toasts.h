/*
 * Lets a feature show a toast in one call: both overloads find the ToastController, which must be
 * registered by then, and fire with its default place, Instantly.
 */
#pragma once
#include "ui/toasts/toast_controller.h"
#include "ui/toasts/toasts_parent.h"

namespace ui {

/// Shows a toast now: `ui::Toast(ToastKey::FriendRequestSent);`
inline void Toast(ToastKey key, const std::vector<std::string>& args = {}, float duration = 3) {
    foundation::ServiceLocator::Find<ToastController>().FireToast(key, args, duration);
}

inline void Toast(const std::string& text, float duration = 3) {
    foundation::ServiceLocator::Find<ToastController>().FireToast(text, duration);
}

}  // namespace ui
