#include "supporter/submit/support_submission_events.h"

#include "engine/kernel/strings.h"
#include "supporter/model/support_base_data_container_service.h"

namespace supporter {
namespace {

std::string WithoutWhitespace(std::string text) {
    std::erase_if(text, [](char letter) { return engine::kWhitespace.find(letter) != engine::kWhitespace.npos; });
    return text;
}

}  // namespace

void SupportSubmissionWithRelationSignEventSender::SendEvent(const std::string& mentionedPlayerRelation) {
    foundation::Raise(SupportSubmissionWithRelationSignEvent(WithoutWhitespace(mentionedPlayerRelation)));
}

void SupportSubmissionWithSpecificTypeEventSender::SendEvent(const std::string& supportTypeSlug) {
    auto* type = BaseData().FindSupportType(supportTypeSlug);
    if (!type || !type->tier)
        return engine::error_log("*SupportFeatureLog* The support type '" + supportTypeSlug + "' has no tier.");
    const std::string id = fmt::format("{}:{}", *type->tier, WithoutWhitespace(supportTypeSlug));
    foundation::Raise(SupportSubmissionWithSpecificTypeEvent(id));
}

}  // namespace supporter
