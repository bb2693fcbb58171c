#pragma once
#include "seasons/pass/loading/season_pass_requests.h"
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"

namespace seasons {

/// Turns the server's records into the model and the page records. Plans and items that this version doesn't know are
/// skipped or become placeholders; only a missing start date or page throws.
struct SeasonPassDataAdapter {
    static SeasonPassModel Convert(const SeasonPassDetailDto& detail, const SeasonPassDto& season,
                                   const SeasonPassPlayerStatusDto& status);
    static SeasonPassUIData CreatePages(const SeasonPassDto& season);
    static Reward CreateReward(const SeasonPassItemDto& item);
    static SeasonPassTicketRewardOrderDto CreateTicketRewardOrderDto(const TicketOfferRewardOrderDto& order);
};

}  // namespace seasons
