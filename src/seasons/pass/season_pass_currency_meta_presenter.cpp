#include "seasons/pass/season_pass_currency_meta_presenter.h"

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/world.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/look_again.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "net/cache/image_load_manager.h"
#include "seasons/pass/loading/season_pass_data_getter_request_service.h"
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"
#include "seasons/pass/model/season_pass_use_cases.h"
#include "seasons/pass/season_pass_page_presenters.h"
#include "ui/home/home_board.h"
#include "ui/loading/decoration.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using namespace foundation;

namespace seasons {
namespace {

constexpr const char* kIndicatorName = "SeasonPass";

SeasonPassDataGetterRequestService& SeasonLoader() {
    return ServiceLocator::Find<SeasonPassDataGetterRequestService>();
}

bool ShouldRefetchSeasonPass() {
    const SeasonPassLoadState state = SeasonLoader().LoadState();
    if (state == SeasonPassLoadState::Loaded) return !IsAnySeasonPassActive();
    return state == SeasonPassLoadState::NoActiveSeason || state == SeasonPassLoadState::Failed;
}

}  // namespace

SeasonPassCurrencyMetaUpdater::SeasonPassCurrencyMetaUpdater() {
    SeasonPassProgressNotifierService::Get().NotifySucceedProgress.Add(
        this, [this](const SeasonPassProgressData& progress) {
            *newProgressAmount_ = progress.newDeltaProgressAmount;
            PlayWaitingGain();
        });
}

void SeasonPassCurrencyMetaUpdater::PlayWaitingGain() {
    if (*newProgressAmount_ < 1 || !World::Get().Find<SeasonPassIndicator>()) return;
    Raise(UpdateSeasonPassIndicatorEvent(std::exchange(*newProgressAmount_, 0)), this);
}

SeasonPassCurrencyMetaPresenter::SeasonPassCurrencyMetaPresenter() {
    Listen<MainMenuLoaded_GameStartupEvent>(this, &SeasonPassCurrencyMetaPresenter::BeginVisit);
    WhenAccountEnds({this, [this] {
                         visit_.End();
                         ServiceLocator::Find<ui::HomeBoard>().Hide(kIndicatorName);
                     }});
    SeasonPassRewardClaimNotifierService::Get().NotifySucceedRewardClaim.Add(
        this, [this](auto&, auto, auto) { UpdateUnlockedRewardCount(); });
    SeasonPassSucceedSubscriptionNotifierService::Get().NotifySucceedSubscription.Add(
        this, [this](auto&, auto&) { UpdateUnlockedRewardCount(); });
    Listen<UpdateSeasonPassIndicatorEvent>(this, &SeasonPassCurrencyMetaPresenter::PlayGain);
    question_.Ask();
}

/// What has changed since the home page started: a match that the player left is paid when it is over, and a season
/// ends.
Task<bool> SeasonPassCurrencyMetaPresenter::LoadNews() {
    if (IsAnySeasonPassActive()) co_return co_await LoadScore();
    if (!IsAtHome() || !ShouldRefetchSeasonPass()) co_return true;
    const auto turn = Popups().HoldTurn(PopupQueuePriority::SeasonPass);
    BeginVisit();
    while (SeasonLoader().LoadState() == SeasonPassLoadState::Loading)
        co_await NextFrame();
    // The introduction is due also after the day's offer.
    if (IsAnySeasonPassActive()) Popups().ResetQueueGroupCount(PopupQueueGroups::Offers);
    co_return SeasonLoader().LoadState() != SeasonPassLoadState::Failed;
}

Task<bool> SeasonPassCurrencyMetaPresenter::LoadScore() {
    const auto before = CurrentSeason();
    const LoadOutcome outcome = co_await SeasonLoader().RefreshSeasonPassPlayerStatus();
    if (!outcome) co_return outcome.isRefused;
    const auto after = CurrentSeason();
    UpdateUnlockedRewardCount();
    const int gain = after->seasonPassScoreAmount - before->seasonPassScoreAmount;
    if (gain > 0)
        SeasonPassProgressNotifierService::Get().NotifySucceedProgress.Raise(
            {gain, after->CountUnclaimedRewards() - before->CountUnclaimedRewards()});
    co_return true;
}

void SeasonPassCurrencyMetaPresenter::UpdateUnlockedRewardCount() {
    state_->indicator.unclaimedTiers = SeasonPassPlayerDataSaver::Setup();
    Raise(UpdateUnclaimedSeasonPassRewards(state_->indicator.unclaimedTiers), this);
}

void SeasonPassCurrencyMetaPresenter::BeginVisit() {
    visit_.End();
    OnHomeStarted().StopWith(visit_);
}

Task<> SeasonPassCurrencyMetaPresenter::OnHomeStarted() {
    auto turn = Popups().HoldTurn(PopupQueuePriority::SeasonPass);
    const Ref<Node> home = &World::Get().Root();
    if (std::exchange(state_->hasStartedHome, true) && ShouldRefetchSeasonPass()) {
        co_await RefetchSeasonPass();
    }
    while (!ServiceLocator::Find<FeatureInitBufferService>().IsReady("seasonpass"))
        co_await NextFrame();
    if (!IsAnySeasonPassActive()) {
        ServiceLocator::Find<ui::HomeBoard>().Hide(kIndicatorName);
        turn.reset();
    }
    co_await ShowIndicatorOfNextSeason();
    if (!home) co_return;  // the player is in a match by now
    ServiceLocator::Find<SeasonPassCurrencyMetaUpdater>().PlayWaitingGain();
    co_await ServiceLocator::Find<SeasonPassIntroPagePresenter>().TryShowIntroPage();
}

Task<> SeasonPassCurrencyMetaPresenter::RefetchSeasonPass() {
    constexpr double kLongestWaitSeconds = 15;
    LogInfo("[State_Main] Refetching season pass data (last state: {}).", EnumName(SeasonLoader().LoadState()));
    auto load = SeasonLoader().SendSeasonPassDataGetterRequest();
    co_await WhenAny(load, RealSeconds(kLongestWaitSeconds));
    if (!load.Done())
        LogInfo("[State_Main] Season pass refetch timed out.");
    else if (!IsAnySeasonPassActive())
        LogInfo("[State_Main] No active season pass after refetch (state: {}).", EnumName(SeasonLoader().LoadState()));
}

Task<bool> SeasonPassCurrencyMetaPresenter::LoadNextSeason() {
    constexpr double kLongestOverlaySeconds = 3;
    UpdateUnlockedRewardCount();  // nothing is left to claim
    const auto load = RefetchSeasonPass();
    {
        const ui::Loading loading("");
        co_await WhenAny(load, RealSeconds(kLongestOverlaySeconds));
    }
    if (!load.Done()) ui::Toast(Texts::Get("season.loading"));
    co_await load;
    if (!nextIndicator_ || nextIndicator_->Done()) {
        nextIndicator_ = ShowIndicatorOfNextSeason();
        nextIndicator_->StopWith(visit_);
    }
    if (IsAnySeasonPassActive()) co_return true;
    if (SeasonLoader().LoadState() == SeasonPassLoadState::NoActiveSeason) {
        ServiceLocator::Find<ui::HomeBoard>().Hide(kIndicatorName);
        ui::Toast(Texts::Get("season.over"));
    } else {
        ui::Toast(ui::ToastKey::DataFetchError);
    }
    co_return false;
}

/// A load that has failed is tried again in the background, and one that was too slow goes on.
Task<> SeasonPassCurrencyMetaPresenter::ShowIndicatorOfNextSeason() {
    while (!IsAnySeasonPassActive())
        co_await NextFrame();
    co_await ShowIndicator();
}

Task<> SeasonPassCurrencyMetaPresenter::ShowIndicator() {
    LookAgainSignal::Get().RequestAt(SeasonPages().finishDateTime);
    UpdateUnlockedRewardCount();
    auto pictures = LoadPictures();
    co_await ui::WaitForDecoration(pictures);
    HangOnBoard();
    if (!pictures.Done()) HangAgainAfter(pictures).StopWith(visit_);
}

Task<> SeasonPassCurrencyMetaPresenter::LoadPictures() {
    auto& images = ServiceLocator::Find<net::ImageLoadManager>();
    auto icon = images.TryDownloadImageFromURL(SeasonPages().iconImageURL);
    auto currency = images.TryDownloadImageFromURL(SeasonPages().currencyImageURL);
    state_->indicator.iconSprite = co_await icon;
    state_->indicator.currencySprite = co_await currency;
}

Task<> SeasonPassCurrencyMetaPresenter::HangAgainAfter(Task<> pictures) {
    co_await pictures;
    HangOnBoard();
}

void SeasonPassCurrencyMetaPresenter::HangOnBoard() {
    ServiceLocator::Find<ui::HomeBoard>().Show({.name = kIndicatorName,
                                                .picture = "tickets",
                                                .text = SeasonPages().metaIconTitle,
                                                .side = ui::HomeIcon::Side::Right,
                                                .action = {this, [] { SeasonPassMainPagePresenter::Get().Setup(); }},
                                                .view = "SeasonPassIndicator",
                                                .setup = {this, &SeasonPassCurrencyMetaPresenter::SetupIndicator}});
}

/// The board builds its icons anew at each change, so a flight that has not begun moves to the new indicator.
void SeasonPassCurrencyMetaPresenter::SetupIndicator(Node& node) {
    auto& indicator = *node.Find<SeasonPassIndicator>();
    indicator.Setup(state_->indicator);
    if (Loop::Get().game.now < state_->flightBegins) indicator.AnimateProgressCurrencies(state_->playedGain).Forget();
}

void SeasonPassCurrencyMetaPresenter::PlayGain(const UpdateSeasonPassIndicatorEvent& gain) {
    state_->playedGain = gain.NewProgressAmount;
    state_->flightBegins = Loop::Get().game.now + SeasonPassIndicator::kFlightDelaySeconds;
    Raise(IncreaseSeasonPassCurrencyAmount(state_->playedGain), this);
}

void SeasonPassPostMatchRefresher::Refresh() {
    if (IsAnySeasonPassActive()) ServiceLocator::Find<SeasonPassCurrencyMetaPresenter>().Refresh();
}

}  // namespace seasons
