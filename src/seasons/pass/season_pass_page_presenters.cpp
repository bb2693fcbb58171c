#include "seasons/pass/season_pass_page_presenters.h"

#include "foundation/application/player_session_segment.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "net/cache/image_load_manager.h"
#include "seasons/pass/offer/popup_season_pass_subscription.h"
#include "seasons/pass/offer/popup_season_pass_ticket_offer.h"
#include "seasons/pass/season_pass_currency_meta_presenter.h"
#include "seasons/pass/views/popup_season_pass_introduction.h"
#include "seasons/pass/views/popup_season_pass_main_page.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/decoration.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/feature_activation_service.h"
#include "ui/toasts/toasts.h"
#include "ui/util/first_frames.h"

using namespace engine;
using namespace foundation;

namespace seasons {
namespace {

bool IsSeasonPopupActive(ui::MetaPopups popup) {
    return ServiceLocator::Find<ui::FeatureActivationService>().IsPopupActive(popup);
}

bool MayShowIntroduction() {
    return IsAnySeasonPassActive() && IsSeasonPopupActive(ui::MetaPopups::SEASON_PASS_INTRODUCTION);
}

/// Empty after a failure.
Task<Sprite> Download(const std::string& url) {
    return ServiceLocator::Find<net::ImageLoadManager>().TryDownloadImageFromURL(url);
}

/// Its pictures may still be on their way.
SeasonPassIntroPageUIDto BeginIntroPage(const SeasonPassIntroPageDto& page) {
    return {.Name = SeasonPages().seasonPassName,
            .TitleSprite = Download(page.titleImageURL),
            .BannerSprite = Download(page.panelImageURL),
            .Description = page.description,
            .FinishDateTime = SeasonPages().finishDateTime};
}

Task<> WaitForPictures(const SeasonPassIntroPageUIDto& page) {
    return ui::WaitForDecoration(WhenAll(std::vector{page.TitleSprite, page.BannerSprite}));
}

}  // namespace

Task<> SeasonPassIntroPagePresenter::TryShowIntroPage() {
    if (!MayShowIntroduction() || Data<IsSeasonPassIntroPageShownOnce>()) co_return;
    if (!PlayerSessionSegment::Get().CanShowPostFirstMatchPopups()) co_return;
    const SeasonPassIntroPageUIDto page = BeginIntroPage(SeasonPages().introPage);
    {
        std::optional<ui::Loading> loading;
        if (!Popups().CurrentPopup()) loading.emplace("");
        co_await WaitForPictures(page);
    }
    const auto setup = [page](Popup_SeasonPassIntroduction& popup) {
        SetData<IsSeasonPassIntroPageShownOnce>(true);
        popup.Setup(page, /*confirmButtonActivation=*/true);
    };
    Popups().EnqueuePopup<Popup_SeasonPassIntroduction>(PopupQueuePriority::SeasonPass, {&AccountLifetime(), setup},
                                                        /*unique=*/true, PopupQueueGroups::Offers);
}

SeasonPassEndNoticePagePresenter::SeasonPassEndNoticePagePresenter() {
    Listen<OpenSeasonPassEndNoticePage>(this, [this] { Show().StopWith(AccountLifetime()); });
}

Task<> SeasonPassEndNoticePagePresenter::Show() {
    if (!MayShowIntroduction()) co_return;
    std::optional<ui::Loading> loading("");
    const SeasonPassIntroPageUIDto page = BeginIntroPage(SeasonPages().endNoticePage);
    co_await WaitForPictures(page);
    loading.reset();
    if (auto* popup = Popups().OpenPopup<Popup_SeasonPassIntroduction>())
        popup->Setup(page, /*confirmButtonActivation=*/false);
}

void SeasonPassMainPagePresenter::Setup() {
    if (!Popups().GetPopup<Popup_SeasonPassMainPage>()) Open().StopWith(AccountLifetime());
}

void SeasonPassMainPagePresenter::OpenAnew() {
    Popups().CloseAllClosablePopup();
    Setup();
}

Task<> SeasonPassMainPagePresenter::Open() {
    const ui::AwaitedScreen screen;
    if (!IsAnySeasonPassActive()) {
        if (!co_await ServiceLocator::Find<SeasonPassCurrencyMetaPresenter>().LoadNextSeason()) co_return;
    }
    if (!screen.MayOpen()) co_return;
    for (const char* view : {"Popup_SeasonPassMainPage", "SeasonPassTierPresentation"}) {
        co_await ui::LoadPictures(view);
    }
    std::optional<ui::Loading> loading("");
    const SeasonPassMainPageDto page = SeasonPages().mainPage;
    const SeasonPassMainPageUIDto pictures{.TitleSprite = Download(page.titleImageURL),
                                           .BannerSprite = Download(page.headerImageURL),
                                           .CurrencySprite = Download(SeasonPages().currencyImageURL)};
    co_await ui::WaitForDecoration(
        WhenAll(std::vector{pictures.TitleSprite, pictures.BannerSprite, pictures.CurrencySprite}));
    loading.reset();
    const auto season = CurrentSeason();
    auto* popup = season && screen.MayOpen() ? Popups().OpenPopup<Popup_SeasonPassMainPage>() : nullptr;
    if (!popup) co_return;
    Guarded("season pass page",
            [&] { popup->Setup(pictures, page, SeasonPassDataGenerator::GenerateSeasonPassMainData(*season)); });
}

void SeasonPassTicketOfferPagePresenter::Setup() {
    const auto season = CurrentSeason();
    if (!season) return WarnSeasonPass("cannot open the ticket offer page, no season pass loaded");
    if (!IsAnySeasonPassActive()) return SeasonPassMainPagePresenter::Get().OpenAnew();
    const auto page = SeasonPassTicketOfferPageFactory::Create(*season, SeasonPages().subscriptionPage,
                                                               SeasonPages().ticketOfferPage);
    if (!page) return ui::Toast(Texts::Get("season.nothing_on_sale"));
    if (Popups().GetPopup<Popup_SeasonPassTicketOffer>()) return;
    if (auto* popup = Popups().OpenPopup<Popup_SeasonPassTicketOffer>()) popup->Setup(*page);
}

void SeasonPassSubscribePagePresenter::Setup(SubscriptionType plan) {
    const auto season = CurrentSeason();
    if (!season || !IsSeasonPopupActive(ui::MetaPopups::SEASON_PASS_SUBSCRIPTION)) return;
    if (!IsAnySeasonPassActive()) return SeasonPassMainPagePresenter::Get().OpenAnew();
    const SeasonPassSubscriptionPageDto& page = SeasonPages().subscriptionPage;
    const auto package = page.ResolvePricePackage(plan, season->subscriptionTypes);
    if (!package) {
        WarnSeasonPass("No ShopPackage found for subscription type: " + SeasonPassSubscriptionCatalog::NameOf(plan));
        return ui::Toast(Texts::Get("season.nothing_on_sale"));
    }
    if (auto* popup = Popups().OpenPopup<Popup_SeasonPassSubscription>())
        popup->Setup(SeasonPassDataGenerator::GenerateSeasonPassSubscriptionData(*season, plan), page,
                     package->planPrice);
}

}  // namespace seasons
