#include "supporter/server/mocked_requesters.h"

namespace supporter {
namespace {

/// The host belongs to the deployment. Where nothing answers, the default pictures show.
std::string SampleAddress(const std::string& picture) {
    return "https://gloamtide.example/supporter/" + picture + ".png";
}

SupportTypeDto SampleType(const std::string& slug) {
    const SupportStyleTheme style{.PanelBackgroundUrl = SampleAddress(slug + "/background"),
                                  .ReplyPanelImageUrl = SampleAddress(slug + "/reply"),
                                  .MentionedNameBackgroundImageUrl = SampleAddress(slug + "/mention"),
                                  .BadgeIconUrl = SampleAddress(slug + "/badge"),
                                  .RibbonImageUrl = SampleAddress(slug + "/ribbon"),
                                  .SupporterNameBackgroundImageUrl = SampleAddress(slug + "/name"),
                                  .BottomPanelBackgroundImageUrl = SampleAddress(slug + "/bottom")};
    SupportTypeDto type;
    type.slug = slug;
    type.theme = SupportTheme{.FullStyle = style, .CompactStyle = style};
    return type;
}

}  // namespace

RequestedData<std::vector<SupportTypeDto>> MockedSupportTypeDataGetterRequester::RequestToGetSupportTypes() {
    co_return std::vector{SampleType("pro-supporter"), SampleType("vip-supporter")};
}

RequestedData<std::vector<MentionRelationDto>>
MockedSupportMentionTypeDataGetterRequester::RequestToGetSupportMentionTypes() {
    MentionRelationDto heart;
    heart.slug = "heart";
    heart.iconUrl = SampleAddress("heart");
    co_return std::vector{heart};
}

}  // namespace supporter
