#include "supporter/server/supporter_requesters.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/util/retry_pause.h"
#include "net/http/feedback_request.h"
#include "net/http/send_once.h"
#include "net/http/send_report.h"
#include "supporter/model/banner_texts.h"
#include "supporter/server/support_banner_adapter.h"
#include "ui/loading/loading_overlay.h"

using namespace engine;

namespace supporter {
namespace {

struct AdvanceSupporterConfigurationGetterRequest : net::Request<SupportConfigRootDto> {
    AdvanceSupporterConfigurationGetterRequest() : Request(GET, "/api/advance_supporter/config") {}
};
struct SupportTypeListGetterRequest : net::Request<std::vector<SupportTypeDto>> {
    SupportTypeListGetterRequest() : Request(GET, "/api/advance_supporter/types/") {}
};
struct MentionTypeListGetterRequest : net::Request<std::vector<MentionRelationDto>> {
    MentionTypeListGetterRequest() : Request(GET, "/api/advance_supporter/mention_types/") {}
};
struct ReactionsListGetterRequest : net::Request<std::vector<ReactionDto>> {
    ReactionsListGetterRequest() : Request(GET, "/api/advance_supporter/reactions/") {}
};
struct SupportsDataGetterRequest : net::Request<SupportDtos> {
    SupportsDataGetterRequest(int pageNumber, int tierFilterLevel)
        : Request(GET, Path("/api/advance_supporter/?page={}&&tier_gte={}", pageNumber, tierFilterLevel)) {}
};
struct SpecificSupportDataGetterRequest : net::Request<SupportBannerDto> {
    explicit SpecificSupportDataGetterRequest(const std::string& supportId)
        : Request(GET, Path("/api/advance_supporter/{}/", supportId)) {}
};
struct UnusedSupportBannersGetterRequest : net::Request<SupportDtos> {
    explicit UnusedSupportBannersGetterRequest(const std::string& query)
        : Request(GET, "/api/advance_supporter/unused/" + query) {}
};
struct SubmitSupportRequest : net::Request<> {
    explicit SubmitSupportRequest(const SubmitSupporterDto& dto)
        : Request(POST, Path("/api/advance_supporter/unused/{}/submit_supporter/", dto.SupportId),
                  {{"message", dto.Message}, {"visible", true}}) {
        SetUnlessBlank("instagram_link", dto.InstagramLink);
        SetUnlessBlank("telegram_link", dto.TelegramLink);
        SetUnlessBlank("rubika_link", dto.RubikaLink);
        SetUnlessBlank("reply_to", dto.ReplyTo);
        if (IsBlank(dto.MentionType) || IsBlank(dto.MentionedUser)) return;
        Body().Set("mention_type", dto.MentionType);
        Body().Set("mentioned_user", dto.MentionedUser);
    }
    void SetUnlessBlank(const char* key, const std::string& value) {
        if (!IsBlank(value)) Body().Set(key, value);
    }
};
struct CancelSupportRequest : net::Request<> {
    explicit CancelSupportRequest(int supportId)
        : Request(POST, Path("/api/advance_supporter/unused/{}/cancel_supporter/", supportId)) {}
};
struct ReactOnSupportBannerRequest : net::Request<> {
    ReactOnSupportBannerRequest(int supportBannerId, const std::string& reactionSlug)
        : Request(POST, Path("/api/advance_supporter/{}/react/{}/", supportBannerId, reactionSlug)) {}
};
struct RemoveReactionFromSupportBannerRequest : net::Request<> {
    explicit RemoveReactionFromSupportBannerRequest(int supportBannerId)
        : Request(POST, Path("/api/advance_supporter/{}/remove_reaction/", supportBannerId)) {}
};

int MinimumTierOf(SupportBannerSection section) {
    if (section == SupportBannerSection::MainMenu) return 3;
    return section == SupportBannerSection::MatchMaking ? 2 : 1;
}

/// When the answer is lost, the banner tells the player's reaction; an empty one is none.
Task<net::RawReply> React(int bannerId, net::Request<> request, std::string reactionSlug) {
    const auto isMine = [](const SupportBannerDto& banner, const std::string& wanted) {
        return banner.MyReaction == wanted;
    };
    co_return co_await net::SendOnce(request, SpecificSupportDataGetterRequest(std::to_string(bannerId)), reactionSlug,
                                     isMine, net::WhoWaits::Nobody);
}

}  // namespace

RequestedBaseData<std::vector<SupportTypeDto>> SupportTypeDataGetterRequester::RequestToGetSupportTypes() {
    return SupportTypeListGetterRequest().Send();
}
RequestedBaseData<std::vector<MentionRelationDto>> MentionTypeDataGetterRequester::Request() {
    return MentionTypeListGetterRequest().Send();
}
RequestedBaseData<std::vector<ReactionDto>> ReactionsDataGetterRequester::Request() {
    return ReactionsListGetterRequest().Send();
}
RequestedBaseData<SupportConfigRootDto> AdvanceSupporterConfigurationGetterRequester::Request() {
    return AdvanceSupporterConfigurationGetterRequest().Send();
}

Task<PagedResult> SupportBannersPageDataGetterRequester::Request(SupportBannerSection section, int page) {
    auto response = co_await SupportsDataGetterRequest(page, MinimumTierOf(section)).Send();
    if (!response) co_return PagedResult();
    co_return PagedResult{SupportBannerAdapter::ConvertToSupportBannerModels(*response), response->Next.has_value()};
}

Task<Banners> SupportBannersDataGetterRequester::Request(SupportBannerSection section, int page) {
    const PagedResult result = co_await SupportBannersPageDataGetterRequester::Request(section, page);
    co_return result.Results.value_or(Banners());
}

Task<std::optional<BannerPtr>> SpecificSupportDataGetterRequester::GetSupportBannerModel(std::string supportId) {
    auto response = co_await SpecificSupportDataGetterRequest(supportId).Send();
    if (!response && !net::IsRefusal(response)) co_return std::nullopt;
    co_return response && response->Id ? SupportBannerAdapter::ConvertToSupportBannerModel(*response) : nullptr;
}

Task<net::RawReply> ReactOnSupportBannerRequester::RequestToAddReaction(int supportBannerId, std::string reactionSlug) {
    return React(supportBannerId, ReactOnSupportBannerRequest(supportBannerId, reactionSlug), reactionSlug);
}
Task<net::RawReply> ReactOnSupportBannerRequester::RequestToRemoveReaction(int supportBannerId) {
    return React(supportBannerId, RemoveReactionFromSupportBannerRequest(supportBannerId), "");
}

Task<net::RawReply> SupportReportRequester::RequestToReport(std::string whatIsReported) {
    const ui::Loading loading(Texts::Get("busy.sending"));
    co_return co_await net::SendReport(net::FeedbackRequest("Report: " + whatIsReported));
}

RequestedData<Banners> UnusedSupportBannersGetterRequester::Request(std::string query) {
    auto response = co_await UnusedSupportBannersGetterRequest(query).Send();
    if (!response) co_return std::nullopt;
    co_return SupportBannerAdapter::ConvertToSupportBannerModels(*response);
}

engine::Task<Banners> UnusedSupportBannersGetterRequester::RequestUntilKnown(std::string query) {
    constexpr double kLongestPause = 10;
    for (foundation::RetryPause pause(kLongestPause);; co_await pause.Next()) {
        auto response = co_await UnusedSupportBannersGetterRequest(query).Send();
        if (response) co_return SupportBannerAdapter::ConvertToSupportBannerModels(*response);
        if (net::IsRefusal(response)) co_return Banners();
    }
}

/// A support serves once, so those that are left tell whether the server has used it.
static Task<net::Reply<net::NoData>> Use(int supportId, const net::Request<>& request) {
    const auto isUsed = [](const SupportDtos& unused, int wanted) {
        return !unused.Next &&  // it may be on a further page
               std::ranges::none_of(unused.Results, [&](auto& support) { return support && support->Id == wanted; });
    };
    return net::SendOnce(request, UnusedSupportBannersGetterRequest(""), supportId, isUsed);
}

Task<net::Reply<net::NoData>> SubmitSupporterRequester::Request(const SubmitSupporterDto& dto) {
    return Use(ParseId(dto.SupportId).value_or(0), SubmitSupportRequest(dto));
}
Task<net::Reply<net::NoData>> CancelSupporterRequester::Request(int supportId) {
    return Use(supportId, CancelSupportRequest(supportId));
}

}  // namespace supporter
