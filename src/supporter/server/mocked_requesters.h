#pragma once
#include "supporter/server/supporter_requesters.h"

// Sample tiers and relations that need no server. The development console puts them in place of the real ones.
namespace supporter {

struct MockedSupportTypeDataGetterRequester {
    static RequestedData<std::vector<SupportTypeDto>> RequestToGetSupportTypes();
};
struct MockedSupportMentionTypeDataGetterRequester {
    static RequestedData<std::vector<MentionRelationDto>> RequestToGetSupportMentionTypes();
};

}  // namespace supporter
