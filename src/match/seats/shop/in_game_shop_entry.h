#pragma once
#include "engine/view/button.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/seats/table/player_info_presenter.h"

namespace match {

class InGameShopIconVornView final : public VornView {
public:
    static const engine::TypeOf<InGameShopIconVornView> type;
    static constexpr auto place = &MatchScreen::header;
    engine::Ref<engine::Button> button;
};

/// The way from the table to the shop: its icon, and after a rejoin the result of a purchase.
class InGameShopEntry final : public engine::Object {
public:
    InGameShopEntry();
    /// False in a restricted build and without a shop. Throws when the shop can't tell.
    engine::Task<bool> CheckInGameShopFeatureAvailability();
    void OpenInGameShopPopup();

private:
    engine::Task<> HandleInGameShopIcon();
    engine::Task<> HandleInGameShopPurchaseResult();

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PlayerInfoPresenter> players_;
};

}  // namespace match
