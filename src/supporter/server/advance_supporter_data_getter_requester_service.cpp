#include "supporter/server/advance_supporter_data_getter_requester_service.h"

#include "foundation/settings/feature_switches.h"
#include "foundation/util/log.h"
#include "net/http/refusal.h"
#include "supporter/server/supporter_requesters.h"

namespace supporter {

using engine::Task;
using foundation::AdvanceSupporterActivationService;
using foundation::ServiceLocator;

Task<foundation::LoadOutcome> AdvanceSupporterDataGetterRequesterService::FetchAdvanceSupportDataFromServer() {
    const bool isActive = *isOffForNow_ || ServiceLocator::Find<AdvanceSupporterActivationService>().IsActive();
    auto load = Load();
    if (isActive) co_return co_await load;
    co_return true;
}

Task<foundation::LoadOutcome> AdvanceSupporterDataGetterRequesterService::Load() {
    auto types = co_await SupportTypeDataGetterRequester::RequestToGetSupportTypes();
    auto mentions = co_await MentionTypeDataGetterRequester::Request();
    auto reactions = co_await ReactionsDataGetterRequester::Request();
    auto configuration = co_await AdvanceSupporterConfigurationGetterRequester::Request();

    auto& activation = ServiceLocator::Find<AdvanceSupporterActivationService>();
    if (!configuration) {
        foundation::LogWarning("*SupportFeatureLog* No usable configuration; the supporter banners are off.");
        *isOffForNow_ = *isOffForNow_ || activation.IsActive();
        activation.SetFeatureActivationState(false);
        co_return net::OutcomeOf(configuration);
    }
    const bool isLate = std::exchange(*isOffForNow_, false);
    if (isLate) activation.SetFeatureActivationState(true);
    BaseData().Initialize(types.data.value_or(std::vector<SupportTypeDto>()),
                          mentions.data.value_or(std::vector<MentionRelationDto>()),
                          reactions.data.value_or(std::vector<ReactionDto>()), *configuration);
    if (isLate) cameLate.Raise();
    if (!types) co_return net::OutcomeOf(types);
    co_return mentions ? net::OutcomeOf(reactions) : net::OutcomeOf(mentions);
}

}  // namespace supporter
