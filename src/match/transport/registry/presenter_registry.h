#pragma once
#include "foundation/services/event_manager.h"
#include "match/transport/packet/packet.h"

namespace match {

/// Hands every message of the running match to the presenters of its exact kind.
///
///     class DayPresenter : public engine::Object {
///     public:
///         DayPresenter() { PresenterRegistry::Register<DayAnnouncementResponse, NightAnnouncementResponse>(this); }
///         void Present(const GeneralResponseModel<DayAnnouncementResponse>& day);       // as it happens
///         engine::Task<> Present(RejoinResponseModel<DayAnnouncementResponse> day);     // told again; any Present may
///         be a task void Present(const NightAnnouncementResponse& night);                         // both, where they
///         mean the same
///     };
///
/// A response alone stands for both its forms; name the envelope to hear just one. What travels without an envelope
/// stands for itself. A presenter that ends is not called any more.
///
/// While the match's features are built, messages wait. Then they arrive in order as if told again, for those who make
/// this difference: what they tell has happened some time ago.
class PresenterRegistry {
public:
    template <class... M, class P> static void Register(P* presenter) { (RegisterOne<M>(presenter), ...); }

    /// Forgets presenters and waiting messages; new messages wait from now on.
    static void Clear();
    /// All features stand: hands out what has waited.
    static void SetReady();
    /// The entry of each message, from the server or from a tool that plays it.
    static void InvokePresenters(const Message& message);
    static bool IsHeard(const MessageKind& kind) { return handlers_.contains(kind); }

    /// Raised for every message at its arrival, before presenters hear of it and even if it has to wait.
    static engine::Event<const Message&>& Arrived();

private:
    struct Handler {
        const std::type_info* presenter;
        engine::Callback<void(const Message&)> run;
    };
    template <class M, class P> static void RegisterOne(P* presenter) {
        if constexpr (std::is_base_of_v<Response, M>) {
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
    static void Add(MessageKind kind, Handler handler);  // one that is added while its kind is handed out hears it too
    static void FastForward(const Message& message);
    static void Dispatch(const Message& message);
    static std::map<MessageKind, std::vector<Handler>> handlers_;
};

/// For the statistics; the log has it too.
struct PresenterFailed : foundation::GameEvent {
    explicit PresenterFailed(std::string text) : text(std::move(text)) {}
    std::string text;
};

}  // namespace match
