#pragma once
#include "account/lookup/show_profile_requested.h"
#include "matchside/tv/older/reduv_od_get_matchs_request.h"
#include "matchside/tv/reduv_od_match_row_view.h"
#include "ui/facades/facade_component.h"

namespace matchside {

/// A player's place in a row.
class SetupPlayerComponent final : public engine::Component {
public:
    static const engine::TypeOf<SetupPlayerComponent> type;
    void Set(const ReduvOdPlayer& player);

private:
    void ShowProfile() { foundation::Raise(account::ShowProfileRequested(userId_), this); }
    engine::Ref<ReduvOdPlayerAvatarItem> item;
    int userId_ = 0;
};

/// A row of the older list, for a public match or a group's.
class SetupReduvOdItemComponent final : public ui::FacadeComponent<ReduvOdItemDto> {
public:
    static const engine::TypeOf<SetupReduvOdItemComponent> type;

    engine::Event<> failed;      // it couldn't be filled
    engine::Event<> matchEnded;  // it can't be watched any more

private:
    void Operation() override;
    void HandleException(const std::exception&) override { failed.Raise(); }
    void SetupRandom();
    void SetupGroup();
    void Watch();

    engine::Ref<engine::Label> titleText, chipText, timeText, specialTitle, spectatorCountText, totalCupText;
    engine::Ref<engine::Panel> chip;
    engine::Ref<engine::Image> groupAvatar;
    engine::Ref<engine::Node> godRoot, godDivider;
    engine::Ref<SetupPlayerComponent> specialPlayer;
    std::vector<engine::Ref<SetupPlayerComponent>> players;
};

}  // namespace matchside
