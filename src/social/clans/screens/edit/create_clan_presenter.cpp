/*
 * Lets the player found a clan for a price. The page's button runs the setuper; if the price is
 * known, the data comes back through the propagator and opens the popup, which collects name,
 * avatar and policy and sends them off. The presenter on the page handles failure and success, so
 * the popup needs to listen for a late success only.
 */
#include "social/clans/actions/membership_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_controls.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/edit/clan_form.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace social::clans {

class Popup_CreateClan final : public ui::BasePopup {
public:
    static const TypeOf<Popup_CreateClan> type;

    void Setup(const Cost& creationCost) {
        // A new clan has no avatar yet, so the form starts on the first one offered, with the
        // policy that admits everyone.
        form->Setup(ClanForm::NoEquippedAvatarID, ClanMemberAdditionPolicy::AddEveryonePolicy);
        createClanButton->Present(creationCost, "clans.create.title", {this, &Popup_CreateClan::CreateClan});
        // Closes the popup when the success comes late; one that comes in time is left to
        // CreateClanPresenter.
        Notifier<ClanCreationSucceedNotifier>().RegisterListener(
            this, [this](const ClanActionSucceedResult&) { Close(); }, Hears::Late);
    }

private:
    /// The request shows its own overlay.
    void CreateClan() {
        Clan clan{.clanName = clanNameText->Text()};
        // When no avatars are on offer, the clan is sent without one instead of being held back.
        if (const auto avatar = form->ChosenAvatar()) clan.clanCosmeticModel.clanAssets = {*avatar};
        Actor<ClanCreator>().CreateClan(std::move(clan), form->ChosenPolicy());
    }

    Ref<TextInput> clanNameText;
    Ref<ClanForm> form;
    Ref<PurchaseButtonPresentation> createClanButton;
};
const TypeOf<Popup_CreateClan> Popup_CreateClan::type{
    "Features.Clan.Popup_CreateClan",
    {Base<ui::BasePopup>(), Field("clanNameText", &Popup_CreateClan::clanNameText),
     Field("form", &Popup_CreateClan::form), Field("createClanButton", &Popup_CreateClan::createClanButton)}};

class CreateClanPresenter final : public Component {
public:
    static const TypeOf<CreateClanPresenter> type;

    void OnCreate() override {
        // Captures nothing and opens the popup only with a cost in hand, so the purchase button
        // has a price to show from the start.
        Propagator<ClanCreationDataPropagator>().Register(this, [](const CreateClanData& data) {
            if (auto* popup = foundation::Popups().OpenPopup<Popup_CreateClan>()) popup->Setup(data.cost);
        });
        Notifier<ClanCreationFailureNotifier>().RegisterListener(this, &PresentFailureWithServerText);
        // Founding costs something, so the wallet is refreshed along with the clan.
        Notifier<ClanCreationSucceedNotifier>().RegisterListener(
            this, [this](const ClanActionSucceedResult& result) { RefreshWalletAndClan(*this, result.kind).Forget(); });
    }

private:
    void OpenCreateClanPopup() {
        // The result only tells whether the price is known. The popup is not opened here but by
        // the propagator's listener above.
        const bool isPriceKnown = Setuper<CreateClanDataSetupper>().Setup();
        if (!isPriceKnown) ClanMessages().PresentServerMessageError({});
    }
};
const TypeOf<CreateClanPresenter> CreateClanPresenter::type{
    "Features.Clan.CreateClanPresenter", {Operation("OpenCreateClanPopup", &CreateClanPresenter::OpenCreateClanPopup)}};

}  // namespace social::clans
