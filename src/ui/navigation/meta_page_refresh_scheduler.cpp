#include "ui/navigation/meta_page_refresh_scheduler.h"

#include <cmath>

#include "engine/kernel/resources.h"
#include "foundation/application/look_again.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/pages_holder_and_navigator.h"

using namespace engine;

namespace ui {

const TypeOf<MetaPageRefreshScheduler> MetaPageRefreshScheduler::type{"Features.Navigation.MetaPageRefreshScheduler",
                                                                      {}};

namespace {

constexpr const char* kConfig = "meta_page_refresh";

double Now() { return Loop::Get().real.now; }

bool IsLoadingShown() {
    auto* overlay = foundation::ServiceLocator::TryFind<LoadingOverlay>();
    return overlay && overlay->IsLoadingOverlayBeingShown();
}

std::string Whole(double seconds) { return std::to_string(std::lround(seconds)) + "s"; }

void Log(const std::string& line) {
    if (MetaPageRefreshScheduler::LogEnabled) foundation::LogInfo("[MetaPageRefresh] {}", line);
}

}  // namespace

MetaPageRefreshConfig MetaPageRefreshConfig::LoadOrDefault() {
    if (Resources::Find(std::string("configuration/") + kConfig + ".json").empty()) return {};
    return FromJson<MetaPageRefreshConfig>(foundation::ConfigurationFile(kConfig));
}

std::string MetaPageRefreshScheduler::PageState::Name() const { return EnumName(entry.page); }

void MetaPageRefreshScheduler::Initialize(PagesHolderAndNavigator& pagesHolder, MetaPageRefreshConfig wanted) {
    holder = &pagesHolder;
    config = std::move(wanted);
    Instance = this;
    for (auto& entry : config.pages) {
        auto* page = entry.enabled ? pagesHolder.Page(entry.page) : nullptr;
        if (!page || !page->UsesBackgroundData()) continue;
        states.push_back({.entry = entry, .page = page, .indicator = &PageLoadingIndicator::Attach(page->GetNode())});
        UpdateIndicator(states.back());
    }
}

void MetaPageRefreshScheduler::OnStart() {
    if (states.empty()) return;
    foundation::Listen<foundation::LookAgain>(this, [this] {
        for (auto& state : states) {
            state.refreshRequested = true;
            state.retryNotBefore = 0;  // what failed before says nothing any more
        }
    });
    Run().Forget();
}

MetaPageRefreshScheduler::PageState* MetaPageRefreshScheduler::Find(GamePages page) {
    for (auto& state : states)
        if (state.entry.page == page && state.page) return &state;
    return nullptr;
}

void MetaPageRefreshScheduler::OnPageNavigated(GamePages page) {
    PageState* state = Find(page);
    if (!state || !state->page->CanRefreshData()) return;
    if (!state->page->IsDataInitialized())
        StartInitialization(std::size_t(state - states.data())).Forget();
    else if (page == GamePages::CLAN)
        state->refreshRequested = true;
}

void MetaPageRefreshScheduler::RequestRefresh(GamePages page) {
    if (PageState* state = Find(page)) state->refreshRequested = true;
}

void MetaPageRefreshScheduler::SetRefreshDueNow(GamePages page) {
    if (PageState* state = Find(page)) state->nextRefreshTime = 0;
}

Task<> MetaPageRefreshScheduler::Run() {
    while (!foundation::FlagsHolder::Get().IsMainMenuLoaded || IsLoadingShown())
        co_await NextFrame();
    co_await RealSeconds(config.firstInitializationDelaySeconds);
    for (std::size_t i = 0; i < states.size(); ++i) {
        if (states[i].page && states[i].page->CanRefreshData()) {
            co_await StartInitialization(i);
        }
        co_await RealSeconds(config.warmUpStaggerSeconds);
    }
    while (true) {
        co_await RealSeconds(1);
        Tick();
    }
}

void MetaPageRefreshScheduler::Tick() {
    if (IsLoadingShown() || holder->IsNavigationLocked()) return;
    for (std::size_t i = 0; i < states.size(); ++i) {
        PageState& state = states[i];
        if (!state.page || !state.page->CanRefreshData() || state.initializing || state.refreshing ||
            state.page->IsDataBusy() || Now() < state.retryNotBefore)
            continue;
        const bool isDue = state.page->RefreshesOverTime() && Now() >= state.nextRefreshTime;
        if (!state.page->IsDataInitialized())
            StartInitialization(i).Forget();
        else if (isDue || state.refreshRequested)
            StartRefresh(i).Forget();
    }
}

Task<> MetaPageRefreshScheduler::StartInitialization(std::size_t index) {
    PageState& state = states[index];
    if (state.initializing || state.page->IsDataInitialized()) co_return;
    state.initializing = true;
    UpdateIndicator(state);
    Log("initialize " + state.Name());
    const bool success = co_await RunGuarded(*state.page, true);
    state.initializing = false;
    HandleResult(state, success && state.page->IsDataInitialized());
    UpdateIndicator(state);
}

Task<> MetaPageRefreshScheduler::StartRefresh(std::size_t index) {
    PageState& state = states[index];
    state.refreshRequested = false;
    state.refreshing = true;
    Log("refresh " + state.Name());
    const bool success = co_await RunGuarded(*state.page, false);
    state.refreshing = false;
    ++state.refreshCount;
    HandleResult(state, success);
}

/// A page that fails or takes too long has failed; what it answers later counts no more.
Task<bool> MetaPageRefreshScheduler::RunGuarded(SinglePageController& page, bool first) {
    try {
        auto work = first ? page.InitializeData() : page.RefreshData();
        const bool inTime = co_await WhenAny(work, RealSeconds(config.initializationTimeoutSeconds)) == 0;
        co_return inTime&& co_await work;
    } catch (...) {
        LogException("data of a page");
        co_return false;
    }
}

void MetaPageRefreshScheduler::HandleResult(PageState& state, bool success) {
    if (success) {
        state.consecutiveFailures = 0;
        state.retryNotBefore = 0;
        const bool shown = PageStripState::Get().currentPageIndex == int(state.entry.page);
        const double period = state.entry.intervalSeconds * (shown ? 1 : state.entry.hiddenIntervalMultiplier);
        state.nextRefreshTime = Now() + period;
        Log(state.Name() + " ok, next refresh in " + Whole(period));
    } else {
        const double delay = std::min<double>(config.maxBackoffSeconds, 5 * std::exp2(state.consecutiveFailures++));
        state.retryNotBefore = Now() + delay;
        state.refreshRequested = state.page->IsDataInitialized();
        Log(fmt::format("{} failed ({}x), retry in {}", state.Name(), state.consecutiveFailures, Whole(delay)));
    }
}

std::string MetaPageRefreshScheduler::DescribeState() const {
    auto yes = [](bool is) { return is ? "true" : "false"; };
    std::string text;
    for (auto& state : states)
        if (state.page)
            text += fmt::format(
                "{}: initialized={} initializing={} refreshing={} refreshes={} failures={} nextRefreshIn={} spinner={}\n",
                state.Name(), yes(state.page->IsDataInitialized()), yes(state.initializing), yes(state.refreshing),
                state.refreshCount, state.consecutiveFailures, Whole(state.nextRefreshTime - Now()),
                yes(state.indicator->IsVisible()));
    return text;
}

}  // namespace ui
