#include "social/clans/actions/notifiers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/server/clan_data_getter_requester_service.h"

using namespace engine;

namespace social::clans {

/// Lies on the clan page, and finishes there what a detail screen has started.
class ClanDisbandClanPresenter final : public Component {
public:
    static const TypeOf<ClanDisbandClanPresenter> type;
    void OnCreate() override {
        Notifier<ClanDisbandSucceedNotifier>().RegisterListener(
            this, [this](const ClanActionSucceedResult& result) { ShowSuccess(result.kind).Forget(); });
        Notifier<ClanDisbandFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    Task<> ShowSuccess(SucceedKind kind) {
        ClanDataGetterRequesterService::Get().AnnounceNoClan();  // at once, since the reload may fail
        co_await ReloadClanAndClosePopups(*this);
        ClanMessages().Present(kind);
    }
};
const TypeOf<ClanDisbandClanPresenter> ClanDisbandClanPresenter::type{"Features.Clan.ClanDisbandClanPresenter", {}};

}  // namespace social::clans
