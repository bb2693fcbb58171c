#include "shop/pages/starterpack/starter_pack_package_presentation.h"

#include "engine/device/texts.h"
#include "engine/view/layout.h"
#include "foundation/util/utility.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Field;
using engine::Optional;
using foundation::TimeSpan;
using Presentation = StarterPackPackagePresentation;

const engine::TypeOf<Presentation> Presentation::type{
    "Features.StarterPack.StarterPackPackagePresentation",
    {Field("isDetail", &Presentation::isDetail),
     Field("packageBackground", &Presentation::packageBackground),
     Field("timerBackground", &Presentation::timerBackground),
     Field("timerIcon", &Presentation::timerIcon),
     Optional("bannerLine", &Presentation::bannerLine),
     Field("giftBox", &Presentation::giftBox),
     Field("discountSection", &Presentation::discountSection),
     Field("lineOnPrice", &Presentation::lineOnPrice),
     Field("purchaseButtonImage", &Presentation::purchaseButtonImage),
     Field("packageNameText", &Presentation::packageNameText),
     Field("bannerText", &Presentation::bannerText),
     Field("days", &Presentation::days),
     Field("hours", &Presentation::hours),
     Field("minutes", &Presentation::minutes),
     Field("daysDetailText", &Presentation::daysDetailText),
     Field("hoursDetailText", &Presentation::hoursDetailText),
     Field("minutesDetailText", &Presentation::minutesDetailText),
     Field("discountText", &Presentation::discountText),
     Field("realPriceText", &Presentation::realPriceText),
     Field("realPriceCurrencyNameText", &Presentation::realPriceCurrencyNameText),
     Field("finalPriceText", &Presentation::finalPriceText),
     Field("realPriceSection", &Presentation::realPriceSection),
     Field("soldOutSection", &Presentation::soldOutSection),
     Field("alreadyPurchased", &Presentation::alreadyPurchased),
     Field("purchaseButton", &Presentation::purchaseButton)}};

void Presentation::Setup(const StarterPackPackage& package, engine::Callback<void()> onTimerEnd) {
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

void Presentation::ShowArt(const StarterPackPackageArtConfig& art) {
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

void Presentation::ShowPrice(const StarterPackPackagePricing& pricing) {
    discountSection->GetNode().SetActive(pricing.hasDiscount);
    realPriceSection->SetActive(pricing.hasDiscount);
    realPriceSection->Find<engine::HorizontalGroup>()->reverse = engine::Texts::Locale() != "fa";
    discountText->SetText(ui::NumberText(pricing.discountPercentage) + "%");
    realPriceText->SetText(ui::NumberText(pricing.realPriceAmount));
    finalPriceText->SetText(ui::NumberText(pricing.price) + " " + engine::Texts::Get("starter_pack.toman"));
}

engine::Task<> Presentation::CountDown(foundation::DateTime finish, engine::Callback<void()> onEnd) {
    while (finish > foundation::Utility::GetDateTimeUtc()) {
        ShowTimeLeft(finish - foundation::Utility::GetDateTimeUtc());
        co_await engine::RealSeconds(1);
    }
    ShowTimeLeft(TimeSpan::zero());
    countdown_.reset();
    onEnd();
}

void Presentation::ShowTimeLeft(TimeSpan left) {
    const auto wholeDays = std::chrono::floor<std::chrono::days>(left);
    const std::chrono::hh_mm_ss clock(left - wholeDays);
    const auto twoDigits = [](auto span) { return (span.count() < 10 ? "۰" : "") + ui::NumberText(span.count()); };
    days->SetText(twoDigits(wholeDays));
    hours->SetText(twoDigits(clock.hours()));
    minutes->SetText(twoDigits(clock.minutes()));
}

}  // namespace shop
