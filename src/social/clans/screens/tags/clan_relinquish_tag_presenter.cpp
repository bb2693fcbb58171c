/*
 * Gives the clan's tag up at a tap and opens the guide about it. The outcome is not handled here:
 * ClanTagManagementPresenter listens to the relinquish notifiers and shows it.
 */
#include "social/clans/actions/tag_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"

using namespace engine;

namespace social::clans {

/// The tab itself is the warning: one tap gives the tag up.
class ClanRelinquishTagPresenter final : public Component {
public:
    static const TypeOf<ClanRelinquishTagPresenter> type;

private:
    // The overlay goes up before the actor starts, so it already covers the tab while the tag is
    // being given up.
    void RelinquishTag() {
        ShowOverlay();
        Actor<ClanTagRelinquisher>().RelinquishTag();
    }
    void OnClickInfo() { OpenGuide(UIData<CancelTagUIDataContainer>().GetUIData()); }
};
const TypeOf<ClanRelinquishTagPresenter> ClanRelinquishTagPresenter::type{
    "Features.Clan.ClanRelinquishTagPresenter",
    {Operation("RelinquishTag", &ClanRelinquishTagPresenter::RelinquishTag),
     Operation("OnClickInfo", &ClanRelinquishTagPresenter::OnClickInfo)}};

}  // namespace social::clans
