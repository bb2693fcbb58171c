#include "shop/pages/starterpack/popup_starter_pack.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/cache/image_load_manager.h"
#include "shop/pages/starterpack/starter_pack_purchase_controller.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "ui/popups/popup_message.h"

namespace shop {

using engine::Field;
using foundation::Popups;

const engine::TypeOf<Popup_StarterPack> Popup_StarterPack::type{
    "Features.StarterPack.Popup_StarterPack",
    {engine::Base<ui::BasePopup>(), Field("cardsParent", &Popup_StarterPack::cardsParent)}};

const engine::TypeOf<Popup_StarterPackPackageDetail> Popup_StarterPackPackageDetail::type{
    "Features.StarterPack.Popup_StarterPackPackageDetail",
    {engine::Base<ui::BasePopup>(), Field("presentation", &Popup_StarterPackPackageDetail::presentation),
     Field("starterPackItemsParent", &Popup_StarterPackPackageDetail::starterPackItemsParent),
     Field("nextPackageButton", &Popup_StarterPackPackageDetail::nextPackageButton),
     Field("previousPackageButton", &Popup_StarterPackPackageDetail::previousPackageButton),
     Field("interAppBannerSection", &Popup_StarterPackPackageDetail::interAppBannerSection),
     Field("interAppBannerImage", &Popup_StarterPackPackageDetail::interAppBannerImage),
     Field("interAppBannerButton", &Popup_StarterPackPackageDetail::interAppBannerButton)}};

Popup_StarterPack& Popup_StarterPack::Setup(const StarterPackRegistry& registry) {
    packages_ = registry.starterPackPackages;
    foundation::Listen<payment::LatePurchaseDelivered>(this, [this] { Close(); });
    foundation::Listen<payment::ShelfOutdated>(this, [this] { CloseAfterPurchase().Forget(); });
    for (std::size_t index = 0; index < packages_.size(); ++index)
        engine::Templates::Build<StarterPackPackagePresenter>(*cardsParent)
            .Setup(packages_[index], {.onClickToPurchase = {this, [this, index] { OnClickToPurchase(index); }},
                                      .onClickOnPackageDetail = {this, [this, index] { OpenDetail(index); }},
                                      .onTimerEnd = {this, [this, index] { OnTimerEnd(index); }}});
    return *this;
}

void Popup_StarterPack::OpenReminderForStarterPack(int packageId) {
    const auto found = std::ranges::find(packages_, packageId, [](auto& package) { return package.identity.Id; });
    if (found == packages_.end()) return;
    OpenDetail(std::size_t(found - packages_.begin()));
    message_ = &ui::Popup_Message::Show(
        {.Title = engine::Texts::Get("starter_pack.reminder_title"),
         .Content = engine::Texts::Get("starter_pack.reminder_message", {found->identity.Name}),
         .ConfirmButtonAction = [] {},
         .MustDisableBackgroundButton = true});
}

void Popup_StarterPack::Close() {
    if (message_) message_->Close();
    if (detail_) detail_->Close({}, kCloseDelay);
    BasePopup::Close({}, kCloseDelay);
}

void Popup_StarterPack::OnTimerEnd(std::size_t index) {
    foundation::LogInfo("[Starter Pack] {} On Timer End ", packages_[index].identity.Name);
    CloseAfterPurchase().Forget();
}

engine::Task<> Popup_StarterPack::CloseAfterPurchase() {
    if (purchase_) co_await purchase_->Finished();
    Close();
}

void Popup_StarterPack::OpenDetail(std::size_t index) {
    if (detail_) detail_->Close({}, kCloseDelay);
    detail_ = Popups().OpenPopup<Popup_StarterPackPackageDetail>();
    detail_->Setup(packages_[index]);
    detail_->presentation->purchaseButton->clicked.Add(this, [this, index] { OnClickToPurchase(index); });
    detail_->nextPackageButton->clicked.Add(this, [this, index] { StepFrom(index, Step::Next); });
    detail_->previousPackageButton->clicked.Add(this, [this, index] { StepFrom(index, Step::Previous); });
    for (auto& button : {detail_->nextPackageButton, detail_->previousPackageButton})
        button->GetNode().SetActive(packages_.size() > 1);
}

void Popup_StarterPack::StepFrom(std::size_t index, Step step) {
    const std::size_t count = packages_.size();
    for (std::size_t tried = 0; tried < count; ++tried) {
        index = (index + (step == Step::Next ? 1 : count - 1)) % count;
        if (packages_[index].IsOnSale(foundation::Utility::GetDateTimeUtc())) return OpenDetail(index);
    }
    foundation::LogInfo("No available package to show.");
}

void Popup_StarterPack::OnClickToPurchase(std::size_t index) {
    using ViewCount = foundation::StarterPackInterAppRewardMessageViewCount;
    const int shown = std::max<int>(foundation::Data<ViewCount>(), 0);
    if (packages_[index].visual.interAppBannerUrlImage.empty() || shown >= INTER_APP_REWARD_MESSAGE_VIEW_COUNT_LIMIT)
        return Purchase(index);
    foundation::SetData<ViewCount>(shown + 1);
    message_ = &ui::Popup_Message::Show({.Title = engine::Texts::Get("starter_pack.inter_app_title"),
                                         .Content = engine::Texts::Get("starter_pack.inter_app_message"),
                                         .ConfirmButtonAction = {this, [this, index] { Purchase(index); }},
                                         .CancelButtonAction = [] {},
                                         .MustDisableBackgroundButton = true});
}

void Popup_StarterPack::Purchase(std::size_t index) {
    if (purchase_ && !purchase_->Done()) return;
    purchase_ = StarterPackPurchaseController::PurchaseStarterPackPackage(packages_[index]);
}

// The detail

void Popup_StarterPackPackageDetail::Setup(const StarterPackPackage& package) {
    presentation->Setup(package, {this, [this, package] { Setup(package); }});
    ShowItems(package);
    if (!package.visual.interAppBannerUrlImage.empty()) ShowInterAppBanner(package.visual).Forget();
}

/// Two in a row, and more where they would take more than two rows.
void Popup_StarterPackPackageDetail::ShowItems(const StarterPackPackage& package) {
    const auto art = StarterPackPackageArtRepository::ArtOf(package);
    starterPackItemsParent->DestroyChildren();
    engine::Node* row = nullptr;
    const std::size_t rowLength = std::max<std::size_t>(2, (package.items.size() + 1) / 2);
    for (std::size_t index = 0; index < package.items.size(); ++index) {
        const bool beginsRow = index % rowLength == 0;
        if (beginsRow) row = &engine::Templates::Build("StarterPack_Row", *starterPackItemsParent);
        auto& tile = engine::Templates::Build<StarterPackRewardPresenter>(*row);
        tile.Setup(package.items[index], art);
        const bool isLast = index + 1 == package.items.size();
        if (!beginsRow) tile.ShowPlusSign();
        if (beginsRow && index > 0 && isLast) tile.ShowPlusSignAbove();
    }
}

engine::Task<> Popup_StarterPackPackageDetail::ShowInterAppBanner(StarterPackPackageVisual visual) {
    const engine::Sprite banner =
        co_await foundation::ServiceLocator::Find<net::ImageLoadManager>().TryDownloadImageFromURL(
            visual.interAppBannerUrlImage);
    if (!banner) co_return;
    interAppBannerImage->sprite = banner;
    interAppBannerButton->SetEnabled(!visual.bannerUrlRedirectionLink.empty());  // `interactable` would dim it
    interAppBannerButton->SetClick(
        this, [visual] { foundation::ApplicationOpenUrlHelper::OpenUrl(visual.bannerUrlRedirectionLink); });
    interAppBannerSection->SetActive(true);
}

}  // namespace shop
