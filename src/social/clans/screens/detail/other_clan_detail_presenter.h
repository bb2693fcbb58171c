#pragma once
#include "engine/kernel/type.h"
#include "social/clans/model/results.h"

namespace social::clans {

/// Fetches any clan and shows it in a popup, from which the player may join it.
class OtherClanDetailPresenter final : public engine::Component {
public:
    static const engine::TypeOf<OtherClanDetailPresenter> type;
    void OnCreate() override;
    void Setup(int clanId);

private:
    void PropagateClanData(const RequesterResult<ClanData>& clan);
};

}  // namespace social::clans
