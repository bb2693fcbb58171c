/*
 * Runs the auction's speech bubble: it opens, closes itself after a quiet spell, and shows owner,
 * price, the player's money and a buy button. Setup stores a view model, and the setters then
 * change one part of it each, at once or animated. Price, inventory and processing state all end
 * in RefreshAffordability, which decides how the buy button looks, while most changes also restart
 * the auto-hide wait. Every way of closing ends in CloseImmediate, which puts the node to sleep or
 * destroys it. Running motions are kept in tween members so that a newer one can stop the older.
 */
#include "match/roles/auction/special_challenge_popup_view.h"

#include "engine/draw/style.h"
#include "engine/kernel/strings.h"
#include "inventory/wallet/currencies_image_config.h"
#include "match/roles/auction/auction_effects.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<SpecialChallengePopupView> SpecialChallengePopupView::type{
    "Vorn.SpecialChallengePopupView",
    {Base<VornView>(),
     Field("contentRoot", &SpecialChallengePopupView::contentRoot),
     Field("contentCanvasGroup", &SpecialChallengePopupView::contentCanvasGroup),
     Field("bubbleBackgroundImage", &SpecialChallengePopupView::bubbleBackgroundImage),
     Field("bubbleTail", &SpecialChallengePopupView::bubbleTail),
     Field("descriptionContainer", &SpecialChallengePopupView::descriptionContainer),
     Field("descriptionText", &SpecialChallengePopupView::descriptionText),
     Field("shortTitleContainer", &SpecialChallengePopupView::shortTitleContainer),
     Field("shortTitleText", &SpecialChallengePopupView::shortTitleText),
     Field("ownerSection", &SpecialChallengePopupView::ownerSection),
     Field("ownerSectionCanvasGroup", &SpecialChallengePopupView::ownerSectionCanvasGroup),
     Field("ownerSectionHeader", &SpecialChallengePopupView::ownerSectionHeader),
     Field("ownerNameBoxImage", &SpecialChallengePopupView::ownerNameBoxImage),
     Field("ownerNameText", &SpecialChallengePopupView::ownerNameText),
     Field("ownerSeatNumberText", &SpecialChallengePopupView::ownerSeatNumberText),
     Field("currenciesParent", &SpecialChallengePopupView::currenciesParent),
     Field("buyButton", &SpecialChallengePopupView::buyButton),
     Field("buyButtonCanvasGroup", &SpecialChallengePopupView::buyButtonCanvasGroup),
     Field("buyButtonBackgroundImage", &SpecialChallengePopupView::buyButtonBackgroundImage),
     Field("buyText", &SpecialChallengePopupView::buyText),
     Field("buyPriceText", &SpecialChallengePopupView::buyPriceText),
     Field("buyPriceCurrencyIcon", &SpecialChallengePopupView::buyPriceCurrencyIcon),
     Field("autoHideDurationSeconds", &SpecialChallengePopupView::autoHideDurationSeconds)}};

namespace {

// Opening starts from this scale and closing returns to it, so the two motions mirror each other.
constexpr Vec2 kClosedBubbleScale{0.55, 0.55};

/// Names of the house style, and the bubble's size.
struct ThemeSprites {
    // SpritesOf fills these by position, so a new or moved member means changing all three of its
    // return lines. The buyButton name also serves as the look of the button's labels.
    const char *bubbleBackground, *buyButton, *ownerNameBox;
    Vec2 bubbleSize;
    Color Accent() const { return HouseBox(bubbleBackground).edgeColor; }
};

// The bubble grows by 46 units, from 510 to 556, once there is an owner section to hold.
ThemeSprites SpritesOf(SpecialChallengePopupTheme theme) {
    constexpr Vec2 kWithoutOwner{560, 510}, kWithOwner{560, 556};
    if (theme == SpecialChallengePopupTheme::Gold) return {"auction.gold", "button.gold", "name", kWithoutOwner};
    if (theme == SpecialChallengePopupTheme::Purple)
        return {"auction.purple", "button.violet", "name.master", kWithOwner};
    return {"auction.green", "button.green", "name.speaking", kWithOwner};
}

/// Empty for a currency without a picture.
Sprite CurrencySprite(const std::string& name) {
    auto* pictures = foundation::ServiceLocator::TryFind<inventory::CurrenciesImageConfig>();
    return pictures ? pictures->FindCurrencySprite(name) : Sprite();
}

inventory::CurrencyReadAccess FindCurrency(const std::vector<inventory::CurrencyReadAccess>& currencies,
                                           const std::string& name) {
    // Names are compared without regard to case and the first match wins. A missing currency gives
    // null, which callers must test before they read an amount.
    const auto found = std::ranges::find_if(currencies, [&](auto& one) { return EqualsIgnoringCase(one->name, name); });
    return found == currencies.end() ? nullptr : *found;
}

}  // namespace

