#include "supporter/server/supporter_requesters.h"

#include "engine/kernel/strings.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/util/log.h"
#include "net/http/feedback_request.h"
#include "supporter/model/support_base_data_container_service.h"
#include "supporter/server/support_banner_adapter.h"
#include "ui/loading/loading_overlay.h"

using namespace engine;
using foundation::AdvanceSupporterActivationService;
using foundation::ServiceLocator;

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

Task<bool> Succeeds(net::Request<> request) {
    auto sent = request.Send();
    co_return bool(co_await sent);
}

}  // namespace

Task<PagedResult> SupporterRequesters::GetBannersPage(SupportBannerSection section, int page) {
    auto request = SupportsDataGetterRequest(page, MinimumTierOf(section)).Send();
    auto response = co_await request;
    if (!response) co_return PagedResult();
    co_return PagedResult{SupportBannerAdapter::ConvertToSupportBannerModels(*response), response->Next.has_value()};
}

Task<Banners> SupporterRequesters::GetBanners(SupportBannerSection section, int page) {
    auto request = GetBannersPage(section, page);
    const PagedResult result = co_await request;
    co_return result.Results.value_or(Banners());
}

Task<BannerPtr> SupporterRequesters::GetSupportBannerModel(std::string supportId) {
    auto request = SpecificSupportDataGetterRequest(supportId).Send();
    auto response = co_await request;
    co_return response && response->Id ? SupportBannerAdapter::ConvertToSupportBannerModel(*response) : nullptr;
}

Task<std::optional<Banners>> SupporterRequesters::GetUnused(std::string query) {
    auto request = UnusedSupportBannersGetterRequest(query).Send();
    auto response = co_await request;
    if (!response) co_return std::nullopt;
    co_return SupportBannerAdapter::ConvertToSupportBannerModels(*response);
}

Task<bool> SupporterRequesters::Submit(SubmitSupporterDto dto) { return Succeeds(SubmitSupportRequest(dto)); }
Task<bool> SupporterRequesters::Cancel(int supportId) { return Succeeds(CancelSupportRequest(supportId)); }

Task<bool> SupporterRequesters::RequestToAddReaction(int supportBannerId, std::string reactionSlug) {
    return Succeeds(ReactOnSupportBannerRequest(supportBannerId, reactionSlug));
}

Task<bool> SupporterRequesters::RequestToRemoveReaction(int supportBannerId) {
    return Succeeds(RemoveReactionFromSupportBannerRequest(supportBannerId));
}

Task<bool> SupporterRequesters::RequestToReport(std::string whatIsReported) {
    const ui::Loading loading;
    auto request = Succeeds(net::FeedbackRequest("Report: " + whatIsReported));
    co_return co_await request;
}

Task<bool> AdvanceSupporterDataGetterRequesterService::FetchAdvanceSupportDataFromServer() {
    const bool isActive = ServiceLocator::Find<AdvanceSupporterActivationService>().IsActive();
    auto load = Load();
    if (isActive) co_return co_await load;
    co_return true;
}

Task<bool> AdvanceSupporterDataGetterRequesterService::Load() {
    auto typesRequest = SupportTypeListGetterRequest().Send();
    const auto types = co_await typesRequest;
    auto mentionsRequest = MentionTypeListGetterRequest().Send();
    const auto mentions = co_await mentionsRequest;
    auto reactionsRequest = ReactionsListGetterRequest().Send();
    const auto reactions = co_await reactionsRequest;
    auto configurationRequest = AdvanceSupporterConfigurationGetterRequest().Send();
    auto configuration = co_await configurationRequest;

    if (!configuration) {
        foundation::LogWarning("*SupportFeatureLog* No usable configuration; the supporter banners are off.");
        ServiceLocator::Find<AdvanceSupporterActivationService>().SetFeatureActivationState(false);
        co_return true;
    }
    auto& data = BaseData();
    data.supportTypes = types.data.value_or(std::vector<SupportTypeDto>());
    data.mentionTypes = mentions.data.value_or(std::vector<MentionRelationDto>());
    data.reactionDtos = reactions.data.value_or(std::vector<ReactionDto>());
    data.config = configuration->Config;
    constexpr double kLongestSeconds = 1e12;
    data.supportMaxDuration =
        std::chrono::seconds(std::int64_t(std::clamp(configuration->SupporterMaxDuration, 0.0, kLongestSeconds)));
    co_return types&& mentions;
}

}  // namespace supporter
