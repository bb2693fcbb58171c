#pragma once
#include "engine/view/toggle.h"
#include "matchside/tv/reduv_od_category_content_view.h"
#include "ui/popups/base_popup.h"

namespace matchside {

/// The live-match list: a tab and a page for each category.
class ReduvOdPopupView final : public ui::BasePopup {
public:
    static const engine::TypeOf<ReduvOdPopupView> type;

    engine::Event<std::string> watchClicked;  // with the match's id

    /// Without categories it shows its error state. Tabs that the snapshot holds come back as they were.
    void BuildTabs(const std::vector<ReduvOdCategory>& categories, const ReduvOdListSnapshot& snapshot);
    void SaveSnapshot(ReduvOdListSnapshot& snapshot) const;

private:
    struct CategoryTab {
        std::string key;
        engine::Ref<engine::Toggle> tab;
        engine::Ref<ReduvOdCategoryContentView> content;
    };
    CategoryTab& AddTab(const ReduvOdCategory& category);
    void SelectCategory(const std::string& key);

    engine::Ref<engine::Node> tabBarParent, contentParent, errorRoot;

    std::vector<CategoryTab> categoryTabs_;
    std::string selectedCategoryKey_;
};

}  // namespace matchside
