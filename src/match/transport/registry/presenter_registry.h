#pragma once
#include <deque>

#include "foundation/services/event_manager.h"
#include "foundation/services/state_service.h"
#include "match/transport/packet/packet.h"

namespace match {

/// Hands every message of the running match to the presenters of its exact kind.
///
///     class DayPresenter : public engine::Object {
///     public:
///         DayPresenter() { PresenterRegistry::Register<DayAnnouncementResponse, NightAnnouncementResponse>(this); }
///         void Present(const GeneralResponseModel<DayAnnouncementResponse>& day);       // live
///         engine::Task<> Present(RejoinResponseModel<DayAnnouncementResponse> day);     // replayed; may be a task
///         void Present(const NightAnnouncementResponse& night);                         // both
///     };
///
/// A bare response type stands for both its live and its replayed form; name the envelope to get just one. Phase stands
/// for every message that begins a phase, and comes as `BeginPhase(const Message& phase)`. A presenter that has ended
/// is no longer called.
///
/// While the match's features are built, messages are queued. They are then delivered in order, in their replayed form
/// where a presenter has one, since they are no longer new.
class PresenterRegistry final : public foundation::StateService<PresenterRegistry> {
public:
    template <class... M, class P> static void Register(P* presenter) { (RegisterOne<M>(presenter), ...); }

    /// Drops all presenters and queued messages; new messages are queued from now on.
    static void Clear();
    /// All features are built: delivers the queued messages.
    static void SetReady();
    /// From now on, what the server tells again is dropped, until Clear.
    static void IgnoreReplays() { Get().ignoresReplays_ = true; }
    /// The entry of each message, from the server or from a tool that plays it.
    static void InvokePresenters(const Message& message);
    static bool IsHeard(const MessageKind& kind) { return Get().handlers_.contains(kind); }

    /// Raised for every message on arrival, before it is queued or delivered.
    static engine::Event<const Message&>& Arrived();

private:
    struct Handler {
        const std::type_info* presenter;
        engine::Callback<void(const Message&)> run;
    };
    template <class M, class P> static void RegisterOne(P* presenter) {
        if constexpr (std::is_same_v<Phase, M>) {
            const engine::Callback<void(const Message&)> present{presenter,
                                                                 [presenter](auto& m) { presenter->BeginPhase(m); }};
            for (auto& type : WireType::All())
                for (Envelope envelope : {Envelope::General, Envelope::Rejoin})
                    if (type.phase != Phase::None) Add({&type, envelope}, {&typeid(P), present});
        } else if constexpr (std::is_base_of_v<Response, M>) {
            Add<GeneralResponseModel<M>>(presenter);
            Add<RejoinResponseModel<M>>(presenter);
        } else {
            Add<M>(presenter);
        }
    }
    template <class M, class P> static void Add(P* presenter) {
        Add(KindOf<M>(), {&typeid(P), {presenter, [presenter](const Message& message) {
                                           auto present = [&](const auto& what) {
                                               if constexpr (std::is_void_v<decltype(presenter->Present(what))>)
                                                   presenter->Present(what);
                                               else
                                                   presenter->Present(what).Forget();
                                           };
                                           if constexpr (requires(const M& whole) { presenter->Present(whole); })
                                               present(message.As<M>());
                                           else
                                               present(message.As<M>().response);
                                       }}});
    }
    /// A handler added during delivery gets that message too.
    static void Add(MessageKind kind, Handler handler);
    static void FastForward(const Message& message);
    static void Dispatch(const Message& message);

    std::map<MessageKind, std::vector<Handler>> handlers_;
    std::deque<Message> waiting_;
    bool isReady_ = false, ignoresReplays_ = false;
    engine::Event<const Message&> arrived_;
};

/// For the statistics; the log has it too.
struct PresenterFailed : foundation::GameEvent {
    explicit PresenterFailed(std::string text) : text(std::move(text)) {}
    std::string text;
};

}  // namespace match
