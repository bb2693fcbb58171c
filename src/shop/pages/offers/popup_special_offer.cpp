#include "shop/pages/offers/popup_special_offer.h"

#include "assets/images/remote_image.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "shop/pages/packages/package_converter.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/util/restriction.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Field;
using engine::Task;
using foundation::LogInfo;
using foundation::Raise;
using foundation::ServiceLocator;
using OfferMessages = ui::MessagePopupTitleAndContentContainer;

const engine::TypeOf<Popup_SpecialOffer> Popup_SpecialOffer::type{
    "Features.SpecialOffer.Popup_SpecialOffer",
    {engine::Base<ui::BasePopup>(), Field("itemsRow", &Popup_SpecialOffer::itemsRow),
     Field("dayText", &Popup_SpecialOffer::dayText), Field("hourText", &Popup_SpecialOffer::hourText),
     Field("minuteText", &Popup_SpecialOffer::minuteText), Field("realPriceText", &Popup_SpecialOffer::realPriceText),
     Field("discountedPriceText", &Popup_SpecialOffer::discountedPriceText),
     Field("descriptionText", &Popup_SpecialOffer::descriptionText),
     Field("topSaleBadge", &Popup_SpecialOffer::topSaleBadge),
     Field("bottomSaleBadge", &Popup_SpecialOffer::bottomSaleBadge), Field("contents", &Popup_SpecialOffer::contents),
     Field("avatarBanner", &Popup_SpecialOffer::avatarBanner), Field("titleImage", &Popup_SpecialOffer::titleImage),
     Field("titleBackground", &Popup_SpecialOffer::titleBackground),
     Field("backgroundImage", &Popup_SpecialOffer::backgroundImage), Field("buyButton", &Popup_SpecialOffer::buyButton),
     engine::Operation("Purchase", &Popup_SpecialOffer::Purchase),
     engine::Operation("ClosePopup", &Popup_SpecialOffer::ClosePopup)}};

namespace {

/// A picture that doesn't come leaves the template's.
Task<> LoadOfferArtwork(engine::Image& image, std::string url) {
    if (url.empty()) co_return;
    const engine::Sprite sprite = co_await assets::RemoteImage::LoadOr(url, image.sprite);
    image.sprite = sprite;
}

/// A message after which `then` runs, however the player closes it.
Task<> TellAndThen(ui::DialogKind kind, std::string title, std::string message, engine::Callback<void()> then) {
    co_await ui::Popup_Message::Show({.Title = title, .Content = message, .Kind = kind, .ConfirmButtonAction = [] {}})
        .Answer();
    then();
}

Task<foundation::LoadOutcome> FetchOffer(Popup_SpecialOffer::Mode mode, older::Overlay overlay) {
    auto& manager = ServiceLocator::Find<SpecialOfferManager>();
    return mode == Popup_SpecialOffer::Mode::Occasional ? manager.GetSpecialOfferItemsRequest(overlay)
                                                        : manager.GetStarterPackItemsRequest(overlay);
}

const SpecialOfferManager::Offer& FetchedOffer(Popup_SpecialOffer::Mode mode) {
    auto& manager = ServiceLocator::Find<SpecialOfferManager>();
    return mode == Popup_SpecialOffer::Mode::Occasional ? manager.GetSpecialOfferData() : manager.GetStarterPackData();
}

/// The overlay keeps the popup open until the outcome is known.
Task<payment::PurchaseResultPtr> PayForOffer(payment::PackagePtr package) {
    const ui::Loading loading("");
    co_return co_await ServiceLocator::Find<payment::PaymentSystem>().PurchaseAsync(std::move(package));
}

/// Nothing when the device doesn't know when the player joined, or how long the pack lasts.
std::optional<bool> IsWithinStarterPackTime() {
    const auto duration = ParseLoanDuration(foundation::Data<foundation::StarterPackDuration>());
    const auto joined = engine::Json::TryParse(foundation::Data<foundation::JoinedDate>());
    if (!duration || !joined || !joined->IsInt()) return std::nullopt;
    return foundation::Utility::GetDateTimeUtc() - foundation::Utility::GetDateTime(joined->Int()) < *duration;
}

}  // namespace

Popup_SpecialOffer& Popup_SpecialOffer::Setup(Mode mode) {
    mode_ = mode;
    foundation::Listen<payment::LatePurchaseDelivered>(this, &Popup_SpecialOffer::ClosePopup);
    if (mode == Mode::Occasional) foundation::FlagsHolder::Get().IsFirstTimeGettingOccasionalOffer = false;
    if (IsRestrictedBuild())
        Close();
    else
        Load().Forget();
    return *this;
}