void SpecialChallengePopupView::OnCreate() { buyButton->SetClick(this, &SpecialChallengePopupView::HandleBuyTap); }

void SpecialChallengePopupView::Setup(SpecialChallengePopupViewModel viewModel) {
    // The whole model is replaced before any setter runs, so the affordability checks inside
    // SetInventory and SetPrice already see the new price and the new money together.
    model_ = std::move(viewModel);
    descriptionText->SetText(model_.DescriptionText);
    shortTitleText->SetText(model_.ShortTitleText);
    SetInventory(model_.MyInventoryCurrencies, Change::AtOnce);
    SetPrice(model_.CurrentPrice, Change::AtOnce);
}

void SpecialChallengePopupView::ResetView() {
    // Also cancels the pending timeout, which would otherwise still fire after the reset.
    SetBuyProcessing(false);
    CloseImmediate();
    currenciesParent->DestroyChildren();
    // The list refers to the children destroyed just above, so both must be emptied together.
    pills_.clear();
}

// Opening and closing

void SpecialChallengePopupView::OpenPopup() {
    constexpr double kSeconds = 0.55;
    GetNode().SetActive(true);
    isOpen_ = true;
    // A closing motion still under way would end in CloseImmediate and put the bubble to sleep
    // again, so it is stopped before the opening starts.
    openOrClose_.Kill();
    contentRoot->rect.scale = kClosedBubbleScale;
    contentCanvasGroup->alpha = 0;
    openOrClose_ = Sequence(*this)
                       .Append(Tween::Scale(*contentRoot, {1, 1}, kSeconds).SetEase(Ease::OutBack))
                       .Join(Tween::Fade(*contentCanvasGroup, 1, kSeconds).SetEase(Ease::OutSine));
    RestartAutoHide();
}

void SpecialChallengePopupView::ClosePopup() {
    constexpr double kSeconds = 0.32;
    // A bubble that isn't open has nothing to animate, but it still goes through CloseImmediate so
    // that a requested destruction happens.
    if (!isOpen_) return CloseImmediate();
    openOrClose_.Kill();
    // The dip and the closing fade both drive the alpha of contentCanvasGroup, so only one of them
    // may run. isOpen_ stays true until the fade has finished.
    lossDip_.Kill();
    openOrClose_ = Sequence(*this)
                       .Append(Tween::Scale(*contentRoot, kClosedBubbleScale, kSeconds).SetEase(Ease::InBack))
                       .Join(Tween::Fade(*contentCanvasGroup, 0, kSeconds).SetEase(Ease::InSine))
                       .OnComplete(this, [this] { CloseImmediate(); });
}

void SpecialChallengePopupView::CloseImmediate() {
    // Stopping morph_ also drops the delayed close that a green morph has scheduled.
    for (auto& motion : {morph_, openOrClose_, autoHide_})
        motion.Kill();
    // A morph stopped halfway can leave sections at scale 0; without this they would be invisible
    // at the next opening.
    SetSectionScale(1);
    isOpen_ = false;
    GetNode().SetActive(false);
    if (destroyWhenClosed_) GetNode().Destroy();
}

void SpecialChallengePopupView::CloseAndDestroy() {
    // Must be set before ClosePopup, because a bubble that is already closed reaches
    // CloseImmediate within that very call. Nothing clears the flag again, so the view can't be
    // kept after this.
    destroyWhenClosed_ = true;
    // The bubble remains visible while it fades, and no purchase may start from it in that time.
    SetBuyEnabled(false);
    ClosePopup();
}

void SpecialChallengePopupView::RestartAutoHide() {
    autoHide_.Kill();
    // A duration of 0 or less means that the bubble stays until something else closes it. A closed
    // bubble gets no timer, so setters may call this at any time.
    if (!isOpen_ || autoHideDurationSeconds <= 0) return;
    autoHide_ = Tween::Wait(*this, autoHideDurationSeconds).SetRealTime().OnComplete(this, [this] { ClosePopup(); });
}

// The buy button

