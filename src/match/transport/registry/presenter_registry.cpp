/*
 * Delivers arriving messages to the handlers stored under their exact class and envelope, or
 * queues them until SetReady. Handlers, queue and flags are shared state that a presenter may
 * change in the middle of a delivery, so the loops read it afresh at each step. A handler that
 * throws an exception is reported, and the ones after it still run.
 */
#include "match/transport/registry/presenter_registry.h"

#include "match/transport/contract/flow.h"
#include "match/transport/registry/gameplay_test_mode.h"

namespace match {
namespace {

void Report(const std::string& what, const std::exception& error) {
    engine::LogException(what.c_str());
    if (!foundation::ServiceLocator::IsInited()) return;
    if (auto* events = foundation::ServiceLocator::TryFind<foundation::EventManager>())
        events->Propagate(PresenterFailed(what + ": " + error.what()), nullptr);
}

}  // namespace

engine::Event<const Message&>& PresenterRegistry::Arrived() { return Get().arrived_; }

void PresenterRegistry::Add(MessageKind kind, Handler handler) { Get().handlers_[kind].push_back(std::move(handler)); }

void PresenterRegistry::Clear() {
    // Subscribers of Arrived are kept.
    Get().handlers_.clear();
    Get().waiting_.clear();
    Get().isReady_ = Get().ignoresReplays_ = false;
    GameplayTestMode::MarkServerStart();
}

void PresenterRegistry::SetReady() {
    Get().isReady_ = true;
    while (Get().isReady_ && !Get().waiting_.empty()) {  // a presenter may end the match
        // Taken out before delivery, because a presenter may clear the queue meanwhile.
        Message message = std::move(Get().waiting_.front());
        Get().waiting_.pop_front();
        FastForward(message);
    }
}

void PresenterRegistry::InvokePresenters(const Message& message) {
    if (message.Body<StartGameSuccessResponseModel>() || message.Body<GameMasterModeStartGameSuccessResponseModel>())
        GameplayTestMode::MarkServerStart();
    // Comes before the checks below, so listeners also hear replays that are then dropped.
    Arrived().Raise(message);
    if (Get().ignoresReplays_ && message.kind.envelope == Envelope::Rejoin) return;
    if (!Get().isReady_)
        Get().waiting_.push_back(message);
    else if (message.untyped)
        FastForward(message);
    else
        Dispatch(message);
}

void PresenterRegistry::FastForward(const Message& message) {
    if (message.Body<PlayerPingResponse>()) return;  // it is over by now
    Message again = message.In(Envelope::Rejoin);
    // Only a General message changes its envelope, and only when a handler exists for the Rejoin
    // form; otherwise it goes out as it came.
    Dispatch(message.kind.envelope == Envelope::General && Get().handlers_.contains(again.kind) ? again : message);
}

void PresenterRegistry::Dispatch(const Message& message) {
    // Presenters may register others meanwhile, or clear everything.
    for (std::size_t i = 0;; ++i) {
        auto found = Get().handlers_.find(message.kind);
        if (found == Get().handlers_.end() || i >= found->second.size()) return;
        // A copy, since the running handler may itself clear the map or make the vector grow.
        auto handler = found->second[i];
        try {
            handler.run(message);
        } catch (const std::exception& error) {
            Report(message.kind.Name() + " -> " + engine::TypeName(*handler.presenter), error);
        }
    }
}

}  // namespace match
