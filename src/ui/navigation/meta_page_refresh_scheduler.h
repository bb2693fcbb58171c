#pragma once
#include "engine/kernel/record.h"
#include "ui/navigation/page_loading_indicator.h"
#include "ui/navigation/single_page_controller.h"

namespace ui {

class PagesHolderAndNavigator;

/// How often pages load their data anew; configuration/meta_page_refresh.json may say otherwise.
struct MetaPageRefreshConfig {
    struct PageEntry {
        GamePages page = GamePages::SHOP;
        bool enabled = true;
        float intervalSeconds = 120, hiddenIntervalMultiplier = 3;  // the latter while another page is open
        FIELDS(page, enabled, intervalSeconds, hiddenIntervalMultiplier)
    };
    float firstInitializationDelaySeconds = 1, warmUpStaggerSeconds = 1.5f, initializationTimeoutSeconds = 30,
          maxBackoffSeconds = 600;
    std::vector<PageEntry> pages{{GamePages::SHOP, true, 60},
                                 {GamePages::SOCIAL, true, 90},
                                 {GamePages::CLAN, true, 120},
                                 {GamePages::LEADERBOARD, true, 180}};
    FIELDS(firstInitializationDelaySeconds, warmUpStaggerSeconds, initializationTimeoutSeconds, maxBackoffSeconds,
           pages)
    static MetaPageRefreshConfig LoadOrDefault();
};

/// Loads the data of the strip's pages in the background: each once when the home scene has come up, and then anew from
/// time to time. It counts in real time. A page takes part when its UsesBackgroundData says so.
class MetaPageRefreshScheduler final : public engine::Component {
public:
    static const engine::TypeOf<MetaPageRefreshScheduler> type;
    static inline engine::Ref<MetaPageRefreshScheduler> Instance;  // the home scene's, if there is one
    static inline bool LogEnabled = true;

    void Initialize(PagesHolderAndNavigator& pagesHolder,
                    MetaPageRefreshConfig config = MetaPageRefreshConfig::LoadOrDefault());
    /// At the start of each way to a page; and from pages that can load only from then on.
    void OnPageNavigated(GamePages page);
    void RequestRefresh(GamePages page);  // soon, even if it isn't due
    void SetRefreshDueNow(GamePages page);
    std::string DescribeState() const;  // a line for each page, for developers

    void OnStart() override;

private:
    struct PageState {
        MetaPageRefreshConfig::PageEntry entry;
        engine::Ref<SinglePageController> page;
        engine::Ref<PageLoadingIndicator> indicator;
        bool initializing = false, refreshing = false, refreshRequested = false;
        double nextRefreshTime = 0, retryNotBefore = 0;
        int consecutiveFailures = 0, refreshCount = 0;
        std::string Name() const;
    };
    PageState* Find(GamePages page);
    engine::Task<> Run();
    void Tick();
    engine::Task<> StartInitialization(std::size_t index);
    engine::Task<> StartRefresh(std::size_t index);
    engine::Task<bool> RunGuarded(SinglePageController& page, bool first);
    void HandleResult(PageState& state, bool success);
    static void UpdateIndicator(PageState& state) { state.indicator->SetVisible(!state.page->IsDataInitialized()); }

    engine::Ref<PagesHolderAndNavigator> holder;
    MetaPageRefreshConfig config;
    std::vector<PageState> states;  // as many for the whole life
};

}  // namespace ui
