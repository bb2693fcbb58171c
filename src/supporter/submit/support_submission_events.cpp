#include "supporter/submit/support_submission_events.h"

#include <glib.h>

#include "engine/kernel/utf8.h"
#include "supporter/model/support_base_data_container_service.h"

namespace supporter {
namespace {

/// Without the spaces and line breaks of any script.
std::string WithoutWhitespace(const std::string& text) {
    constexpr char32_t kNextLine = 0x85, kVerticalTab = '\v';  // those that g_unichar_isspace leaves out
    std::string kept;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t letter = engine::utf8::Read(text, at);
        if (!g_unichar_isspace(letter) && letter != kNextLine && letter != kVerticalTab)
            engine::utf8::Append(kept, letter);
    }
    return kept;
}

}  // namespace

void SupportSubmissionWithRelationSignEventSender::SendEvent(const std::string& mentionedPlayerRelation) {
    foundation::Raise(SupportSubmissionWithRelationSignEvent(WithoutWhitespace(mentionedPlayerRelation)));
}

void SupportSubmissionWithSpecificTypeEventSender::SendEvent(const std::string& supportTypeSlug) {
    auto* type = BaseData().FindSupportType(supportTypeSlug);
    if (!type || !type->tier)
        return engine::errorLog("*SupportFeatureLog* The support type '" + supportTypeSlug + "' has no tier.");
    const std::string id = fmt::format("{}:{}", *type->tier, WithoutWhitespace(supportTypeSlug));
    foundation::Raise(SupportSubmissionWithSpecificTypeEvent(id));
}

}  // namespace supporter
