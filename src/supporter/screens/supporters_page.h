#pragma once
#include "supporter/advance_supporter_banner_presentation_service.h"
#include "supporter/model/support_banner_model.h"
#include "ui/lists/list_view.h"

namespace supporter {

/// The list under the supporters' tab of the leaderboard page.
class SupportersPageVornView final : public engine::Component {
public:
    static const engine::TypeOf<SupportersPageVornView> type;
    engine::Ref<ui::ListView> list;
    engine::Event<> shown;    // its tab was chosen again
    engine::Event<> nearEnd;  // once for each approach to the list's end

    void ClearContent();
    void OnCreate() override;
    void OnEnable() override { shown.Raise(); }

private:
    void OnScrolled();
    void OnInfoButtonClicked();
    engine::Ref<engine::Label> titleText;
    bool invoked_ = false;
};

/// Loads the page's banners, and builds them a few in each frame.
class SupportersPagePresenter final : public AdvanceSupporterPresenter {
public:
    static constexpr double BannerBuildBudgetMilliseconds = 8;
    void Present(engine::Node& placement);

private:
    void Reload();
    void LoadMore();
    engine::Task<> LoadPage(SupportersPageVornView& page);

    engine::Ref<SupportersPageVornView> page_;
    engine::Lifetime content_{this};  // a reload ends it, and so drops responses for the list before
    int latestLoadPage_ = 0;
    bool hasNextPage_ = true;
    bool isLoading_ = false;
};

}  // namespace supporter
