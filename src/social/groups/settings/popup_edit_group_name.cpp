#include "social/groups/settings/popup_edit_group_name.h"

#include "inventory/wallet/inventory_wallet_container.h"
#include "social/groups/group_static_texts.h"

using namespace engine;

namespace social::groups {

const TypeOf<Popup_EditGroupName> Popup_EditGroupName::type{
    "Features.Groups.Popup_EditGroupName",
    {Base<GroupPopup>(), Field("inputField", &Popup_EditGroupName::inputField),
     Field("costText", &Popup_EditGroupName::costText),
     Operation("Confirm", &Popup_EditGroupName::GroupBtn_EditNameService)}};

Popup_EditGroupName& Popup_EditGroupName::Setup(int coinCost) {
    coinCost_ = coinCost;
    costText->SetKey("groups.settings.rename_for", {ui::NumberText(coinCost)});
    return *this;
}

void Popup_EditGroupName::GroupBtn_EditNameService() {
    const auto& wallet = foundation::ServiceLocator::Find<inventory::InventoryWalletContainer>();
    if (IsBlank(inputField->Text())) return GroupStaticTexts::Toast("NameShouldNotBeEmpty");
    if (!wallet.DoIHaveEnoughCurrency("coin", coinCost_)) return GroupStaticTexts::Toast("NotEnoughCoins");
    GroupStaticTexts::Toast("NameWillChangeAfterConfirmSetting");
    Give({inputField->Text()});
    Closing();
}

}  // namespace social::groups
