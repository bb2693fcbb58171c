#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"
#include "match/roles/prompts/table_notice.h"
#include "match/transport/contract/flow.h"

namespace match {

/// By their hats the Vavuz know each other at night.
class VavuzHats final : public engine::Object {
public:
    /// False for who isn't one of them.
    bool Show(int player, RoleType role);

private:
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
};

/// In the introduction night the Vavuz learn who else is one of them.
class TeammatesIntroductionNightPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<IntroNightVisiblePlayersResponse>& intro);
    void Present(const RejoinResponseModel<IntroNightVisiblePlayersResponse>& intro) {
        Introduce(intro.response.visiblePlayers);
    }

private:
    void Introduce(const std::vector<PlayerRoleDto>& players);
    void NameMates(const std::vector<PlayerRoleDto>& players);
    void MarkSeat(int player, RoleType role);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<VavuzHats> hats_;
    Needs<TableNotices> notices_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
};

}  // namespace match
