/*
 * Runs the start of the match's scene as one coroutine. `Start` makes the `MatchObjects`, pauses,
 * sets up the listeners and joins the match, or mocks the connection in dev mode.
 * `InitializeFeatures` then builds the features in order, spread over frames, and only afterwards
 * is the registry set ready. A failed join, a failed required feature or a loading screen that
 * stays too long all end in `CloseGameScene`, whose popup leads home.
 */
#include "match/core/entry/server_authoritative_game_initializer.h"

#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/frame_budget.h"
#include "engine/kernel/type.h"
#include "foundation/util/log.h"
#include "match/core/entry/ftue_funnel_match_observer.h"
#include "match/core/entry/join_match_initializer.h"
#include "match/core/entry/leaving.h"
#include "match/core/link/server_clock.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/tools/feature_mocker.h"
#include "match/transport/flowlog/flow_logger.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using foundation::LogInfo;
using Steps = match::FlowLogger::StepsName;

namespace match {
namespace {

// Only warns: a duplicate is still built. For the names A, B, A there is one warning, at index 2.
void WarnOfDuplicates(const std::vector<FeatureInitializer>& features) {
    std::set<std::string> seen;
    for (std::size_t i = 0; i < features.size(); ++i)
        if (!seen.insert(features[i].name).second)
            foundation::LogWarning(
                "[FeatureInitializerRepository] Duplicate FeatureInitializer found at index {}: '{}'", i,
                features[i].name);
}

}  // namespace

const TypeOf<ServerAuthoritativeGameInitializer> ServerAuthoritativeGameInitializer::type{
    "Initializers.ServerAuthoritativeGameInitializer",
    {Field("isDevMode", &ServerAuthoritativeGameInitializer::isDevMode)}};

Task<> ServerAuthoritativeGameInitializer::Start() {
    // Must precede all other objects: its constructor sets the current match, without which a
    // `Needs` finds nothing.
    objects_ = Make<MatchObjects>();
    auto& loading = objects_->Add(Make<MatchStartLoading>());
    constexpr double kSecondsBeforeJoin = 2;
    co_await Seconds(kSecondsBeforeJoin);
    co_await App::Foreground();  // or the match would give the word to a player who isn't there

    // Cleared before the subscriptions below, so that they survive and those of an earlier run
    // don't.
    PresenterRegistry::Clear();
    PresenterRegistry::Arrived().Add(this,
                                     [](const Message& message) { GameplayServerClock::ObserveLiveResponse(message); });
    // Stands before the join, so that the funnel also gets the answer to it.
    objects_->Add(Make<FtueFunnelMatchObserver>());
    // The loading was made before the registry was cleared, so it registers separately, here.
    loading.Register();
    if (isDevMode) {
        objects_->Add(Make<MockedGameServerConnectionService>());
        // No match is joined in this mode, so the loading is hidden by hand.
        loading.Hide();
    } else {
        try {
            // The request is only sent here, not answered. The features are built while the answer
            // may already be on its way.
            objects_->Add(Make<JoinMatchInitializer>()).Initialize();
        } catch (const std::exception& error) {
            LogException("[GameInitializer] can't join the match");
            FlowLogger::AddLogToState(Steps::JoinRiziMatch,
                                      std::string("[Failed] cant join match.\n[Exception]: ") + error.what());
            CloseGameScene();
            co_return;
        }
    }
    if (!co_await InitializeFeatures()) co_return CloseGameScene();
    // Comes after the last feature, so that the queued messages find all their receivers.
    PresenterRegistry::SetReady();
    constexpr double kLongestSilence = 60;  // a server waits half a minute for players who don't come
    co_await RealSeconds(kLongestSilence);
    // Checked once, a minute after the features were built, not after the join. If the loading has
    // gone by then, the start is complete.
    if (loading.IsShown()) CloseGameScene();
}

/// False when one failed that the match can't do without.
Task<bool> ServerAuthoritativeGameInitializer::InitializeFeatures() {
    const auto& features = MatchSetup::Get().featureInitializerRepository.FeatureInitializers;
    if (features.empty()) {
        FlowLogger::AddLogToState(Steps::Initializer, "[Failed] initializer not valid");
        foundation::LogWarning(
            "[GameInitializer] No FeatureInitializers assigned in the FeatureInitializerRepository.");
        // An empty list is no failure: `Start` goes on and sets the registry ready.
        co_return true;
    }
    WarnOfDuplicates(features);
    LogInfo("[GameInitializer] Starting initialization of {} features...", features.size());
    const std::int64_t begun = UnixMillis();
    FrameBudget budget(FeatureInitFrameBudgetMs);
    int yieldedFrames = 0;
    for (auto& feature : features) {
        // The budget is checked between features, never within one. If the first three take 3, 4
        // and 3 ms, all run in the same frame, as 7 is below 8; the fourth finds 10 ms spent and
        // waits for the next frame, where the count starts anew.
        if (budget.IsSpent()) {
            co_await NextFrame();
            ++yieldedFrames;
            budget.Restart();
        }
        try {
            // A feature's `Needs` are resolved while it is made, so in the list it must stand
            // after the features it depends on. Its `begin`, if there is one, is awaited before
            // the next is made.
            Object& made = feature.make(*objects_);
            if (feature.begin) {
                co_await feature.begin(made);
            }
        } catch (const std::exception& error) {
            const std::string what = "[GameInitializer] Error initializing " + feature.name;
            LogException(what.c_str());
            // An optional feature is logged and left behind; any other failure ends the building,
            // and features later in the list are not made.
            if (feature.optional) continue;
            foundation::Raise(PresenterFailed(what + ": " + error.what()), this);
            FlowLogger::AddLogToState(Steps::Initializer, "[Failed] failed to initialize feature " + feature.name);
            co_return false;
        }
        LogInfo("[GameInitializer] Successfully initialized: {}", feature.name);
    }
    const std::int64_t took = UnixMillis() - begun;
    FlowLogger::AddLogToState(
        Steps::Initializer,
        fmt::format("[Success] Initialers resolve dependency time: {} (yielded frames: {})", took, yieldedFrames));
    LogInfo("[GameInitializer] Initialers resolve dependency time: {} (yielded frames: {})", took, yieldedFrames);
    LogInfo("[GameInitializer] All features processed.");
    co_return true;
}

/// The player can't play this match; what opens leads home.
void ServerAuthoritativeGameInitializer::CloseGameScene() {
    // Sent before the popup opens, so that the record of the failure doesn't wait for the player's
    // answer.
    FlowLogger::SendAndClearLogs();
    auto text = [](const char* part) { return Texts::Get(std::string("match.connection_failed.") + part); };
    // With the background and the back button disabled, the confirm button is the popup's way out,
    // and it leads home.
    auto& popup = ui::Popup_Message::Show({.Title = text("title"),
                                           .Content = text("message"),
                                           .Kind = ui::DialogKind::Error,
                                           .ConfirmButtonTitle = text("confirm"),
                                           .ConfirmButtonAction = [] { MetaNavigator::NavigateToMeta(); },
                                           .MustDisableBackgroundButton = true});
    popup.DisableBackButton();
}

}  // namespace match
