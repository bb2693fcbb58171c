#pragma once
#include "match/transport/packet/wire_type.h"

namespace match {

enum class Envelope { None, General, Rejoin, Request };

/// What a message is: its class and its envelope.
struct MessageKind {
    const WireType* type = nullptr;
    Envelope envelope = Envelope::None;
    auto operator<=>(const MessageKind&) const = default;
    std::string Name() const;  // "GeneralResponseModel<DayAnnouncementResponse>"
};

template <class M> struct Unwrapped {
    using Body = M;
    static constexpr Envelope envelope = Envelope::None;
};
template <class T> struct Unwrapped<GeneralResponseModel<T>> {
    using Body = T;
    static constexpr Envelope envelope = Envelope::General;
};
template <class T> struct Unwrapped<RejoinResponseModel<T>> {
    using Body = T;
    static constexpr Envelope envelope = Envelope::Rejoin;
};
template <class T> struct Unwrapped<GeneralGameRequestModel<T>> {
    using Body = T;
    static constexpr Envelope envelope = Envelope::Request;
};
template <class M> MessageKind KindOf() { return {&WireTypeOf<typename Unwrapped<M>::Body>(), Unwrapped<M>::envelope}; }

/// Any message of the contract, with or without an envelope. What it holds never changes, so copies share it.
///
///     Message message = GeneralResponseModel<DayAnnouncementResponse>{{.Day = 2}};
///     if (auto* day = message.Body<DayAnnouncementResponse>()) ...
struct Message {
    MessageKind kind;
    std::shared_ptr<const void> body;
    Guid matchGuid, requesterGuid;  // of a request's envelope
    bool untyped = false;           // the envelope was declared for any response, which it names itself

    Message() = default;
    template <class M> requires std::is_base_of_v<Record, M>
    Message(M message) : kind(KindOf<M>()), body(std::make_shared<const M>(std::move(message))) {}
    template <class T>
    Message(GeneralResponseModel<T> m)
        : kind(KindOf<GeneralResponseModel<T>>()), body(std::make_shared<const T>(std::move(m.response))) {}
    template <class T>
    Message(RejoinResponseModel<T> m)
        : kind(KindOf<RejoinResponseModel<T>>()), body(std::make_shared<const T>(std::move(m.response))) {}
    template <class T>
    Message(GeneralGameRequestModel<T> m)
        : kind(KindOf<GeneralGameRequestModel<T>>()),
          body(std::make_shared<const T>(std::move(m.request))),
          matchGuid(m.matchGuid),
          requesterGuid(m.requesterGuid) {}

    explicit operator bool() const { return kind.type; }
    /// The message, or what its envelope holds; null when that is no T.
    template <class T> const T* Body() const {
        return kind.type == &WireTypeOf<T>() ? static_cast<const T*>(body.get()) : nullptr;
    }
    const match::Response* Response() const { return kind.type ? kind.type->response(body.get()) : nullptr; }
    /// The phase that it begins; Phase::None when it begins none.
    match::Phase Phase() const { return kind.type ? kind.type->phase : match::Phase::None; }
    /// The turn to speak or to be voted on that it opens, or null.
    const PlayerTurnDto* Turn() const { return kind.type ? kind.type->turn(body.get()) : nullptr; }
    /// For a message that is an M.
    template <class M> M As() const {
        auto& inside = *static_cast<const typename Unwrapped<M>::Body*>(body.get());
        if constexpr (Unwrapped<M>::envelope == Envelope::None)
            return inside;
        else if constexpr (Unwrapped<M>::envelope == Envelope::Request)
            return M{{{}, matchGuid, requesterGuid}, inside};
        else
            return M{inside};
    }
    /// The same response in another envelope.
    Message In(Envelope envelope) const {
        Message other = *this;
        other.kind.envelope = envelope;
        other.untyped = false;
        return other;
    }
    engine::Json Payload() const;
};

/// A message as the bytes of one packet, and back.
struct RpcProtocolV2_0 {
    /// Any message of the contract converts to Message.
    static std::string PackMessage(const Message& message);
    /// An empty message when the packet names a class that the contract doesn't have. Throws JsonError for what can't
    /// be read.
    static Message UnpackMessage(std::string_view packet);
};

}  // namespace match
