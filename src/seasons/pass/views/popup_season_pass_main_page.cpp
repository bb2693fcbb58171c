#include "seasons/pass/views/popup_season_pass_main_page.h"

#include "account/user/user_model_container.h"
#include "assets/images/remote_image.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/utility.h"
#include "rewards/result/wallet_refresh.h"
#include "seasons/pass/loading/season_pass_season_rules.h"
#include "seasons/pass/model/season_pass_use_cases.h"
#include "seasons/pass/season_pass_page_presenters.h"
#include "ui/util/first_frames.h"

using namespace engine;
using namespace foundation;

namespace seasons {
namespace {

/// For the fields that begin each run with a fixed value, whatever is stored.
template <class Name> auto StoredData() {
    ServiceLocator::Find<DataManager>().GetFieldOfType<Name>().ReadPersistentData();
    return Data<Name>();
}

/// Not a method of the popup: it goes on when that is closed.
Task<> RefreshWalletAndProfile() {
    co_await rewards::RefreshWalletAndHud();
    if (!co_await ServiceLocator::Find<account::UserModelDataGetterRequestService>().SendUserDataGetterRequest())
        WarnSeasonPass("could not refresh the user model while closing the season pass");
}

}  // namespace

using MainPage = SeasonPassMainPagePresentation;

const TypeOf<SeasonPassMainPagePresentation> SeasonPassMainPagePresentation::type{
    "Features.LayerThree.SeasonPass.SeasonPassMainPagePresentation",
    {Field("scrollRect", &MainPage::scrollRect), Field("purchaseButton", &MainPage::purchaseButton),
     Field("upgradeButton", &MainPage::upgradeButton), Field("emptyState", &MainPage::emptyState),
     Field("purchaseButtonText", &MainPage::purchaseButtonText), Field("seasonName", &MainPage::seasonName),
     Field("titleImage", &MainPage::titleImage), Field("headerImage", &MainPage::headerImage),
     Field("seasonPassCurrencyImage", &MainPage::seasonPassCurrencyImage), Field("countdown", &MainPage::countdown),
     Field("progressBarPresentation", &MainPage::progressBarPresentation), Field("rowPitch", &MainPage::rowPitch),
     Operation("OpenOffer", &MainPage::OpenOffer)}};

void SeasonPassMainPagePresentation::Setup(const SeasonPassMainPageUIDto& pictures, const SeasonPassMainPageDto& page,
                                           const SeasonPassMainData& data) {
    SeasonPassSucceedSubscriptionNotifierService::Get().NotifySucceedSubscription.Add(
        this, [this](const std::string&, const SeasonPassSubscriptionData& bought) { OnPurchase(bought.plan); });
    SeasonPassRewardClaimNotifierService::Get().NotifySucceedRewardClaim.Add(
        this, [this](const std::string&, SubscriptionType plan, int step) { OnRewardClaimed(plan, step); });
    scrollRect->dragBegan.Add(this, [this] {
        isScrolledByPlayer_ = true;
        scrolling_.Kill();
    });

    ownedTiers_ = data.subscriptionTypes;
    seasonName->SetText(SeasonPages().seasonPassName);
    if (!page.premiumPurchaseButtonText.empty()) purchaseButtonText->SetText(page.premiumPurchaseButtonText);
    assets::RemoteImage::ReplaceWhenLoaded(*headerImage, pictures.BannerSprite);
    assets::RemoteImage::ReplaceWhenLoaded(*titleImage, pictures.TitleSprite);
    assets::RemoteImage::ReplaceWhenLoaded(*seasonPassCurrencyImage, pictures.CurrencySprite);
    countdown->Start(data.finishDateTime);
    ShowPurchaseButtons();
    ShowLevels(data);
    CheckEndOfSeason(page.endOfSeasonPassReminderTime);
}

void SeasonPassMainPagePresentation::ShowLevels(const SeasonPassMainData& data) {
    const int score = data.seasonPassScoreAmount;
    const int lastSeen =
        SeasonPassSeasonRules::ClampLastSeenProgress(StoredData<LastSeenSeasonPassProgressAmount>(), score);
    SetData<LastSeenSeasonPassProgressAmount>(lastSeen);

    std::vector<int> indices;
    for (const TierData& tier : data.tiers) {
        if (levels_.empty() || levels_.back().Step() != tier.step) {
            indices.push_back(int(levels_.size()));
            levels_.push_back({.shownScore = lastSeen});
        }
        levels_.back().tiers.push_back(tier);
    }
    emptyState->SetActive(levels_.empty());
    progressBarPresentation->GetNode().SetActive(!levels_.empty());
    if (levels_.empty()) return;

    const Level& current = levels_[LevelOf(lastSeen)];
    progressBarPresentation->UpdateTierText(current.Step() + 1);
    progressBarPresentation->SetProgress(lastSeen - current.Start(), current.Span());
    rows_ = Make<Rows>(*scrollRect->content, Rows::Options{.rowTemplate = "SeasonPassTierPresentation",
                                                           .bind = {this, &SeasonPassMainPagePresentation::BindRow}});
    rows_->Show(std::move(indices));
    ScrollToRow(LevelOf(lastSeen));
    AnimateGain(lastSeen, std::min(score, levels_.back().End())).Forget();
}

void SeasonPassMainPagePresentation::BindRow(SeasonPassTierPresentation& row, const int& level, int, Lifetime&) {
    row.GetNode().name = "Level" + std::to_string(level + 1);
    row.Setup(levels_[level].tiers, ownedTiers_);
    row.Bar().UpdateTierText(level + 1);
    ShowRowBar(row, levels_[level]);
}

void SeasonPassMainPagePresentation::ShowRowBar(SeasonPassTierPresentation& row, const Level& level) {
    const bool isCompleted = level.shownScore >= level.End();
    row.SetCompleted(isCompleted);
    row.Bar().SetReached(level.shownScore >= level.Start());
    if (isCompleted)
        row.Bar().SetProgress(1, 1);
    else
        row.Bar().SetProgress(std::max(0, level.shownScore - level.Start()), level.Span());
}

SeasonPassTierPresentation* SeasonPassMainPagePresentation::BuiltRowOf(const Level& level) const {
    for (SeasonPassTierPresentation* row : rows_->BuiltRowsTopToBottom())
        if (row->TierStep() == level.Step()) return row;
    return nullptr;
}

/// The last level for a score beyond the season's end.
int SeasonPassMainPagePresentation::LevelOf(int score) const {
    const auto found = std::ranges::find_if(
        levels_, [&](const Level& level) { return level.Start() <= score && score < level.End(); });
    return int(std::min(found, levels_.end() - 1) - levels_.begin());
}

void SeasonPassMainPagePresentation::ScrollToRow(int index) {
    constexpr double kScrollSeconds = 0.5;
    const double viewHeight = scrollRect->GetNode().rect.Size().y;
    const double range = double(levels_.size()) * rowPitch - viewHeight;
    if (range <= 0 || isScrolledByPlayer_) return;
    const double fromTop = std::clamp(((index + 0.5) * rowPitch - viewHeight / 2) / range, 0.0, 1.0);
    scrolling_.Kill();
    scrolling_ = Tween::Scroll(*scrollRect, {0, 1 - fromTop}, kScrollSeconds).SetEase(Ease::OutCubic);
}

/// Stores the score after each level, so that a page that is closed meanwhile goes on from there next time.
Task<> SeasonPassMainPagePresentation::AnimateGain(int lastSeen, int score) {
    if (lastSeen >= score) co_return;
    const int first = LevelOf(lastSeen);
    int index = first;
    while (lastSeen < score) {
        index = LevelOf(lastSeen);
        const Level& level = levels_[index];
        lastSeen = std::min(score, level.End());
        co_await progressBarPresentation->AnimateProgress(lastSeen - level.Start(), level.Span()).Finished();
        SetData<LastSeenSeasonPassProgressAmount>(lastSeen);
        if (lastSeen < level.End() || index + 1 == int(levels_.size())) continue;
        progressBarPresentation->AnimateTierUp();
        progressBarPresentation->UpdateTierText(level.Step() + 2);
        progressBarPresentation->ResetFillAmount(levels_[index + 1].Span());
    }
    co_await AnimateRows(first, index, score);
}

Task<> SeasonPassMainPagePresentation::AnimateRows(int from, int to, int score) {
    for (int index = from; index <= to; ++index) {
        Level& level = levels_[index];
        ScrollToRow(index);
        level.shownScore = score;
        if (auto* row = BuiltRowOf(level)) {
            row->Bar().SetReached(true);
            row->Bar().AnimateProgress(std::min(score, level.End()) - level.Start(), level.Span());
        }
        co_await Seconds(SeasonPassProgressBarPresentation::kFillSeconds);
        auto* row = BuiltRowOf(level);  // the player may have scrolled meanwhile
        if (!row || score < level.End()) continue;
        ShowRowBar(*row, level);
        row->Bar().AnimateTierUp();
    }
}

void SeasonPassMainPagePresentation::ShowPurchaseButtons() {
    const bool ownsTop = ownedTiers_.contains(SubscriptionType::Premium);
    const bool ownsAny = ownsTop || ownedTiers_.contains(SubscriptionType::Paid);
    const bool canUpgrade = ownsAny && !ownsTop && SeasonPages().subscriptionPage.upgradePricePackage;
    purchaseButton->SetActive(!ownsAny);
    upgradeButton->SetActive(canUpgrade);
    purchaseButton->Parent()->SetActive(!ownsAny || canUpgrade);
}

void SeasonPassMainPagePresentation::CheckEndOfSeason(DateTime reminderTime) {
    if (Data<IsSeasonPassEndNoticePageShownOnce>() || reminderTime >= Utility::GetDateTimeUtc()) return;
    SetData<IsSeasonPassEndNoticePageShownOnce>(true);
    if (ownedTiers_.contains(SubscriptionType::Premium))
        Raise(OpenSeasonPassEndNoticePage(), this);
    else
        OpenOffer();
}

void SeasonPassMainPagePresentation::OpenOffer() { SeasonPassTicketOfferPagePresenter::Setup(); }

void SeasonPassMainPagePresentation::OnPurchase(SubscriptionType purchasedTier) {
    SeasonPassSubscriptionCatalog::GrantTierAndBelow(ownedTiers_, purchasedTier);
    ShowPurchaseButtons();
    if (!rows_) return;
    for (SeasonPassTierPresentation* row : rows_->BuiltRowsTopToBottom())
        row->OnPurchase(purchasedTier);
}

void SeasonPassMainPagePresentation::OnRewardClaimed(SubscriptionType plan, int step) {
    const auto level = std::ranges::find(levels_, step, &Level::Step);
    if (level == levels_.end()) return;
    for (TierData& tier : level->tiers)
        if (tier.subscriptionType == plan) tier.isRewardClaimed = true;
    if (auto* row = BuiltRowOf(*level)) row->OnRewardClaimed(plan);
}

const TypeOf<Popup_SeasonPassMainPage> Popup_SeasonPassMainPage::type{
    "Features.LayerThree.SeasonPass.Popup_SeasonPassMainPage",
    {Base<ui::BasePopup>(),
     Field("seasonPassMainPagePresentation", &Popup_SeasonPassMainPage::seasonPassMainPagePresentation),
     Field("closingSpinner", &Popup_SeasonPassMainPage::closingSpinner),
     Operation("OpenTutorialPopup", &Popup_SeasonPassMainPage::OpenTutorialPopup),
     Operation("ClosePopup", &Popup_SeasonPassMainPage::ClosePopup)}};

void Popup_SeasonPassMainPage::OnCreate() {
    BasePopup::OnCreate();
    appearance_ = GetNode().FindBelow<ui::AppearInTurn>();
    OnOpenAction({this, [this] { appearance_->SetEnabled(true); }});
}

void Popup_SeasonPassMainPage::Setup(const SeasonPassMainPageUIDto& pictures, const SeasonPassMainPageDto& page,
                                     const SeasonPassMainData& data) {
    appearance_->SetEnabled(false);
    seasonPassMainPagePresentation->Setup(pictures, page, data);
    MakeRoomForTheNextSeason().Forget();
    if (StoredData<HasPlayerSeenSeasonPassTutorialForTheFirstTime>()) return;
    SetData<HasPlayerSeenSeasonPassTutorialForTheFirstTime>(true);
    OpenTutorialPopup();
}

/// Nothing can be claimed after the season's end. What lies over the page, such as a payment, is left to finish.
Task<> Popup_SeasonPassMainPage::MakeRoomForTheNextSeason() {
    while (IsAnySeasonPassActive() || Popups().CurrentPopup() != this)
        co_await RealSeconds(1);
    SeasonPassMainPagePresenter::Get().OpenAnew();
}

void Popup_SeasonPassMainPage::OpenTutorialPopup() {
    const SeasonPassTutorialPageDto& page = SeasonPages().tutorialPage;
    if (auto* tutorial = Popups().OpenPopup<Popup_SeasonPassTutorial>()) tutorial->Setup(page.title, page.description);
}

void Popup_SeasonPassMainPage::ClosePopup() {
    if (!std::exchange(isRefreshing_, true)) RefreshThenClose().Forget();
}

Task<> Popup_SeasonPassMainPage::RefreshThenClose() {
    constexpr double kLongestWait = 1;
    closingSpinner->SetActive(true);
    const auto refresh = RefreshWalletAndProfile();
    refresh.StopWith(AccountLifetime());
    co_await WhenAny(refresh, RealSeconds(kLongestWait));
    Close();
}

double Popup_SeasonPassMainPage::PreClose() {
    if (!std::exchange(isRefreshing_, true)) RefreshWalletAndProfile().StopWith(AccountLifetime());
    return BasePopup::PreClose();
}

const TypeOf<Popup_SeasonPassTutorial> Popup_SeasonPassTutorial::type{
    "Features.LayerThree.SeasonPass.Popup_SeasonPassTutorial",
    {Base<ui::BasePopup>(), Field("titleText", &Popup_SeasonPassTutorial::titleText),
     Field("descriptionText", &Popup_SeasonPassTutorial::descriptionText)}};

void Popup_SeasonPassTutorial::Setup(const std::string& title, const std::string& description) {
    titleText->SetText(title);
    descriptionText->SetText(description);
    SetMaxScale();
}

}  // namespace seasons
