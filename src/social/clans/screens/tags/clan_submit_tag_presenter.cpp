/*
 * Opens a popup with the submit-tag form once the data for it has arrived. Setup marks the
 * presenter as waiting and starts the setuper; the propagator then brings the data to
 * PropagateData, which fills the popup.
 */
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/tags/submit_tag_presentation.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace social::clans {

class Popup_ClanSubmitTag final : public ui::BasePopup {
public:
    static const TypeOf<Popup_ClanSubmitTag> type;
    void Setup(const SubmitTagData& submitTagData) { form->Setup(submitTagData); }

private:
    Ref<SubmitTagPresentation> form;
};
const TypeOf<Popup_ClanSubmitTag> Popup_ClanSubmitTag::type{
    "Features.Clan.Popup_ClanSubmitTag", {Base<ui::BasePopup>(), Field("form", &Popup_ClanSubmitTag::form)}};

/// Opens the submit-tag popup.
class ClanSubmitTagPresenter final : public Component {
public:
    static const TypeOf<ClanSubmitTagPresenter> type;
    void OnCreate() override {
        Propagator<ClanSubmitTagDataPropagator>().Register(this, &ClanSubmitTagPresenter::PropagateData);
    }

private:
    void Setup() {
        // Set before the setuper is called, because the data can arrive within that call.
        isAwaitingSubmitTagData_ = true;
        Setuper<ClanSubmitTagClanDataSetupper>().Setup();
    }

    void PropagateData(const SubmitTagData& submitTagData) {
        // Reading the flag also clears it, so one Setup opens at most one popup.
        if (!std::exchange(isAwaitingSubmitTagData_, false)) return;  // another screen has asked
        // Without a popup the data is dropped, and as the flag is already cleared, a new Setup is
        // needed to try again.
        if (auto* popup = OpenOfClan<Popup_ClanSubmitTag>()) popup->Setup(submitTagData);
    }

    bool isAwaitingSubmitTagData_ = false;
};
const TypeOf<ClanSubmitTagPresenter> ClanSubmitTagPresenter::type{"Features.Clan.ClanSubmitTagPresenter",
                                                                  {Operation("Setup", &ClanSubmitTagPresenter::Setup)}};

}  // namespace social::clans
