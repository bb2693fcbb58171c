#pragma once
#include "engine/kernel/type.h"
#include "social/clans/model/records.h"

namespace social::clans {

/// Fetches any clan and shows it in a popup, from which the player may join it.
class OtherClanDetailPresenter final : public engine::Component {
public:
    static const engine::TypeOf<OtherClanDetailPresenter> type;
    void OnCreate() override;
    void Setup(int clanId);

private:
    void PropagateClanData(const std::optional<ClanData>& clan);
};

}  // namespace social::clans
