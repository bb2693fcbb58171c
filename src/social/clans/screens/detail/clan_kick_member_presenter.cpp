/*
 * Finishes a kick on the clan page: a success uncovers the screen, closes the popups and tells the
 * outcome, while a failure goes to the shared PresentFailure.
 */
#include "foundation/screens/popup_and_state_manager.h"
#include "social/clans/actions/notifiers.h"
#include "social/clans/screens/common/screen_flows.h"

using namespace engine;

namespace social::clans {

/// Lies on the clan page, and finishes there what a detail screen has started.
class ClanKickMemberPresenter final : public Component {
public:
    static const TypeOf<ClanKickMemberPresenter> type;
    void OnCreate() override {
        Notifier<ClanKickMemberSucceedNotifier>().RegisterListener(this, &ClanKickMemberPresenter::ShowSuccess);
        Notifier<ClanKickMemberFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        HideOverlay();
        // Closed before the message is presented, so that closing can't take the message along.
        foundation::Popups().CloseAllClosablePopup();
        ClanMessages().Present(result.kind);
        // The clan catches up in the background, with no reload behind the overlay.
        RequestPageRefresh();
    }
};
const TypeOf<ClanKickMemberPresenter> ClanKickMemberPresenter::type{"Features.Clan.ClanKickMemberPresenter", {}};

}  // namespace social::clans
