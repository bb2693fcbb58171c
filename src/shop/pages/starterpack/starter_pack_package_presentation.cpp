#include "shop/pages/starterpack/starter_pack_package_presentation.h"

#include "engine/device/texts.h"
#include "engine/view/layout.h"
#include "foundation/util/utility.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Field;
using engine::Optional;
using foundation::TimeSpan;

const engine::TypeOf<StarterPackPackagePresentation> StarterPackPackagePresentation::type{
    "Features.StarterPack.StarterPackPackagePresentation",
    {Field("isDetail", &StarterPackPackagePresentation::isDetail),
     Field("packageBackground", &StarterPackPackagePresentation::packageBackground),
     Field("timerBackground", &StarterPackPackagePresentation::timerBackground),
     Field("timerIcon", &StarterPackPackagePresentation::timerIcon),
     Optional("bannerLine", &StarterPackPackagePresentation::bannerLine),
     Field("giftBox", &StarterPackPackagePresentation::giftBox),
     Field("discountSection", &StarterPackPackagePresentation::discountSection),
     Field("lineOnPrice", &StarterPackPackagePresentation::lineOnPrice),
     Field("purchaseButtonImage", &StarterPackPackagePresentation::purchaseButtonImage),
     Field("packageNameText", &StarterPackPackagePresentation::packageNameText),
     Field("bannerText", &StarterPackPackagePresentation::bannerText),
     Field("days", &StarterPackPackagePresentation::days),
     Field("hours", &StarterPackPackagePresentation::hours),
     Field("minutes", &StarterPackPackagePresentation::minutes),
     Field("daysDetailText", &StarterPackPackagePresentation::daysDetailText),
     Field("hoursDetailText", &StarterPackPackagePresentation::hoursDetailText),
     Field("minutesDetailText", &StarterPackPackagePresentation::minutesDetailText),
     Field("discountText", &StarterPackPackagePresentation::discountText),
     Field("realPriceText", &StarterPackPackagePresentation::realPriceText),
     Field("realPriceCurrencyNameText", &StarterPackPackagePresentation::realPriceCurrencyNameText),
     Field("finalPriceText", &StarterPackPackagePresentation::finalPriceText),
     Field("realPriceSection", &StarterPackPackagePresentation::realPriceSection),
     Field("soldOutSection", &StarterPackPackagePresentation::soldOutSection),
     Field("alreadyPurchased", &StarterPackPackagePresentation::alreadyPurchased),
     Field("purchaseButton", &StarterPackPackagePresentation::purchaseButton)}};

void StarterPackPackagePresentation::Setup(const StarterPackPackage& package, engine::Callback<void()> onTimerEnd) {
    packageNameText->SetText(package.identity.Name);
    bannerText->SetText(package.visual.bannerText);
    ShowArt(StarterPackPackageArtRepository::ArtOf(package));
    ShowPrice(package.pricing);
    const bool isOnSale = package.IsOnSale(foundation::Utility::GetDateTimeUtc());
    alreadyPurchased->SetActive(package.status.alreadyPurchased);
    soldOutSection->SetActive(!isOnSale && !package.status.alreadyPurchased);
    purchaseButton->interactable = isOnSale;
    if (countdown_) countdown_->Stop();
    countdown_ = CountDown(package.finishDateTime, isOnSale ? onTimerEnd : engine::Callback<void()>());
}

void StarterPackPackagePresentation::ShowArt(const StarterPackPackageArtConfig& art) {
    SetThemePicture(*packageBackground, isDetail ? art.DetailPopupBackground : art.PackageBackground);
    SetThemePicture(*timerBackground, isDetail ? art.TimerDetailInfoPopupBackground : art.TimerDetailBackground);
    SetThemePicture(*timerIcon, art.TimerIcon);
    if (bannerLine) SetThemePicture(*bannerLine, art.BannerLineSprite);
    SetThemePicture(*giftBox, art.GiftBoxSprite);
    SetThemePicture(*discountSection, art.DiscountBackgroundSprite);
    SetThemePicture(*lineOnPrice, art.LineOnPriceSprite);
    SetThemePicture(*purchaseButtonImage, art.PurchaseButtonSprite);
    const auto paint = [](std::initializer_list<engine::Ref<engine::Label>> labels, const std::string& color) {
        for (auto& label : labels)
            if (!color.empty()) label->color = engine::Color::Parse(color);
    };
    paint({days, hours, minutes, daysDetailText, hoursDetailText, minutesDetailText}, art.TimerFontMaterial);
    paint({realPriceText, realPriceCurrencyNameText}, art.RealPriceSectionFontMaterial);
}

void StarterPackPackagePresentation::ShowPrice(const StarterPackPackagePricing& pricing) {
    discountSection->GetNode().SetActive(pricing.hasDiscount);
    realPriceSection->SetActive(pricing.hasDiscount);
    realPriceSection->Find<engine::HorizontalGroup>()->reverse = engine::Texts::Locale() != "fa";
    discountText->SetText(ui::NumberText(pricing.discountPercentage) + "%");
    realPriceText->SetText(ui::NumberText(pricing.realPriceAmount));
    finalPriceText->SetText(ui::NumberText(pricing.price) + " " + engine::Texts::Get("starter_pack.toman"));
}

engine::Task<> StarterPackPackagePresentation::CountDown(foundation::DateTime finish, engine::Callback<void()> onEnd) {
    while (finish > foundation::Utility::GetDateTimeUtc()) {
        ShowTimeLeft(finish - foundation::Utility::GetDateTimeUtc());
        co_await engine::RealSeconds(1);
    }
    ShowTimeLeft(TimeSpan::zero());
    countdown_.reset();
    onEnd();
}

void StarterPackPackagePresentation::ShowTimeLeft(TimeSpan left) {
    const auto wholeDays = std::chrono::floor<std::chrono::days>(left);
    const std::chrono::hh_mm_ss clock(left - wholeDays);
    const auto twoDigits = [](auto span) { return (span.count() < 10 ? "۰" : "") + ui::NumberText(span.count()); };
    days->SetText(twoDigits(wholeDays));
    hours->SetText(twoDigits(clock.hours()));
    minutes->SetText(twoDigits(clock.minutes()));
}

}  // namespace shop