Task<> Popup_SpecialOffer::Load() {
    const bool isOccasional = mode_ == Mode::Occasional;
    if (!co_await FetchOffer(mode_, older::Overlay::Shown)) {
        TellAndThen(ui::DialogKind::Error, OfferMessages::title_ReferralRequestError,
                    OfferMessages::message_ReferralRequestError, {this, &Popup_SpecialOffer::ClosePopup})
            .Forget();
        co_return;
    }
    const SpecialOfferManager::Offer& offer = FetchedOffer(mode_);
    if (isOccasional) foundation::FlagsHolder::Get().IsFirstTimeGettingOccasionalOffer = false;
    if (!offer) co_return ShowTimeEnded();
    specialOfferData_ = *offer;
    SetPopupData();
    if (!IsOfferRunning(specialOfferData_)) co_return ShowTimeEnded();
    if (isOccasional) Raise(SpecialOfferSeen(specialOfferData_.offerId), this);
    SetupSingleItems();
}

bool Popup_SpecialOffer::IsOfferRunning(const SpecialOfferData& offer) const {
    if (mode_ == Mode::StarterPack) return IsWithinStarterPackTime().value_or(offer.remainingTime > 0);
    return offer.expireAt >= foundation::Utility::GetUtcTime(foundation::Utility::GetDateTimeUtc());
}

void Popup_SpecialOffer::ShowTimeEnded() {
    auto leave = [this] {
        AnnounceEnd();
        Close();
    };
    TellAndThen(ui::DialogKind::Error, OfferMessages::title_ReferralRequestError,
                OfferMessages::message_OccasionalTimeEnded, {this, leave})
        .Forget();
}

void Popup_SpecialOffer::AnnounceEnd() {
    if (mode_ == Mode::StarterPack)
        Raise(StarterPackPurchaseSucceeded(), this);
    else
        Raise(OccasionalSpecialOfferPurchaseSucceeded(), this);
}

void Popup_SpecialOffer::SetupSingleItems() {
    using enum SpecialOfferItemType;
    const SpecialOfferData& offer = specialOfferData_;
    auto listOf = [&](SpecialOfferItemType type, const std::vector<std::string>& ids) {
        return SpecialOfferSingleItemData{type, int(ids.size()), ids, offer.loans};
    };
    for (auto& data :
         {SpecialOfferSingleItemData{Coin, offer.coinAmount}, SpecialOfferSingleItemData{Gem, offer.gemAmount},
          listOf(Avatar, offer.avatarIds), listOf(Sticker, offer.stickerIds),
          listOf(Decorative, offer.decorativeImageUrls), listOf(TableItem, offer.tableItemImageUrls)}) {
        if (data.count < 1) continue;
        if (!itemsRow->Children().empty()) engine::Templates::Build("SpecialOffer_Divider", *itemsRow);
        engine::Templates::Build<SpecialOfferSingleItem>(*itemsRow).Setup(data);
    }
}

void Popup_SpecialOffer::SetPopupData() {
    const SpecialOfferData& offer = specialOfferData_;
    contents->SetActive(true);
    LoadOfferArtwork(*backgroundImage, offer.backgroundUrl).Forget();
    LoadOfferArtwork(*titleImage, offer.popupTitleUrl).Forget();
    LoadOfferArtwork(*titleBackground, offer.popupTitleBgUrl).Forget();
    titleBackground->GetNode().SetActive(!offer.popupTitleUrl.empty() || !offer.popupTitleBgUrl.empty());
    if (!offer.popupDiscription.empty()) descriptionText->SetText(offer.popupDiscription);
    if (offer.isAvatarActive) LoadOfferArtwork(*avatarBanner, offer.popupAvatarBannerUrl).Forget();
    avatarBanner->GetNode().SetActive(offer.isAvatarActive);
    bottomSaleBadge->SetActive(offer.isAvatarActive);
    topSaleBadge->SetActive(!offer.isAvatarActive);
    realPriceText->SetText(older::OlderShopText("in_toman", {ui::NumberText(std::llround(offer.realValue))}));
    discountedPriceText->SetText(
        older::OlderShopText("in_toman", {ui::NumberText(std::llround(offer.discountedValue))}));
    const std::int64_t now = foundation::Utility::GetServerUnixTime();
    CountDownTo(mode_ == Mode::StarterPack ? now + offer.remainingTime : offer.expireAt).Forget();
}

