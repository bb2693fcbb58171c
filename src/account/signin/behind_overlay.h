#pragma once
#include "ui/loading/loading_overlay.h"

namespace account {

using SharedOverlay = ui::LoadingOverlay::Share;

inline SharedOverlay ShowOverlay() { return foundation::ServiceLocator::Find<ui::LoadingOverlay>().StartShared(""); }

/// Shows the loading overlay until a request has ended. The overlay is gone when the caller goes on. It may have come
/// with an earlier request, so that it stays between the two.
template <class T> engine::Task<T> BehindOverlay(engine::Task<T> request, SharedOverlay shown = ShowOverlay()) {
    const SharedOverlay overlay = std::move(shown);  // the parameter lives longer than this
    co_return co_await request;
}

}  // namespace account
