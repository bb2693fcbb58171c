/*
 * Wires the season pass into the application: it registers the services, loads the season at
 * startup and reloads it when a late purchase is delivered. The reload compares the player's
 * subscriptions before and after, and announces a ticket if one was added. The development options
 * work beside this path, changing the local season or opening single pages.
 */
#include "seasons/pass/install_season_pass.h"

#include "foundation/application/feature_setup.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/utility.h"
#include "seasons/pass/loading/season_pass_data_getter_request_service.h"
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"
#include "seasons/pass/offer/subscribe_requester.h"
#include "seasons/pass/season_pass_currency_meta_presenter.h"
#include "seasons/pass/season_pass_page_presenters.h"
#include "seasons/pass/views/popup_season_pass_main_page.h"
#include "seasons/pass/views/season_pass_gauges.h"
#include "shop/payment/verification/late_purchase_delivered.h"

using namespace foundation;

namespace seasons {
namespace {

/// The purchase may have been a ticket, which opens rewards. Over the open season pass the general news has to wait.
engine::Task<> ReloadAfterLatePurchase() {
    // Read before the request, because the load replaces the season and the comparison below needs
    // the earlier subscriptions.
    const auto before = CurrentSeason();
    co_await ServiceLocator::Find<SeasonPassDataGetterRequestService>().SendSeasonPassDataGetterRequest();
    // Done before the early return, since the count has to follow the new data even when no ticket
    // was bought.
    ServiceLocator::Find<SeasonPassCurrencyMetaPresenter>().UpdateUnlockedRewardCount();
    const auto season = CurrentSeason();
    // Only growth counts as a new ticket: going from one subscription to two continues, while an
    // unchanged number ends here. Without a season on either side there is nothing to compare.
    if (!before || !season || season->subscriptionTypes.size() <= before->subscriptionTypes.size()) co_return;
    // There is a last element, because the size was just found to be greater than another size.
    // With several new subscriptions only this last one is announced.
    const SubscriptionType plan = *season->subscriptionTypes.rbegin();
    SeasonPassSucceedSubscriptionNotifierService::Get().NotifySucceedSubscription.Raise(
        season->name, SeasonPassDataGenerator::GenerateSeasonPassSubscriptionData(*season, plan));
    if (Popups().GetPopup<Popup_SeasonPassMainPage>()) TellOfTicket(plan);
}

// The score has to move first, so that the count of unlocked rewards is taken from the new
// progress.
void AddSeasonScore(int amount) {
    SeasonPassProgressor::Progress(amount);
    ServiceLocator::Find<SeasonPassCurrencyMetaPresenter>().UpdateUnlockedRewardCount();
}

/// A small season that ends tonight, with the pages of the server's. The next load brings that one back.
void OpenMockSeason() {
    // These are multiplied by the level: level 3 needs a score of 600 and gives 300 coins on the
    // free plan and 450 gems on the paid one.
    constexpr int kLevels = 5, kScorePerLevel = 200, kCoins = 100, kGems = 150;
    // Rounded down to midnight UTC, so the season runs for exactly the current UTC day.
    const auto today = std::chrono::floor<std::chrono::days>(Utility::GetDateTimeUtc());
    SeasonPassModel season{.id = 1,
                           .name = "test_seasonpass",
                           .seasonPassStartDateTime = today,
                           .seasonPassFinishDateTime = today + std::chrono::days(1),
                           .finalStep = kLevels - 1};
    // Levels count from 1 but steps from 0, so five levels give steps 0 to 4, and `finalStep` is
    // 4. Each level adds a free and a paid tier with the same step and reward id, ten tiers in
    // all.
    for (int level = 1; level <= kLevels; ++level)
        for (auto [plan, currency, amount] : {std::tuple{SubscriptionType::Free, "coin", kCoins * level},
                                              {SubscriptionType::Paid, "gem", kGems * level}})
            season.tiers.push_back(
                {.step = level - 1,
                 .reward = {.id = level, .rewards = {CurrencyReward{{.name = currency, .amount = amount}}}},
                 .subscriptionType = plan,
                 .completionProgressAmount = kScorePerLevel * level});
    // The season is moved away here, so `season` must not be read after this. The page is set up
    // only once the season is in place.
    ServiceLocator::Find<SeasonPassInitializerService>().Initialize(std::move(season));
    SeasonPassMainPagePresenter::Get().Setup();
}

void ShowMatchResultCounter(int amount) {
    constexpr double kShownSeconds = 4;
    auto& counter = engine::Templates::Build<SeasonPassMatchResultCurrencyItem>(*Popups().canvas);
    counter.Setup(amount);
    // The counter removes itself after the delay. Nothing else keeps hold of it, and each call
    // builds another one.
    counter.GetNode().Destroy(kShownSeconds);
}

const devtools::DevelopmentOptionsDefinition kSeasonPassOptions{
    "Features.SeasonPass.SeasonPassDevOptions",
    {{"Season Pass", "Open Subscription Page", [] { SeasonPassSubscribePagePresenter::Setup(SubscriptionType::Paid); }},
     {"Season Pass", "Open End Notice", [] { Raise(OpenSeasonPassEndNoticePage()); }},
     {"Season Pass", "Open Mock Season", OpenMockSeason},
     {"Season Pass", "Add Score Locally", AddSeasonScore, {"amount"}},
     {"Season Pass", "Play Score Flight", [] { Raise(SeasonPassVisitingMetaFlag(2)); }},
     {"Season Pass", "Show Match Result Counter", ShowMatchResultCounter, {"amount"}}}};

}  // namespace

void InstallSeasonPass() {
    // This comes before the listener below, which looks up one of these services right away.
    AddServices<SeasonPassContainer, SeasonPassUIDataContainerService, SeasonPassDataGetterRequestService,
                SubscribeRequesterImplementation, SeasonPassSubscriber, SeasonPassRewardClaimer,
                SeasonPassRewardClaimAnalyticsEventSender, SeasonPassSubscriptionAnalyticsEventSender,
                SeasonPassIntroPagePresenter, SeasonPassEndNoticePagePresenter, SeasonPassCurrencyMetaUpdater,
                SeasonPassCurrencyMetaPresenter>();
    // After a failure the home page loads again at its next start.
    AddStartupTask({.name = "GetSeasonPassData",
                    .run = Run<&SeasonPassDataGetterRequestService::SendSeasonPassDataGetterRequest>,
                    .readyKey = "seasonpass",
                    .attempts = 1});
    // The reload runs on its own, with nobody waiting for it, so the event's sender is not held up
    // by the request.
    Listen<shop::payment::LatePurchaseDelivered>(&ServiceLocator::Find<SeasonPassDataGetterRequestService>(),
                                                 [] { ReloadAfterLatePurchase().Forget(); });
}

}  // namespace seasons
