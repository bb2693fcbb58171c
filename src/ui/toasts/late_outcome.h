#pragma once
#include "engine/device/texts.h"
#include "net/http/main_server_request.h"
#include "ui/toasts/toasts.h"

// How a call has ended for which the player no longer waits (`isLate` of a `net::SendOnce`). `action` names what the
// player did, such as "Leaving the group".
namespace ui {

inline void ToastLateOutcome(const std::string& action, bool isDone) {
    Toast(engine::Texts::Get(isDone ? "app.outcome_done" : "app.outcome_not_done", {action}));
}

/// Passes the reply on, and tells a late one in a toast.
template <class T> engine::Task<net::Reply<T>> ToastWhenLate(engine::Task<net::Reply<T>> sent, std::string action) {
    auto reply = co_await sent;
    if (reply.isLate) ToastLateOutcome(action, bool(reply));
    co_return reply;
}

}  // namespace ui
