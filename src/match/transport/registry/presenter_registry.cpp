#include "match/transport/registry/presenter_registry.h"

#include <deque>

#include "match/transport/contract/flow.h"

namespace match {
namespace {

std::deque<Message> waiting;
bool is_ready = false;

void Report(const std::string& what, const std::exception& error) {
    engine::LogException(what.c_str());
    if (!foundation::ServiceLocator::IsInited()) return;
    if (auto* events = foundation::ServiceLocator::TryFind<foundation::EventManager>())
        events->Propagate(PresenterFailed(what + ": " + error.what()), nullptr);
}

}  // namespace

std::map<MessageKind, std::vector<PresenterRegistry::Handler>> PresenterRegistry::handlers_;

engine::Event<const Message&>& PresenterRegistry::Arrived() {
    static engine::Event<const Message&> arrived;
    return arrived;
}

void PresenterRegistry::Add(MessageKind kind, Handler handler) { handlers_[kind].push_back(std::move(handler)); }

void PresenterRegistry::Clear() {
    handlers_.clear();
    waiting.clear();
    is_ready = false;
}

void PresenterRegistry::SetReady() {
    is_ready = true;
    while (is_ready && !waiting.empty()) {  // a presenter may end the match
        Message message = std::move(waiting.front());
        waiting.pop_front();
        FastForward(message);
    }
}

void PresenterRegistry::InvokePresenters(const Message& message) {
    Arrived().Raise(message);
    if (!is_ready)
        waiting.push_back(message);
    else if (message.untyped)
        FastForward(message);
    else
        Dispatch(message);
}

void PresenterRegistry::FastForward(const Message& message) {
    if (message.Body<PlayerPingResponse>()) return;  // it is over by now
    Message again = message.In(Envelope::Rejoin);
    Dispatch(message.kind.envelope == Envelope::General && handlers_.contains(again.kind) ? again : message);
}

void PresenterRegistry::Dispatch(const Message& message) {
    // Presenters may register others meanwhile, or clear everything.
    for (std::size_t i = 0;; ++i) {
        auto found = handlers_.find(message.kind);
        if (found == handlers_.end() || i >= found->second.size()) return;
        auto handler = found->second[i];
        try {
            handler.run(message);
        } catch (const std::exception& error) {
            Report(message.kind.Name() + " -> " + engine::TypeName(*handler.presenter), error);
        }
    }
}

}  // namespace match
