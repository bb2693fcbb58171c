#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "supporter/model/support_banner_model.h"

namespace supporter {

struct PagedResult {
    std::optional<Banners> Results;  // nothing after a failure
    bool HasNext = false;
};

/// No request throws: a failure gives false, null or an empty list.
namespace SupporterRequesters {
engine::Task<PagedResult> GetBannersPage(SupportBannerSection section, int page);
engine::Task<Banners> GetBanners(SupportBannerSection section, int page);
engine::Task<BannerPtr> GetSupportBannerModel(std::string supportId);
/// The supports that the player holds and has not published.
engine::Task<std::optional<Banners>> GetUnused(std::string query = "");
engine::Task<bool> Submit(SubmitSupporterDto dto);
engine::Task<bool> Cancel(int supportId);
engine::Task<bool> RequestToAddReaction(int supportBannerId, std::string reactionSlug);
engine::Task<bool> RequestToRemoveReaction(int supportBannerId);
/// Sends a report as general feedback, behind the loading overlay.
engine::Task<bool> RequestToReport(std::string whatIsReported);
}  // namespace SupporterRequesters

class AdvanceSupporterDataGetterRequesterService final : public engine::Object, public foundation::Service {
public:
    /// Fills the base data; false asks the start-up to try again. While the feature is off, nobody waits for it.
    engine::Task<bool> FetchAdvanceSupportDataFromServer();

private:
    engine::Task<bool> Load();
};

}  // namespace supporter
