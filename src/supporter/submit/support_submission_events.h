#pragma once
#include "foundation/analytics/micro_events.h"

// How a published banner was made. Each sender raises its event.
namespace supporter {

struct SupportSubmissionWithReplyEvent
    : foundation::NamedEvent<"Features.AdvanceSupporter.SupportSubmissionWithReplyEvent", analytics::GameMicroEvent> {};
struct SupportSubmissionWithMentionEvent
    : foundation::NamedEvent<"Features.AdvanceSupporter.SupportSubmissionWithMentionEvent", analytics::GameMicroEvent> {
};
struct SupportSubmissionFromDraftEvent
    : foundation::NamedEvent<"Features.AdvanceSupporter.SupportSubmissionFromDraftEvent", analytics::GameMicroEvent> {};
struct SupportSubmissionWithRelationSignEvent
    : foundation::NamedEvent<"Features.AdvanceSupporter.SupportSubmissionWithRelationSignEvent",
                             analytics::DesignEvent> {
    using NamedEvent::NamedEvent;
};
struct SupportSubmissionWithSpecificTypeEvent
    : foundation::NamedEvent<"Features.AdvanceSupporter.SupportSubmissionWithSpecificTypeEvent",
                             analytics::DesignEvent> {
    using NamedEvent::NamedEvent;  // "TIER:SLUG"
};

struct SupportSubmissionWithReplyEventSender {
    static void SendEvent() { foundation::Raise(SupportSubmissionWithReplyEvent()); }
};
struct SupportSubmissionWithMentionEventSender {
    static void SendEvent() { foundation::Raise(SupportSubmissionWithMentionEvent()); }
};
struct SupportSubmissionFromDraftEventSender {
    static void SendEvent() { foundation::Raise(SupportSubmissionFromDraftEvent()); }
};
struct SupportSubmissionWithRelationSignEventSender {
    static void SendEvent(const std::string& mentionedPlayerRelation);
};
struct SupportSubmissionWithSpecificTypeEventSender {
    /// A type without a tier is logged in place of an event.
    static void SendEvent(const std::string& supportTypeSlug);
};

}  // namespace supporter
