/*
 * Declares a popup that sells one plan, where Setup must come before Purchase because it sets the
 * plan to buy.
 */
#pragma once
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"
#include "seasons/pass/model/season_pass_data_generator.h"
#include "seasons/pass/views/season_pass_gauges.h"
#include "ui/popups/base_popup.h"

namespace seasons {

/// The older offer, of a single plan. Only the development console opens it.
class Popup_SeasonPassSubscription final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SeasonPassSubscription> type;
    void Setup(const SeasonPassSubscriptionData& data, const SeasonPassSubscriptionPageDto& page,
               const SeasonPassPlanPrice& planPrice);
    void Purchase();

private:
    engine::Ref<engine::Label> title, motto, price;
    engine::Ref<engine::Node> container, specialItemContainer;
    engine::Ref<SeasonPassCountdown> countdown;
    // Replaced by Setup with the plan of the data shown; until then Purchase would ask for Paid.
    SubscriptionType plan_ = SubscriptionType::Paid;
};

}  // namespace seasons
