/*
 * Shows granted packages one after another and claims each on a tap. Setup takes the list and
 * shows the first package; a tap starts Claim, which asks PackageClaimerService and then moves on
 * through ShowPackage until the list is used up and the popup closes. A failed claim shows an
 * error first, and its confirm button moves on as well. Each item of a package gets its own
 * SingleRewardItemPresenter.
 */
#include "rewards/packages/popup_claim_package.h"

#include "engine/kernel/template.h"
#include "net/http/send_once.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace rewards {

const TypeOf<SingleRewardItemPresenter> SingleRewardItemPresenter::type{
    "Features.LayerOne.PackageClaimer.SingleRewardItemPresenter",
    {Field("itemParent", &SingleRewardItemPresenter::itemParent),
     Field("rewardTypeIcon", &SingleRewardItemPresenter::rewardTypeIcon),
     Field("amountText", &SingleRewardItemPresenter::amountText)}};
const TypeOf<Popup_ClaimPackage> Popup_ClaimPackage::type{
    "Features.LayerOne.PackageClaimer.Popup_ClaimPackage",
    {Base<BasePopup>(), Field("counterText", &Popup_ClaimPackage::counterText),
     Field("packageTypeText", &Popup_ClaimPackage::packageTypeText),
     Field("itemParent", &Popup_ClaimPackage::itemParent),
     Operation("OnClaimPackageButtonPressed", &Popup_ClaimPackage::OnClaimPackageButtonPressed)}};

void SingleRewardItemPresenter::Setup(const PackageItem& item) {
    // The icon stands in for items that have no resource to draw.
    rewardTypeIcon->GetNode().SetActive(!item.Resource);
    if (item.Resource) {
        auto* currency = std::get_if<inventory::Currency>(&*item.Resource);
        amountText->SetText(currency ? ui::NumberText(currency->amount) : "");
        PresentItem(*item.Resource, *itemParent);
        return;
    }
    // Types other than these two keep the icon of the template.
    if (item.itemType == RewardType::Supporter) rewardTypeIcon->sprite = Sprite::Named("crown");
    if (item.itemType == RewardType::Searchable) rewardTypeIcon->sprite = Sprite::Named("magnifier");
    amountText->SetText(ui::NumberText(item.Amount));
}

void Popup_ClaimPackage::Setup(std::vector<BasePackageType> packages) {
    packages_ = std::move(packages);
    DisableBackButton();
    ShowPackage(0);
}

void Popup_ClaimPackage::ShowPackage(std::size_t index) {
    // Set before the end check: once it reaches the size of the list, the button handler refuses
    // taps during the closing delay. An empty list closes at once by the same path.
    index_ = index;
    if (index >= packages_.size()) return Close({}, kCloseDelay);
    // Removes the previous package's items, which would otherwise stay beside the new ones.
    itemParent->DestroyChildren();
    for (auto& item : packages_[index].items)
        Templates::Build<SingleRewardItemPresenter>(*itemParent).Setup(item);
    packageTypeText->SetText(packages_[index].displayName);
    // The index counts from 0 and the player from 1: index 0 of 3 packages reads 1/3, in Persian
    // digits.
    counterText->SetText(utf8::PersianDigits(fmt::format("{}/{}", index + 1, packages_.size())));
}

void Popup_ClaimPackage::OnClaimPackageButtonPressed() {
    // Refuses a tap while the previous claim is still running, so one package isn't claimed twice
    // by a double tap.
    if (index_ < packages_.size() && !net::IsStillOpen(claim_)) claim_ = Claim();
}

Task<> Popup_ClaimPackage::Claim() {
    // The next index is fixed before the wait, so running this again shows the same package and
    // skips none.
    const Callback<void()> advance{this, [this, next = index_ + 1] { ShowPackage(next); }};
    const net::RawReply claim = co_await foundation::ServiceLocator::Find<PackageClaimerService>().ClaimPackageOfId(
        packages_[index_].packageId);
    // A late claim moves on without the error message, since the service has already told its
    // outcome by a toast.
    if (claim.success || claim.isLate) co_return advance();
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    ui::Popup_Message::Show({.Title = PopupTexts::title_ClaimPackage,
                             .Content = PopupTexts::message_ClaimPackage,
                             .Kind = ui::DialogKind::Error,
                             .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_ClaimPackage,
                             .ConfirmButtonAction = advance});
}

}  // namespace rewards
