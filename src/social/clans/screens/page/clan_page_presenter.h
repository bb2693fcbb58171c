#pragma once
#include "ui/lists/list_view.h"
#include "ui/navigation/single_page_controller.h"

namespace social::clans {

class ClanMainPagePresenter;
struct ClanActionSucceedResult;
class SuggestedClansPresenter;

/// The clan page of the home scene: the player's clan, or the suggested ones, as the last UserClanState says. The clan
/// is loaded from the first visit on.
class ClanPagePresenter final : public ui::SinglePageController {
public:
    static const engine::TypeOf<ClanPagePresenter> type;

    void OnCreate() override;
    void OnStart() override;
    engine::Task<> PrepareState() override;
    engine::Task<> OnBeforeStateChange() override;
    void OnBackButtonPressed() override {}

    bool UsesBackgroundData() const override { return true; }
    bool CanRefreshData() const override { return wasVisited_; }
    bool IsDataInitialized() const override { return isStateKnown_; }
    engine::Task<bool> InitializeData() override;
    engine::Task<bool> RefreshData() override;

private:
    void EnableScreens();
    void ShowState(bool hasClan);
    /// The player has joined or founded a clan, which isn't loaded yet.
    void AwaitClan(const ClanActionSucceedResult& result);

    engine::Ref<engine::Node> screens;  // with the presenters that open popups and finish actions; off until needed
    engine::Ref<ClanMainPagePresenter> clanMainPagePresenter;
    engine::Ref<SuggestedClansPresenter> suggestedClansPresenter;
    engine::Ref<ui::ListView> firstLoad;  // its spinner and its retry button
    int shownClanId_ = 0;
    bool wasVisited_ = false, hadClan_ = false;
    bool isStateKnown_ = false;
};

}  // namespace social::clans
