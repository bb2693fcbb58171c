#pragma once
#include "net/http/refusal.h"
#include "supporter/model/support_base_data_container_service.h"

// Each requester sends one request. None throws: a failure gives false, null or nothing.
namespace supporter {

template <class T> using RequestedData = engine::Task<std::optional<T>>;

// The base data
template <class T> using RequestedBaseData = engine::Task<net::Reply<T>>;

struct SupportTypeDataGetterRequester {
    static RequestedBaseData<std::vector<SupportTypeDto>> RequestToGetSupportTypes();
};
struct MentionTypeDataGetterRequester {
    static RequestedBaseData<std::vector<MentionRelationDto>> Request();
};
struct ReactionsDataGetterRequester {
    static RequestedBaseData<std::vector<ReactionDto>> Request();
};
struct AdvanceSupporterConfigurationGetterRequester {
    static RequestedBaseData<SupportConfigRootDto> Request();
};

// Banners
struct PagedResult {
    std::optional<Banners> Results;  // nothing after a failure
    bool HasNext = false;
};
struct SupportBannersPageDataGetterRequester {
    static engine::Task<PagedResult> Request(SupportBannerSection section, int page);
};
/// The same page without the flag. A failed one is empty.
struct SupportBannersDataGetterRequester {
    static engine::Task<Banners> Request(SupportBannerSection section, int page);
};
struct SpecificSupportDataGetterRequester {
    /// Null when there is no such support, and nothing when the server couldn't be asked.
    static engine::Task<std::optional<BannerPtr>> GetSupportBannerModel(std::string supportId);
};
struct ReactOnSupportBannerRequester {
    static engine::Task<net::RawReply> RequestToAddReaction(int supportBannerId, std::string reactionSlug);
    static engine::Task<net::RawReply> RequestToRemoveReaction(int supportBannerId);
};
/// Sends a report as general feedback, behind the loading overlay.
struct SupportReportRequester {
    static engine::Task<net::RawReply> RequestToReport(std::string whatIsReported);
};

// The player's own supports
struct UnusedSupportBannersGetterRequester {
    /// Those that are not yet published.
    static RequestedData<Banners> Request(std::string query = "");
    /// Asks until the server answers; a refusal means none.
    static engine::Task<Banners> RequestUntilKnown(std::string query = "");
};
struct SubmitSupporterRequester {
    static engine::Task<net::Reply<net::NoData>> Request(const SubmitSupporterDto& dto);
};
struct CancelSupporterRequester {
    static engine::Task<net::Reply<net::NoData>> Request(int supportId);
};

}  // namespace supporter
