#pragma once
#include "engine/kernel/task.h"

namespace ui {

/// Pictures decorate a screen. It waits for them at most this long, then opens with what it has, and the others show
/// when they come.
///
///     auto banner = assets::RemoteImage::Load(url);
///     co_await ui::WaitForDecoration(banner);
///     popup->Setup(banner);  // RemoteImage::ReplaceWhenLoaded(*image, banner)
inline constexpr double kMaxDecorationSeconds = 3;

template <class T> engine::Task<> WaitForDecoration(engine::Task<T> decoration) {
    co_await engine::WhenAny(decoration, engine::RealSeconds(kMaxDecorationSeconds));
}

}  // namespace ui
