/*
 * Turns what happens to a connection into events and hands each one to the subscribed handlers in
 * the order they subscribed. The Notify methods build the event, with the current time where it
 * has a time field, and pass it to the one template that walks the list.
 */
#include "match/transport/link/client_event_dispatcher.h"

#include "engine/kernel/clock.h"

namespace match {
namespace {

foundation::DateTime EventTime() { return foundation::DateTime(std::chrono::milliseconds(engine::UnixMillis())); }

}  // namespace

using Handler = NetworkClientEventHandler;

void ClientEventDispatcher::Subscribe(Handler* handler) {
    if (handler) eventHandlers_.push_back(handler);
}

void ClientEventDispatcher::Unsubscribe(Handler* handler) {
    // Drops each entry for this handler, so one call undoes repeated subscriptions.
    std::erase_if(eventHandlers_, [&](auto& subscribed) { return subscribed.Get() == handler; });
}

// E is deduced from the method pointer alone, which is what lets callers write the event as a
// braced list.
template <class E>
void ClientEventDispatcher::NotifyEventHandlers(void (Handler::*method)(const E&), const E& event) const {
    for (auto& handler : std::vector(eventHandlers_))  // a copy: handlers may subscribe meanwhile
        if (handler) engine::Guarded("Error in network client event handler", [&] { ((*handler).*method)(event); });
}

void ClientEventDispatcher::NotifyConnected(const std::string& serverEndpoint) const {
    NotifyEventHandlers(&Handler::OnConnected, {serverEndpoint, EventTime()});
}

void ClientEventDispatcher::NotifyDisconnected(DisconnectedReason reason) const {
    NotifyEventHandlers(&Handler::OnDisconnected, {reason, EventTime()});
}

void ClientEventDispatcher::NotifyConnectionFailed(const std::string& reason) const {
    NotifyEventHandlers(&Handler::OnConnectionFailed, {reason, EventTime()});
}

void ClientEventDispatcher::NotifyMessageReceived(std::string_view message) const {
    NotifyEventHandlers(&Handler::OnMessageReceived, {message});
}

}  // namespace match
