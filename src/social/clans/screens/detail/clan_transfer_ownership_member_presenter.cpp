#include "foundation/screens/popup_and_state_manager.h"
#include "social/clans/actions/notifiers.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"

using namespace engine;

namespace social::clans {

/// Lies on the clan page, and finishes there what a detail screen has started.
class ClanTransferOwnershipMemberPresenter final : public Component {
public:
    static const TypeOf<ClanTransferOwnershipMemberPresenter> type;
    void OnCreate() override {
        Notifier<ClanMemberTransferOwnershipSucceedNotifier>().RegisterListener(
            this, &ClanTransferOwnershipMemberPresenter::ShowSuccess);
        Notifier<ClanMemberTransferOwnershipFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        HideOverlay();
        foundation::Popups().CloseAllClosablePopup();
        Setuper<ClanMainClanDataSetupper>().Setup();
        ClanMessages().Present(result.kind);
        RequestPageRefresh();  // the join requests are no longer the player's
    }
};
const TypeOf<ClanTransferOwnershipMemberPresenter> ClanTransferOwnershipMemberPresenter::type{
    "Features.Clan.ClanTransferOwnershipMemberPresenter", {}};

}  // namespace social::clans
