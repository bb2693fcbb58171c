#pragma once
#include "match/rules/mind.h"
#include "match/transport/packet/packet.h"
#include "practice/match/rules.h"

namespace practice {

template <class R, class F, class T> T MessageOf(R (F::*)(const T&) const);
/// Calls the handler that takes the message's class; false when there is none.
template <class... F> bool Dispatch(const match::Message& message, const F&... handlers) {
    auto tryOne = [&]<class Handler>(const Handler& handler) {
        const auto* body = message.Body<decltype(MessageOf(&Handler::operator()))>();
        if (body) handler(*body);
        return body != nullptr;
    };
    return (tryOne(handlers) || ...);
}

/// Tells a mind what a message to its seat says.
void Hear(Mind& mind, const match::Message& message);

}  // namespace practice