void SpecialChallengePopupView::HandleBuyTap() {
    constexpr double kShake = 12, kShakeSeconds = 0.35;
    constexpr int kVibrato = 12;
    // Comes before the processing check, so even an ignored tap counts as activity and keeps the
    // bubble open.
    RestartAutoHide();
    if (isProcessing_) return;
    if (IsAffordable()) return model_.OnBuyClicked();
    Tween::PunchPosition(buyButtonCanvasGroup->GetNode(), {kShake, 0}, kShakeSeconds, kVibrato);
    model_.OnInsufficientFundsClicked();
}

bool SpecialChallengePopupView::IsAffordable() const {
    const auto& price = model_.CurrentPrice;
    // A price below 1 or without a currency costs nothing, so it needs no money at all. Otherwise
    // the held amount must reach the price: for a price of 50, holding 50 is enough and 49 is not.
    // A currency the player doesn't hold counts as too dear.
    if (price.amount < 1 || price.name.empty()) return true;
    const auto held = FindCurrency(model_.MyInventoryCurrencies, price.name);
    return held && held->amount >= price.amount;
}

void SpecialChallengePopupView::RefreshAffordability() {
    struct Look {
        double alpha, pulseScale, pulseSeconds;
    };
    // The columns are alpha, the scale at the far end of the pulse, and the seconds for one way.
    // Zero seconds means no pulse, so a button that is too dear stays dim and still. Processing
    // takes precedence over both other looks.
    constexpr Look kAffordable{1, 1.06, 0.85}, kTooDear{0.45, 1, 0}, kProcessing{0.7, 0.94, 0.28};
    const Look look = isProcessing_ ? kProcessing : IsAffordable() ? kAffordable : kTooDear;
    Node& button = buyButtonCanvasGroup->GetNode();
    buyPulse_.Kill();
    // The stopped pulse leaves the button at some scale in between, and the next pulse starts from
    // wherever the button stands.
    button.rect.scale = {1, 1};
    buyButtonCanvasGroup->alpha = look.alpha;
    if (look.pulseSeconds == 0) return;
    buyPulse_ = Tween::Scale(button, {look.pulseScale, look.pulseScale}, look.pulseSeconds);
    buyPulse_.SetEase(Ease::InOutSine).SetLoops(-1, Rounds::BackAndForth);
}

void SpecialChallengePopupView::SetBuyProcessing(bool processing) {
    constexpr double kTimeoutSeconds = 6;
    isProcessing_ = processing;
    // Each call drops the older timeout, so a second bid gets its full 6 seconds and isn't
    // unlocked early by the first one's timer.
    processingTimeout_.Kill();
    RefreshAffordability();
    if (!processing) return;
    // If no answer arrives, the button unlocks itself. Real time is used, as for the auto-hide.
    processingTimeout_ = Tween::Wait(*this, kTimeoutSeconds).SetRealTime();
    processingTimeout_.OnComplete(this, [this] { SetBuyProcessing(false); });
}

// The price and the player's money

void SpecialChallengePopupView::SetPrice(const Inventory::Currency& price, Change change) {
    constexpr double kCountSeconds = 0.85;
    // Has to be compared before the next line overwrites the old price. Counting from an amount in
    // one currency to an amount in another would make no sense, so a changed currency is set at
    // once.
    const bool sameCurrency = EqualsIgnoringCase(price.name, model_.CurrentPrice.name);
    model_.CurrentPrice = price;
    buyPriceCurrencyIcon->sprite = CurrencySprite(price.name);
    buyPriceCurrencyIcon->GetNode().SetActive(bool(buyPriceCurrencyIcon->sprite));
    if (change == Change::Animated && sameCurrency) {
        const int shown = buyPriceText->Displayed();
        // The rise is measured from the number on screen, not from the previous price. With 100
        // displayed and a new price of 130, "+30" floats up; a falling price counts down without a
        // floater.
        if (price.amount > shown && shown >= 0) FloatPriceRise(price.amount - shown);
        buyPriceText->CountTo(price.amount, kCountSeconds);
    } else {
        buyPriceText->Set(price.amount);
    }
    RefreshAffordability();
    RestartAutoHide();
}

void SpecialChallengePopupView::FloatPriceRise(int rise) {
    constexpr double kDistance = 60, kSeconds = 0.9;
    // The copy sits under the same parent as the price, so it starts in the same place and leaves
    // the real label untouched. It destroys itself when its fade ends.
    Node& floater = Copy(buyPriceText->GetNode(), *buyPriceText->GetNode().Parent());
    floater.name = "PriceDeltaFloater";
    auto& text = *floater.Find<Label>();
    text.SetText("+" + ui::NumberText(rise));
    text.color = {1, 0.92, 0.55, 1};
    Tween::MoveY(floater, floater.rect.position.y + kDistance, kSeconds).SetEase(Ease::OutCubic);
    Tween::FadeRender(text, 0, kSeconds).SetEase(Ease::InCubic).OnComplete(&floater, [&floater] { floater.Destroy(); });
}

