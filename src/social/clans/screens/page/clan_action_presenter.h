#pragma once
#include "engine/view/graphics.h"
#include "social/clans/screens/common/pagination.h"
#include "social/clans/screens/page/clan_action_message_strategy_factory.h"

namespace social::clans {

/// One line of the history.
class ClanActionPresentation final : public engine::Component {
public:
    static const engine::TypeOf<ClanActionPresentation> type;
    void Setup(const ClanActionMessageDTO& line);

private:
    engine::Ref<engine::Label> actionText;
    engine::Ref<engine::Image> icon;
};

/// The clan's history, page by page.
class ClanActionPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanActionPresenter> type;

    void OnCreate() override;

    /// The lines of the same clan stay until the new ones have arrived.
    void Setup(int clanId);

private:
    using Pages = PaginationLoadingController<ClanActionPresentation, ClanActionMessageDTO>;
    using Options = ui::ListOptions<ClanActionPresentation, ClanActionMessageDTO>;

    void PropagateData(const LoadedPage<ClanAction>& page);

    engine::Ref<ui::ListView> list;
    engine::Own<Pages> pages_;
    int clanId_ = 0;
};

}  // namespace social::clans
