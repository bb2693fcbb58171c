/*
 * Lets the leader change the clan's name, avatar and policy. Data from the setuper opens the edit
 * popup, from which a second popup for the name can be opened. The popups send the requests, while
 * EditClanPresenter on the page hears the outcomes and closes them. The name has its own request
 * and price; avatar and policy go out together from one button. While open, the edit popup follows
 * UserClanState, so it shows changes made elsewhere.
 */
#include "rewards/result/wallet_refresh.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_controls.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/edit/clan_form.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace social::clans {

// Sends the new name and stays open until EditClanPresenter has refreshed the wallet, or until a
// late success closes it.
class Popup_EditClanName final : public ui::BasePopup {
public:
    static const TypeOf<Popup_EditClanName> type;

    void Setup(const std::optional<Cost>& editNameCost) {
        editClanNameButton->Present(editNameCost, "clans.edit.continue", {this, &Popup_EditClanName::EditClanName});
        Notifier<ClanNameEditionSucceedNotifier>().RegisterListener(
            this, [this](const std::string&) { Close(); }, Hears::Late);
    }

private:
    void EditClanName() {
        // Raised before the request starts, so the player cannot tap again while it runs.
        ShowOverlay();
        Actor<ClanNameEditor>().ChangeClanName(clanNameText->Text());
    }

    Ref<TextInput> clanNameText;
    Ref<PurchaseButtonPresentation> editClanNameButton;
};
const TypeOf<Popup_EditClanName> Popup_EditClanName::type{
    "Features.Clan.Popup_EditClanName",
    {Base<ui::BasePopup>(), Field("clanNameText", &Popup_EditClanName::clanNameText),
     Field("editClanNameButton", &Popup_EditClanName::editClanNameButton)}};

class Popup_EditClan final : public ui::BasePopup {
public:
    static const TypeOf<Popup_EditClan> type;

    void Setup(const EditClanData& data) {
        Show(data);
        // The edit popup lies beneath the name popup and takes over the new name at once, without
        // waiting for the clan to be reloaded.
        Notifier<ClanNameEditionSucceedNotifier>().RegisterListener(
            this, [this](const std::string& newClanName) { clanNameText->SetText(newClanName); });
        foundation::Listen<UserClanState>(this, &Popup_EditClan::Follow);
    }

private:
    /// Somebody may have changed the clan, or its leader, on another phone.
    void Follow() {
        const auto data = ClanDataGenerator::GenerateEditClanData();
        // Closes when the clan is gone or the player no longer leads it. A leader who has handed
        // the clan over on another phone would otherwise go on editing it here.
        if (!data || Container<UserMembershipContainer>().Role() != ClanRole::Leader) return Close();
        Show(*data);
    }

    void Show(const EditClanData& data) {
        const ClanData& clan = data.clanData;
        const auto avatar = clan.cosmetics.FetchClanAsset();
        // Kept for the name popup, which may be opened long after this data came, and renewed each
        // time the clan changes.
        editNameCost_ = data.editNameCost;
        clanNameText->SetText(clan.name.name);
        // Runs on each change of the clan, yet the player's unsaved picks survive, because the
        // form replaces only what still equals its previous values. A clan without an avatar or
        // policy gets the defaults.
        form->Setup(avatar ? avatar->id : ClanForm::NoEquippedAvatarID,
                    clan.policy.memberAdditionPolicy.value_or(ClanMemberAdditionPolicy::AddEveryonePolicy));
    }

    /// The avatar is sent even when it is the same: its success is what reloads the clan.
    void EditPolicyAndAvatar() {
        const ClanMemberAdditionPolicy policy = form->ChosenPolicy();
        // Sent only when it differs from the policy held, so changing just the avatar makes one
        // request and changing both makes two.
        if (policy != Container<ClanMemberPolicyContainer>().RetrieveClanMemberAdditionPolicy())
            Actor<ClanMemberAdditionPolicyChanger>().ChangePolicy(policy);
        // The success of the avatar request is what closes the popup. With no avatar to send, no
        // such success would come, so it closes itself.
        if (const auto avatar = form->ChosenAvatar())
            Actor<ClanCosmeticEditor>().ChangeClanCosmetic(*avatar);
        else
            Close();
    }

    void OpenEditClanNamePopup() {
        if (auto* popup = OpenOfClan<Popup_EditClanName>()) popup->Setup(editNameCost_);
    }

    Ref<Label> clanNameText;
    Ref<ClanForm> form;
    std::optional<Cost> editNameCost_;
};
const TypeOf<Popup_EditClan> Popup_EditClan::type{
    "Features.Clan.Popup_EditClan",
    {Base<ui::BasePopup>(), Field("clanNameText", &Popup_EditClan::clanNameText), Field("form", &Popup_EditClan::form),
     Operation("EditPolicyAndAvatar", &Popup_EditClan::EditPolicyAndAvatar),
     Operation("OpenEditClanNamePopup", &Popup_EditClan::OpenEditClanNamePopup)}};

/// Opens the edit popup for whoever runs its setuper. After a success the main page reloads the clan.
class EditClanPresenter final : public Component {
public:
    static const TypeOf<EditClanPresenter> type;

    void OnCreate() override {
        Propagator<ClanEditDataPropagator>().Register(this, [](const EditClanData& data) {
            if (auto* popup = OpenOfClan<Popup_EditClan>()) popup->Setup(data);
        });
        // Covers the policy too, as both are sent by one tap. The policy's own success has no
        // listener here.
        Notifier<ClanCosmeticEditionSucceedNotifier>().RegisterListener(this, [] { CloseIfOpen<Popup_EditClan>(); });
        Notifier<ClanNameEditionSucceedNotifier>().RegisterListener(
            this, [this](const std::string&) { FinishRenaming().Forget(); });
        Notifier<ClanCosmeticEditionFailureNotifier>().RegisterListener(this, &PresentFailureWithServerText);
        Notifier<ClanNameEditionFailureNotifier>().RegisterListener(this, &PresentFailureWithServerText);
        // Shows the message and does nothing more: the avatar request sent with it may still be
        // running, and its outcome decides whether the popup closes.
        Notifier<ClanChangeMemberAdditionPolicyFailureNotifier>().RegisterListener(
            this, [](const ClanActionFailureResult& failure) { ClanMessages().PresentWithServerText(failure); });
    }

private:
    template <class Popup> static void CloseIfOpen() {
        // The player may have closed the popup before the answer came, in which case there is
        // nothing to do.
        if (auto* popup = foundation::Popups().GetPopup<Popup>()) popup->Close();
    }

    Task<> FinishRenaming() {
        // The wallet comes first, so the price paid is already taken into account when the name
        // popup goes. The edit popup beneath stays open.
        co_await rewards::RefreshWalletAndHud();
        CloseIfOpen<Popup_EditClanName>();
    }
};
const TypeOf<EditClanPresenter> EditClanPresenter::type{"Features.Clan.EditClanPresenter", {}};

}  // namespace social::clans