void SpecialChallengePopupView::SetInventory(std::vector<inventory::CurrencyReadAccess> currencies, Change change) {
    model_.MyInventoryCurrencies = std::move(currencies);
    const auto shown = AuctionCurrencies();
    // Compares names, order and number of pills. If the wallet held only coins and a gem amount
    // appears, one pill faces two currencies, so the pills are rebuilt; otherwise pill i belongs
    // to shown[i] and can simply count.
    const bool samePills =
        std::ranges::equal(pills_, shown, [](auto& pill, auto& held) { return pill->CurrencyName() == held->name; });
    if (change == Change::Animated && samePills) {
        for (std::size_t i = 0; i < shown.size(); ++i)
            pills_[i]->AnimateAmountTo(shown[i]->amount);
    } else {
        RebuildPills();
    }
    RefreshAffordability();  // a refund may put the price within reach again
    RestartAutoHide();
}

std::vector<inventory::CurrencyReadAccess> SpecialChallengePopupView::AuctionCurrencies() const {
    // Without a list of names, every currency held gets a pill. With one, the pills follow the
    // order of that list, and names the player doesn't hold are left out.
    if (model_.AuctionCurrencyNames.empty()) return model_.MyInventoryCurrencies;
    std::vector<inventory::CurrencyReadAccess> currencies;
    for (auto& name : model_.AuctionCurrencyNames)
        if (auto held = FindCurrency(model_.MyInventoryCurrencies, name)) currencies.push_back(held);
    return currencies;
}

void SpecialChallengePopupView::RebuildPills() {
    // New pills need the accent colour here, since ApplyTheme reaches only those that exist when
    // it runs.
    currenciesParent->DestroyChildren();
    pills_.clear();
    for (auto& held : AuctionCurrencies()) {
        auto& pill = Templates::Build<SpecialChallengeCurrencyPill>(*currenciesParent);
        pill.Setup(held->name, held->amount, CurrencySprite(held->name));
        pill.ApplyTheme(SpritesOf(theme_).Accent());
        pills_.emplace_back(&pill);
    }
}

void SpecialChallengePopupView::PlayCurrencyDrainToIcon(const SpecialChallengeIconView& icon,
                                                        const Inventory::Currency& spent) {
    const Sprite picture = CurrencySprite(spent.name);
    if (spent.amount < 1 || !picture) return;
    // The flight starts at the row of pills unless a pill of the spent currency gives a more exact
    // place.
    Vec2 from = currenciesParent->rect.WorldPosition();
    for (auto& pill : pills_) {
        if (!EqualsIgnoringCase(pill->CurrencyName(), spent.name)) continue;
        from = pill->CurrencyIconWorldPosition();
        pill->PlayDrainFlash();
    }
    auction_effects::DrainCurrency(icon.BidEffectParent(), picture, from, icon.SeatBadgeWorldPosition());
}

// Layout and theme

void SpecialChallengePopupView::SetLayout(SpecialChallengePopupLayout layout) {
    descriptionContainer->SetActive(layout == SpecialChallengePopupLayout::Introduction);
    shortTitleContainer->SetActive(layout == SpecialChallengePopupLayout::Short);
}

void SpecialChallengePopupView::SetTheme(SpecialChallengePopupTheme theme, Change change) {
    // Must be worked out before theme_ is overwritten. Setting the same theme again doesn't morph,
    // even when animated.
    const bool morphs = change == Change::Animated && theme != theme_;
    theme_ = theme;
    ApplyTheme();
    morph_.Kill();
    if (morphs) return MorphToTheme();
    // Undoes the shrinking of a morph that was stopped just above.
    SetSectionScale(1);
    bubbleBackgroundImage->GetNode().rect.SetSize(SpritesOf(theme).bubbleSize);
    if (theme == SpecialChallengePopupTheme::Green && isOpen_) ClosePopup();
}

