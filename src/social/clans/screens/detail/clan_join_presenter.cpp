/*
 * Finishes a join on the clan page: it tells the outcome, then reloads the clan or just uncovers
 * the screen. Failures go to the shared PresentFailure.
 */
#include "social/clans/actions/notifiers.h"
#include "social/clans/screens/common/screen_flows.h"

using namespace engine;

namespace social::clans {

/// Lies on the clan page, and finishes there what a detail screen has started.
class ClanJoinPresenter final : public Component {
public:
    static const TypeOf<ClanJoinPresenter> type;
    void OnCreate() override {
        Notifier<ClanJoinSucceedNotifier>().RegisterListener(this, &ClanJoinPresenter::ShowSuccess);
        Notifier<ClanJoinFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        ClanMessages().Present(result.kind);
        // ReloadClan hides the overlay at its end. The other kinds load nothing, so they must hide
        // it here.
        if (result.kind == SucceedKind::JoinedToClanSucceed)
            ReloadClanAndClosePopups(*this).Forget();
        else
            HideOverlay();
    }
};
const TypeOf<ClanJoinPresenter> ClanJoinPresenter::type{"Features.Clan.ClanJoinPresenter", {}};

}  // namespace social::clans
