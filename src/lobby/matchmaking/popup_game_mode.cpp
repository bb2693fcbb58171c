#include "lobby/matchmaking/popup_game_mode.h"

#include "assets/images/image_downloader.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/util/log.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::ServiceLocator;

namespace lobby {

const TypeOf<Popup_GameMode> Popup_GameMode::type{
    "Features.MainPage.Popup_GameMode",
    {Base<ui::BasePopup>(), Field("choicesParent", &Popup_GameMode::choicesParent),
     Field("discountBanner", &Popup_GameMode::discountBanner)}};
const TypeOf<MatchDiscountRibbon> MatchDiscountRibbon::type{
    "Features.MatchEntryDiscount.MatchDiscountRibbon",
    {Field("content", &MatchDiscountRibbon::content), Field("percent", &MatchDiscountRibbon::percent),
     Field("countdown", &MatchDiscountRibbon::countdown)}};

namespace {

std::string PercentText(int percent) { return utf8::PersianDigits(std::to_string(percent)) + "٪"; }

}  // namespace

Task<std::string> Popup_GameMode::Ask(std::vector<MatchChoice> choices, bool withCosts) {
    auto* popup = foundation::Popups().OpenPopup<Popup_GameMode>();
    for (auto& choice : choices)
        popup->Add(choice, withCosts);
    popup->ShowDiscountBanner().Forget();
    co_return co_await popup->Answer();
}

void Popup_GameMode::Add(const MatchChoice& choice, bool withCosts) {
    Node& row = Templates::Build("Game_Mode_Row", *choicesParent);
    row.name = choice.name;
    row.At("Dish/Picture").Find<Image>()->sprite = Sprite::Named(choice.picture);
    row.At("Name").Find<Label>()->SetKey("matchmaking.modes." + choice.name + ".name");
    row.At("About").Find<Label>()->SetKey("matchmaking.modes." + choice.name + ".about");
    row.Find<Button>()->clicked.Add(this, [this, name = choice.name] {
        Give(name);
        Close({}, 0.1f);
    });

    auto& types = ServiceLocator::Find<MatchTypeDataProviderService>();
    auto* type = types.GetByName(choice.matchType);
    row.At("Cost").SetActive(withCosts && type);
    row.At("Discount").SetActive(false);
    if (!withCosts || !type) return;
    Label& cost = *row.At("Cost/Text").Find<Label>();
    const auto show = [&types, &row, &cost, choice] {
        const int now = types.GetEntryCost(choice.matchType, choice.asGameMaster);
        if (now > 0)
            cost.SetText(ui::NumberText(now));
        else
            cost.SetKey("matchmaking.free");
        row.At("Cost/Icon").SetActive(now > 0);
        const int full = types.GetFullEntryCost(choice.matchType, choice.asGameMaster);
        row.At("Discount").SetActive(now < full);
        row.At("Discount/Before").Find<Label>()->SetText(ui::NumberText(full));
    };
    show();
    if (!row.At("Discount").ActiveSelf()) return;
    const auto discount = types.GetDiscount(choice.matchType);
    row.At("Discount/Badge/Percent").Find<Label>()->SetText(PercentText(discount.DiscountPercent));
    row.FindBelow<MatchEntryDiscountCountdownTimer>()->StartCountdown(discount.DiscountEndTimeUtc, {&row, show});
}

/// The texts show at once, over the banner's own picture until the theme's has come.
Task<> Popup_GameMode::ShowDiscountBanner() {
    auto& types = ServiceLocator::Find<MatchTypeDataProviderService>();
    const auto& configuration = types.GetMatchConfigurationData();
    const auto theme = configuration ? configuration->FindDiscountBanner() : std::nullopt;
    if (!theme || types.HaveDiscountsEnded()) co_return;  // the theme may be as old as the start
    discountBanner->GetNode().SetActive(true);
    discountBanner->SetUpperText(theme->UpperText);
    discountBanner->SetLowerText(theme->LowerText);
    if (theme->ImageUrl.empty()) co_return;
    auto download =
        assets::ImageDownloader::Load(theme->ImageUrl, [](std::string error) { foundation::LogWarning(error); });
    const Sprite picture = co_await download;
    if (picture) discountBanner->SetBannerImage(picture);
}

void MatchDiscountRibbon::OnStart() {
    content->SetActive(false);
    auto* ready = ServiceLocator::TryFind<foundation::FeatureInitBufferService>();
    if (ready) ready->Register("matchTypeDiscountData", {this, &MatchDiscountRibbon::Show});
    auto* types = ServiceLocator::TryFind<MatchTypeDataProviderService>();
    if (types) types->changed.Add(this, &MatchDiscountRibbon::Show);
}

void MatchDiscountRibbon::Show() {
    auto* types = ServiceLocator::TryFind<MatchTypeDataProviderService>();
    auto* servers = ServiceLocator::TryFind<GameServerConfigContainerService>();
    if (!types || !servers) return;
    const MatchTypeDiscountData discount = types->GetDiscount(servers->NormalMatchType());
    content->SetActive(discount.IsActive());
    if (!discount.IsActive()) return;
    percent->SetKey("home.entry_discount", {PercentText(discount.DiscountPercent)});
    countdown->StartCountdown(discount.DiscountEndTimeUtc, {this, &MatchDiscountRibbon::Show});
}

}  // namespace lobby