/// By the server's clock, which goes on while the game is in the background.
Task<> Popup_SpecialOffer::CountDownTo(std::int64_t end) {
    constexpr std::int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
    for (;;) {
        const std::int64_t seconds = std::max<std::int64_t>(0, end - foundation::Utility::GetServerUnixTime());
        dayText->SetText(ui::NumberText(seconds / kDay));
        hourText->SetText(ui::NumberText(seconds % kDay / kHour));
        minuteText->SetText(ui::NumberText(seconds % kHour / kMinute));
        if (seconds == 0) co_return;
        co_await engine::RealSeconds(1);
    }
}

void Popup_SpecialOffer::Purchase() {
    LogInfo("[special offer]: Request to purchase a package");
    buyButton->interactable = false;
    PurchaseAsync().Forget();
}

/// The offer as the server has it now. One that is missing before its time is over was taken on another device.
Task<std::optional<payment::SaleTerms>> Popup_SpecialOffer::AskForTerms() {
    if (!co_await FetchOffer(mode_, older::Overlay::Hidden)) co_return std::nullopt;
    const SpecialOfferManager::Offer& offer = FetchedOffer(mode_);
    const bool isSold = offer && offer->packageId == specialOfferData_.packageId && IsOfferRunning(*offer);
    if (isSold) co_return payment::SaleTerms{.price = int(offer->discountedValue)};
    co_return IsOfferRunning(specialOfferData_) ? payment::SaleTerms{.isOwned = true} : payment::SaleTerms::Ended();
}

Task<> Popup_SpecialOffer::PurchaseAsync() {
    const payment::ShopPackageGoodsAttribute goods{
        .amounts = {{"coin", specialOfferData_.coinAmount}, {"gem", specialOfferData_.gemAmount}}};
    const auto package = std::make_shared<payment::ShopPackageModel>(
        payment::ShopPackageIdAttribute{.Id = specialOfferData_.packageId},
        payment::ShopPackageCostAttribute{
            .Cost = std::make_shared<payment::CostWithRealCash>(int(specialOfferData_.discountedValue))},
        payment::CurrencyPackageType(), payment::ShopPackageSkuAttribute{.Sku = specialOfferData_.sku}, goods,
        payment::ShopPackageTermsAttribute{.AskServer = {this, &Popup_SpecialOffer::AskForTerms}});
    payment::PurchaseResultPtr result;
    try {
        result = co_await PayForOffer(package);
        if (result->Is<payment::PurchaseSuccessResult>()) co_return OnPurchaseSucceeded();
    } catch (const std::exception& error) {
        engine::errorLog(std::string("[special offer]: ") + error.what());
    }
    LogInfo("[special offer]: Purchase Failed");
    if (result && result->Is<payment::PackageExpiredPurchaseFailureResult>()) co_return ShowTimeEnded();
    payment::TellOfFailure(result);
    buyButton->interactable = true;
    if (payment::IsAboutWhatIsSold(result)) ClosePopup();
}

void Popup_SpecialOffer::OnPurchaseSucceeded() {
    using analytics::ResourceCurrencyType;
    const SpecialOfferData& offer = specialOfferData_;
    payment::RefreshWallet();
    Raise(foundation::UserProfileWasUpdated(), this);
    if (mode_ == Mode::Occasional) Raise(SpecialOfferBought(offer.offerId), this);
    AnnounceEnd();
    Raise(analytics::SpecialOfferPurchaseSuccess(int(offer.discountedValue), offer.sku, offer.adjustEventId), this);
    auto count = [&](ResourceCurrencyType currency, int amount) {
        if (amount < 1) return;
        Raise(analytics::ResourceChangedEvent(analytics::ResourceFlow::Source, currency, float(amount), "Special Offer",
                                              offer.packageType),
              this);
    };
    count(ResourceCurrencyType::Coin, offer.coinAmount);
    count(ResourceCurrencyType::Gem, offer.gemAmount);
    LogInfo("[special offer]: Purchase Completed");
    TellAndThen(ui::DialogKind::GoodNews, OfferMessages::title_ShopPurchase,
                OfferMessages::message_ShopPurchaseSuccessful, {this, &Popup_SpecialOffer::ClosePopup})
        .Forget();
}

}  // namespace shop
