#include "matchside/tv/reduv_od_popup_view.h"

#include "engine/kernel/template.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;

namespace matchside {

const TypeOf<ReduvOdPopupView> ReduvOdPopupView::type{
    "Features.ReduvOd.ReduvOdPopupView",
    {Base<ui::BasePopup>(), Field("tabBarParent", &ReduvOdPopupView::tabBarParent),
     Field("contentParent", &ReduvOdPopupView::contentParent), Field("errorRoot", &ReduvOdPopupView::errorRoot)}};

void ReduvOdPopupView::BuildTabs(const std::vector<ReduvOdCategory>& categories, const ReduvOdListSnapshot& snapshot) {
    errorRoot->SetActive(categories.empty());
    tabBarParent->SetActive(!categories.empty());
    if (categories.empty()) return;

    std::string selected = categories.front().Key;
    for (auto& category : categories) {
        auto& content = *AddTab(category).content;
        const auto saved = snapshot.Tabs.find(category.Key);
        if (saved == snapshot.Tabs.end()) continue;
        content.RestoreState(saved->second);
        if (category.Key != snapshot.SelectedCategoryKey) continue;
        selected = category.Key;
        content.RestoreScroll(snapshot.SelectedScrollY);
    }
    SelectCategory(selected);
}

ReduvOdPopupView::CategoryTab& ReduvOdPopupView::AddTab(const ReduvOdCategory& category) {
    Node& node = Templates::Build("Tab", *tabBarParent);
    node.name = "Tab_" + category.Key;
    for (const char* label : {"On/Text", "Off/Text"})
        node.At(label).Find<Label>()->SetText(category.DisplayName);
    if (category.IsVip) {
        node.At("On").Find<Panel>()->style = "tab.vip";
        node.At("On/Text").Find<Label>()->color = Color::Hex(0x5A2600);
    }
    auto& tab = *node.Find<Toggle>();
    tab.group = tabBarParent->Find<ToggleGroup>();
    tab.changed.Add(this, [this, key = category.Key](bool on) {
        if (on) SelectCategory(key);
    });

    auto& content = Templates::Build<ReduvOdCategoryContentView>(*contentParent);
    content.Setup(category);
    content.SetActive(false);
    content.watchClicked.Add(this, [this](std::string id) { watchClicked.Raise(id); });
    return categoryTabs_.emplace_back(category.Key, &tab, &content);
}

void ReduvOdPopupView::SelectCategory(const std::string& key) {
    selectedCategoryKey_ = key;
    for (auto& entry : categoryTabs_) {
        const bool selected = entry.key == key;
        if (selected) entry.tab->SetSilently(true);
        ui::TabSelectionMotion::Show(entry.tab.Get(), selected, ui::TabGrowth::FromBottom);
        entry.content->SetActive(selected);
    }
}

void ReduvOdPopupView::SaveSnapshot(ReduvOdListSnapshot& snapshot) const {
    snapshot.Clear();
    snapshot.SelectedCategoryKey = selectedCategoryKey_;
    for (auto& entry : categoryTabs_) {
        if (entry.key == selectedCategoryKey_) snapshot.SelectedScrollY = entry.content->GetScrollY();
        if (auto state = entry.content->SaveState()) snapshot.Tabs[entry.key] = std::move(*state);
    }
}

}  // namespace matchside
