#pragma once
#include "ui/loading/loading_overlay.h"

namespace account {

/// Shows the loading overlay until a request has ended. The overlay is gone when the caller goes on.
template <class T> engine::Task<T> BehindOverlay(engine::Task<T> request) {
    ui::Loading loading;
    co_return co_await request;
}

}  // namespace account
