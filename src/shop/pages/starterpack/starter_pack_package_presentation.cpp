#include "shop/pages/starterpack/starter_pack_package_presentation.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/util/utility.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Field;
using foundation::TimeSpan;
using Presentation = StarterPackPackagePresentation;

const engine::TypeOf<Presentation> Presentation::type{
    "Features.StarterPack.StarterPackPackagePresentation",
    {Field("isDetail", &Presentation::isDetail), Field("packageBackground", &Presentation::packageBackground),
     Field("giftBox", &Presentation::giftBox), Field("packageNameText", &Presentation::packageNameText),
     Field("bannerText", &Presentation::bannerText), Field("days", &Presentation::days),
     Field("hours", &Presentation::hours), Field("minutes", &Presentation::minutes),
     Field("discountSection", &Presentation::discountSection), Field("discountText", &Presentation::discountText),
     Field("realPriceSection", &Presentation::realPriceSection), Field("realPriceText", &Presentation::realPriceText),
     Field("finalPriceText", &Presentation::finalPriceText), Field("soldOutSection", &Presentation::soldOutSection),
     Field("alreadyPurchased", &Presentation::alreadyPurchased), Field("itemsParent", &Presentation::itemsParent),
     Field("purchaseButton", &Presentation::purchaseButton),
     engine::Optional("detailButton", &Presentation::detailButton)}};

const engine::TypeOf<StarterPackItemPresenter> StarterPackItemPresenter::type{
    "Features.StarterPack.StarterPackItemPresenter",
    {Field("itemParent", &StarterPackItemPresenter::itemParent), Field("plusSign", &StarterPackItemPresenter::plusSign),
     Field("amount", &StarterPackItemPresenter::amount)}};

void StarterPackItemPresenter::Setup(const StarterPackItem& item) {
    if (auto* currency = std::get_if<inventory::Currency>(&item)) amount->SetText(ui::NumberText(currency->amount));
    engine::Guarded("starter pack item", [&] { rewards::PresentItem(item, *itemParent); });
}

StarterPackPackageArtConfig StarterPackPackageArtRepository::GetConfigByTheme(StarterPackColorTheme theme) {
    const std::string name = engine::Lower(engine::EnumName(theme));
    const bool isGrey = theme == StarterPackColorTheme::Grey;
    return {.PackageBackground = "starter_card_" + name,
            .DetailPopupBackground = "starter_detail_" + name,
            .GiftBoxSprite = isGrey ? "package" : "gift",
            .TimerColor = engine::Color::Hex(isGrey ? 0xC9C6D8 : 0xFFE066)};
}

void Presentation::Setup(const StarterPackPackage& package, engine::Callback<void()> onTimerEnd) {
    packageNameText->SetText(package.identity.Name);
    bannerText->SetText(package.visual.bannerText);
    const bool isOnSale = package.IsOnSale(foundation::Utility::GetDateTimeUtc());
    ShowArt(isOnSale ? package.visual.colorTheme : StarterPackColorTheme::Grey);
    ShowPrice(package.pricing);
    ShowItems(package.items);

    alreadyPurchased->SetActive(package.status.alreadyPurchased);
    soldOutSection->SetActive(!isOnSale && !package.status.alreadyPurchased);
    purchaseButton->interactable = isOnSale;
    if (detailButton) detailButton->interactable = isOnSale;

    if (countdown_) countdown_->Stop();
    countdown_ = CountDown(package.finishDateTime, isOnSale ? onTimerEnd : engine::Callback<void()>());
}

void Presentation::ShowArt(StarterPackColorTheme theme) {
    const auto art = StarterPackPackageArtRepository::GetConfigByTheme(theme);
    packageBackground->sprite = engine::Sprite::Named(isDetail ? art.DetailPopupBackground : art.PackageBackground);
    giftBox->sprite = engine::Sprite::Named(art.GiftBoxSprite);
    for (auto& label : {days, hours, minutes})
        label->color = art.TimerColor;
}

void Presentation::ShowPrice(const StarterPackPackagePricing& pricing) {
    discountSection->SetActive(pricing.hasDiscount);
    realPriceSection->SetActive(pricing.hasDiscount);
    discountText->SetText(ui::NumberText(pricing.discountPercentage) + "%");
    realPriceText->SetText(ui::NumberText(pricing.realPriceAmount));
    finalPriceText->SetText(ui::NumberText(pricing.price) + " ت");
}

void Presentation::ShowItems(const std::vector<StarterPackItem>& items) {
    constexpr std::size_t kDetailColumns = 2;
    const std::size_t columns = isDetail ? kDetailColumns : items.size();
    itemsParent->DestroyChildren();
    engine::Node* row = nullptr;
    for (std::size_t index = 0; index < items.size(); ++index) {
        const bool beginsRow = index % columns == 0;
        if (beginsRow) row = &engine::Templates::Build("StarterPack_Row", *itemsParent);
        auto& tile =
            *engine::Templates::Build(isDetail ? "StarterPackRewardPresenter" : "StarterPackItemPresenter", *row)
                 .Find<StarterPackItemPresenter>();
        tile.Setup(items[index]);
        const bool isLast = index + 1 == items.size();
        if (!beginsRow || (index > 0 && isLast)) tile.ShowPlusSign();
    }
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