void SpecialChallengePopupView::ApplyTheme() {
    const ThemeSprites sprites = SpritesOf(theme_);
    bubbleBackgroundImage->style = sprites.bubbleBackground;
    buyButtonBackgroundImage->style = sprites.buyButton;
    ownerNameBoxImage->style = sprites.ownerNameBox;
    // Tail, short title and pills take the edge colour of the bubble's box, so they match its
    // frame in each theme.
    bubbleTail->color = sprites.Accent();
    shortTitleText->color = sprites.Accent();
    for (Label* label : {buyText.Get(), &buyPriceText->Text()}) {
        label->SetLook(sprites.buyButton);
        label->style.minSize = 25;
    }
    for (auto& pill : pills_)
        pill->ApplyTheme(sprites.Accent());
}

/// The content vanishes, the bubble takes its new size, and the content pops back in.
void SpecialChallengePopupView::MorphToTheme() {
    constexpr double kPause = 0.2, kGrow = 0.75, kStagger = 0.12, kPopIn = 0.55, kGreenStays = 0.6;
    SetSectionScale(0);
    Sequence morph(*this);
    morph.AppendWait(kPause).Append(
        Tween::Size(bubbleBackgroundImage->GetNode(), SpritesOf(theme_).bubbleSize, kGrow).SetEase(Ease::OutBack));
    // The pause and the growth take 0.2 + 0.75 = 0.95 seconds. The sections then start to pop in
    // at 0.95, 1.07 and 1.19, and a green bubble begins to close at 1.55.
    double at = morph.Length();
    if (theme_ == SpecialChallengePopupTheme::Green) morph.CallAt(at + kGreenStays, this, [this] { ClosePopup(); });
    for (auto& section : {descriptionContainer, ownerSection, currenciesParent}) {
        morph.Insert(at, Tween::Scale(*section, {1, 1}, kPopIn).SetEase(Ease::OutBack));
        at += kStagger;
    }
    morph_ = morph;
}

void SpecialChallengePopupView::SetSectionScale(double scale) {
    for (auto& section : {descriptionContainer, ownerSection, currenciesParent})
        section->rect.scale = {scale, scale};
}

// The owner

void SpecialChallengePopupView::SetOwnerInfo(const std::optional<Owner>& owner, Change change) {
    constexpr double kPunch = 0.22, kPunchSeconds = 0.45;
    // Read before SetActive changes it: texts roll only if an owner was already visible, while a
    // section that has just appeared slides in with its texts set.
    const bool wasShown = ownerSection->ActiveSelf();
    RestartAutoHide();
    ownerSection->SetActive(owner.has_value());
    if (!owner) return;
    const std::string seat = ui::NumberText(owner->seatNumber);
    if (wasShown && change == Change::Animated) {
        ownerNameText->RollTo(owner->displayName);
        ownerSeatNumberText->RollTo(seat);
        auction_effects::Punch(*ownerSectionHeader, kPunch, kPunchSeconds);
        return;
    }
    ownerNameText->SetText(owner->displayName);
    ownerSeatNumberText->SetText(seat);
    // SlideOwnerIn takes the current height as its resting place, so an earlier slide must not
    // still be on its way, or the section would settle too low or too high.
    ownerSlide_.Kill(true);
    if (change == Change::Animated) SlideOwnerIn();
}

void SpecialChallengePopupView::SlideOwnerIn() {
    constexpr double kOffset = 45, kSeconds = 0.5;
    const double rest = ownerSection->rect.position.y;
    ownerSection->rect.position.y += kOffset;
    ownerSectionCanvasGroup->alpha = 0;
    ownerSlide_ = Sequence(*this)
                      .Append(Tween::MoveY(*ownerSection, rest, kSeconds).SetEase(Ease::OutCubic))
                      .Join(Tween::Fade(*ownerSectionCanvasGroup, 1, kSeconds).SetEase(Ease::OutSine));
}

void SpecialChallengePopupView::PlayOutbidRecoil() {
    // The sideways push is the stronger one; the vertical part is 22 * 0.4 = 8.8.
    constexpr Vec2 kStrength{22, 22 * 0.4};
    constexpr double kSeconds = 0.4;
    constexpr int kVibrato = 16;
    Tween::PunchPosition(*contentRoot, kStrength, kSeconds, kVibrato);
}

void SpecialChallengePopupView::PlayLossDip() {
    constexpr double kMinAlpha = 0.45, kSeconds = 0.55;
    // A second dip replaces the first instead of fighting it over the same alpha. The time is
    // split evenly, 0.275 seconds down and 0.275 back.
    lossDip_.Kill();
    lossDip_ = auction_effects::Dip(*contentCanvasGroup, kMinAlpha, kSeconds / 2, kSeconds / 2);
}

}  // namespace match
