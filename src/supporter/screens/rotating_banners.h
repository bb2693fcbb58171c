#pragma once
#include "supporter/advance_supporter_banner_presentation_service.h"
#include "supporter/banner/support_banner_vorn_view.h"

namespace supporter {

/// The banners of one section, loaded page by page.
class BannerFeed final : public engine::Object {
public:
    BannerFeed(SupportBannerSection section, Banners firstPage) : banners(std::move(firstPage)), section_(section) {}
    /// An empty or failed page ends the paging. Callers share a request that runs.
    engine::Task<> TryLoadNextPage();

    Banners banners;
    bool noMorePages = false;

private:
    engine::Task<> LoadPage();
    SupportBannerSection section_;
    int currentPage_ = 1;
    std::optional<engine::Task<>> loading_;
};

/// One banner at a time on the home page, each fading into the next.
class MainMenuSupporterBannerPresenter final : public AdvanceSupporterPresenter {
public:
    /// Adds a child to the section only if there are banners. The rotation ends with that child.
    engine::Task<> Present(engine::Node& section);

private:
    engine::Task<> RotateBannersAsync(BannerFeed& feed, engine::Node& placement);
    engine::Own<BannerFeed> feed_;
    engine::Ref<engine::Node> placement_;
};

class NavigationOptionsVornView final : public engine::Component {
public:
    static const engine::TypeOf<NavigationOptionsVornView> type;
    engine::Ref<engine::Button> nextButton, previousButton;
};

/// The carousel of the waiting pages. It turns by itself and wraps at its end; its buttons don't wrap.
class MatchMakingSupporterBannerPresenter final : public AdvanceSupporterPresenter {
public:
    engine::Task<> Present(engine::Node& placement);

private:
    void GoToNextBanner();
    void GoToPreviousBanner();
    void ResetAutoRotation();
    engine::Task<> AutoRotate(engine::Node& placement);
    engine::Task<> GoToNextBannerInternal();
    void ShowBanner(std::size_t index);
    void UpdateNavigationState();

    engine::Lifetime request_{this};   // of the first page
    engine::Lifetime rotation_{this};  // the timer, and a turn that waits for its page
    engine::Own<BannerFeed> feed_;
    std::size_t currentIndex_ = 0;
    engine::Ref<engine::Node> placement_;
    engine::Ref<SupportBannerVornView> currentBannerView_;
    engine::Ref<NavigationOptionsVornView> navigationView_;
};

/// The carousel's place on a waiting page.
class MatchMakingSupportBannerSection final : public engine::Component {
public:
    static const engine::TypeOf<MatchMakingSupportBannerSection> type;
    void OnCreate() override;
    /// Call it when a search begins.
    void Present();

private:
    engine::Ref<engine::Node> covered;  // shows while there is no banner
};

}  // namespace supporter
