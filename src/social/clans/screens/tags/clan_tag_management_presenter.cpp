/*
 * Opens the tag management popup in the form that suits the clan, and reports how tag actions end.
 * Setup asks one of two setupers for data, and the propagators bring it to OpenPopup, where the
 * type of the data decides which tabs the popup shows. The outcomes arrive separately through
 * notifiers: a success refreshes wallet and clan, a failure is presented as a message.
 */
#include "social/clans/screens/tags/clan_tag_management_presenter.h"

#include "social/clans/actions/notifiers.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/tags/clan_extend_tag_presenter.h"
#include "social/clans/screens/tags/clan_search_tag_presenter.h"
#include "social/clans/screens/tags/submit_tag_presentation.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace social::clans {

class Popup_ClanTagManagement final : public ui::BasePopup {
public:
    static const TypeOf<Popup_ClanTagManagement> type;

    void OnCreate() override {
        BasePopup::OnCreate();
        // The released tags are searched when their tab opens, not with the popup, so no list is
        // requested for a player who never looks at it.
        releasedTagTabState->opened.Add(releasedTags.Get(), &ClanSearchTagPresenter::Setup);
    }

    /// For a clan without a tag.
    void Setup(const SubmitTagData& data) {
        // There is no tag to extend or give up yet, so the extend tab is hidden and the cancel tab
        // deactivated.
        submitTagTabState->OpenTab();
        extendTagTabState->HideTab();
        cancelTagTabState->DeactivateTab();
        submitTagPresentation->Setup(data);
    }

    /// For a clan with a tag.
    void Setup(const ExtendTagData& data) {
        // The cancel tab is left as it is here, because this clan has a tag to give up.
        extendTagTabState->OpenTab();
        submitTagTabState->HideTab();
        extendTagPresentation->Setup(ClanExtendTagPresenter::GetPresentationDTO(data));
    }

private:
    Ref<ClanTagTabPresentation> submitTagTabState;
    Ref<ClanTagTabPresentation> extendTagTabState;
    Ref<ClanTagTabPresentation> releasedTagTabState;
    Ref<ClanTagTabPresentation> cancelTagTabState;
    Ref<SubmitTagPresentation> submitTagPresentation;
    Ref<ExtendTagPresentation> extendTagPresentation;
    Ref<ClanSearchTagPresenter> releasedTags;
};
const TypeOf<Popup_ClanTagManagement> Popup_ClanTagManagement::type{
    "Features.Clan.Popup_ClanTagManagement",
    {Base<ui::BasePopup>(), Field("submitTagTabState", &Popup_ClanTagManagement::submitTagTabState),
     Field("extendTagTabState", &Popup_ClanTagManagement::extendTagTabState),
     Field("releasedTagTabState", &Popup_ClanTagManagement::releasedTagTabState),
     Field("cancelTagTabState", &Popup_ClanTagManagement::cancelTagTabState),
     Field("submitTagPresentation", &Popup_ClanTagManagement::submitTagPresentation),
     Field("extendTagPresentation", &Popup_ClanTagManagement::extendTagPresentation),
     Field("releasedTags", &Popup_ClanTagManagement::releasedTags)}};

const TypeOf<ClanTagManagementPresenter> ClanTagManagementPresenter::type{
    "Features.Clan.ClanTagManagementPresenter", {Operation("Setup", &ClanTagManagementPresenter::Setup)}};

// One body serves both propagators: overload resolution on Data picks the popup's matching Setup.
template <class Data> void ClanTagManagementPresenter::OpenPopup(const Data& data) {
    // The flag is only read here. Setup clears it itself, after its last setuper call.
    if (!isAwaitingData_) return;
    if (auto* popup = OpenOfClan<Popup_ClanTagManagement>()) popup->Setup(data);
}

void ClanTagManagementPresenter::OnCreate() {
    Propagator<ClanSubmitTagDataPropagator>().Register(this, &ClanTagManagementPresenter::OpenPopup<SubmitTagData>);
    Propagator<ClanExtendTagDataPropagator>().Register(this, &ClanTagManagementPresenter::OpenPopup<ExtendTagData>);

    const auto refresh = [this](const ClanActionSucceedResult& result) {
        RefreshWalletAndClan(*this, result.kind).Forget();
    };
    Notifier<ClanSubmitTagSucceedNotifier>().RegisterListener(this, refresh);
    Notifier<ClanExtendTagSucceedNotifier>().RegisterListener(this, refresh);
    Notifier<ClanRenewTagSucceedNotifier>().RegisterListener(this, refresh);
    Notifier<ClanRelinquishTagSucceedNotifier>().RegisterListener(this, refresh);
    // Submitting is the one action whose failure is shown with the server's text; the other three
    // use the plain presentation.
    Notifier<ClanSubmitTagFailureNotifier>().RegisterListener(this, &PresentFailureWithServerText);
    Notifier<ClanExtendTagFailureNotifier>().RegisterListener(this, &PresentFailure);
    Notifier<ClanRenewTagFailureNotifier>().RegisterListener(this, &PresentFailure);
    Notifier<ClanRelinquishTagFailureNotifier>().RegisterListener(this, &PresentFailure);
}

// Both setupers hand on their data within the call.
void ClanTagManagementPresenter::Setup() {
    isAwaitingData_ = true;
    // With NoneTag the && stops early and the extend setuper is not called. With another state it
    // is called, and if it returns false, the submit setuper takes over, so a stale state still
    // leads to the submit form.
    const bool hasTag = tagState_ != TagState::NoneTag && Setuper<ClanExtendTagClanDataSetupper>().Setup();
    if (!hasTag) Setuper<ClanSubmitTagClanDataSetupper>().Setup();
    // Data that arrives from now on was asked for by another screen, and OpenPopup ignores it.
    isAwaitingData_ = false;
}

}  // namespace social::clans
