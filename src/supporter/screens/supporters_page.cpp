#include "supporter/screens/supporters_page.h"

#include "engine/kernel/frame_budget.h"
#include "engine/kernel/template.h"
#include "supporter/banner/support_banner_view_manager.h"
#include "supporter/server/supporter_requesters.h"
#include "ui/navigation/navigation_events.h"
#include "ui/util/number_text.h"

using namespace engine;
using ui::ListState;

namespace supporter {

const TypeOf<SupportersPageVornView> SupportersPageVornView::type{
    "Features.AdvanceSupporter.SupportersPageVornView",
    {Field("list", &SupportersPageVornView::list), Field("titleText", &SupportersPageVornView::titleText),
     Operation("OnInfoButtonClicked", &SupportersPageVornView::OnInfoButtonClicked)}};

void SupportersPageVornView::OnCreate() {
    const auto days = std::chrono::floor<std::chrono::days>(BaseData().GetSupportMaxDuration());
    titleText->SetKey("supporter.page.title", {ui::NumberText(days.count())});
    list->scroll->changed.Add(this, [this](Vec2) { OnScrolled(); });
}

void SupportersPageVornView::ClearContent() {
    for (auto* banner : list->Content().FindAll<SupportBannerVornView>())
        banner->GetNode().Destroy();
    invoked_ = false;
    list->ScrollToTop();
}

void SupportersPageVornView::OnScrolled() {
    constexpr double kNearEnd = 50;
    const double hidden = list->Content().rect.Size().y - list->scroll->GetNode().rect.Size().y;
    if (hidden <= 0) return;
    const bool isNearEnd = list->Content().rect.position.y >= hidden - kNearEnd;
    if (!std::exchange(invoked_, isNearEnd) && isNearEnd) nearEnd.Raise();
}

void SupportersPageVornView::OnInfoButtonClicked() { SupportInfoPanelPresenter::Present(); }

void SupportersPagePresenter::Present(Node& placement) {
    page_ = &Templates::Build<SupportersPageVornView>(placement);
    page_->shown.Add(this, &SupportersPagePresenter::Reload);
    page_->nearEnd.Add(this, &SupportersPagePresenter::LoadMore);
    page_->list->retryClicked.Add(this, &SupportersPagePresenter::LoadMore);
    foundation::Listen<ui::PageChangedEvent>(page_.Get(), [page = page_](const ui::PageChangedEvent& change) {
        if (change.page == ui::GamePages::LEADERBOARD && page->Enabled()) page->shown.Raise();
    });
    Reload();
}

void SupportersPagePresenter::Reload() {
    content_.End();
    latestLoadPage_ = 0;
    hasNextPage_ = true;
    isLoading_ = false;
    page_->ClearContent();
    LoadMore();
}

void SupportersPagePresenter::LoadMore() {
    if (hasNextPage_ && !isLoading_) LoadPage(*page_).StopWith(content_);
}

Task<> SupportersPagePresenter::LoadPage(SupportersPageVornView& page) {
    const bool isFirst = latestLoadPage_ == 0;
    isLoading_ = true;
    page.list->SetState(isFirst ? ListState::Loading : ListState::LoadingMore);
    auto request =
        SupportBannersPageDataGetterRequester::Request(SupportBannerSection::SupportTab, latestLoadPage_ + 1);
    const PagedResult result = co_await request;
    if (!result.Results) {
        isLoading_ = false;
        co_return page.list->SetState(isFirst ? ListState::Failed : ListState::FailedMore);
    }

    page.list->SetState(isFirst && result.Results->empty() ? ListState::Empty : ListState::Rows);
    engine::FrameBudget budget(BannerBuildBudgetMilliseconds);
    for (auto& banner : *result.Results) {
        if (budget.IsSpent()) {
            co_await NextFrame();
            budget.Restart();
        }
        SupportBannerViewManager::CreateSupportBannerView(banner, SupportBannerStyle::SupportTab, page.list->Content());
    }
    ++latestLoadPage_;
    hasNextPage_ = result.HasNext;
    isLoading_ = false;
}

}  // namespace supporter
