/*
 * Draws the popup's parts and moves them, while the presenters decide what is shown and when.
 * Entrances share two helpers that stop a running tween and set the starting look at once, so an
 * animation can be restarted at any moment. A row first records its unlinked look, and every later
 * change of state goes through SetState, which picks the visible section and then restyles the
 * row. The popup itself switches between prizes and introduction, and can be locked as a whole.
 */
#include "growth/ecosystem/kethra_popup_view.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"

using namespace engine;

namespace growth::ecosystem {

const TypeOf<TimedHint> TimedHint::type{"Kethra.Views.TimedHint",
                                        {Field("text", &TimedHint::text), Field("seconds", &TimedHint::seconds),
                                         Field("fadeOutSeconds", &TimedHint::fadeOutSeconds)}};
const TypeOf<VerticalMarqueeScroll> VerticalMarqueeScroll::type{
    "Kethra.Views.VerticalMarqueeScroll",
    {Field("horizontal", &VerticalMarqueeScroll::horizontal),
     Field("onlyScrollWhenOverflowing", &VerticalMarqueeScroll::onlyScrollWhenOverflowing),
     Field("speed", &VerticalMarqueeScroll::speed), Field("loopGap", &VerticalMarqueeScroll::loopGap),
     Field("startDelay", &VerticalMarqueeScroll::startDelay)}};
const TypeOf<KethraPrizeCurrencyView> KethraPrizeCurrencyView::type{
    "Kethra.Views.KethraPrizeCurrencyView",
    {Field("amountText", &KethraPrizeCurrencyView::amountText),
     Field("currencyIcon", &KethraPrizeCurrencyView::currencyIcon),
     Field("coinDefaultIcon", &KethraPrizeCurrencyView::coinDefaultIcon),
     Field("gemDefaultIcon", &KethraPrizeCurrencyView::gemDefaultIcon)}};
const TypeOf<KethraPrizeEntryView> KethraPrizeEntryView::type{
    "Kethra.Views.KethraPrizeEntryView",
    {Field("titleText", &KethraPrizeEntryView::titleText),
     Field("currencyContainer", &KethraPrizeEntryView::currencyContainer)}};
const TypeOf<KethraGameRowView> KethraGameRowView::type{
    "Kethra.Views.KethraGameRowView",
    {Field("gameIcon", &KethraGameRowView::gameIcon),
     Field("gameNameText", &KethraGameRowView::gameNameText),
     Field("rewardsTitleText", &KethraGameRowView::rewardsTitleText),
     Field("descriptionText", &KethraGameRowView::descriptionText),
     Field("fieldLabelText", &KethraGameRowView::fieldLabelText),
     Field("errorText", &KethraGameRowView::errorText),
     Field("linkedIdText", &KethraGameRowView::linkedIdText),
     Field("idInputField", &KethraGameRowView::idInputField),
     Field("linkButton", &KethraGameRowView::linkButton),
     Field("installButton", &KethraGameRowView::installButton),
     Field("confirmButton", &KethraGameRowView::confirmButton),
     Field("cancelButton", &KethraGameRowView::cancelButton),
     Field("changeIdButton", &KethraGameRowView::changeIdButton),
     Field("tooltip", &KethraGameRowView::tooltip),
     Field("unlinkedRoot", &KethraGameRowView::unlinkedRoot),
     Field("confirmRoot", &KethraGameRowView::confirmRoot),
     Field("linkedRoot", &KethraGameRowView::linkedRoot),
     Field("linkedBadge", &KethraGameRowView::linkedBadge),
     Field("winRewardText", &KethraGameRowView::winRewardText),
     Field("purchaseRewardText", &KethraGameRowView::purchaseRewardText),
     Field("infoButton", &KethraGameRowView::infoButton),
     Field("glow", &KethraGameRowView::glow),
     Field("rowBackground", &KethraGameRowView::rowBackground),
     Field("linkedStyle", &KethraGameRowView::linkedStyle),
     Field("rewardsTitleLinkedColor", &KethraGameRowView::rewardsTitleLinkedColor)}};
const TypeOf<KethraPopupView> KethraPopupView::type{
    "Kethra.Views.KethraPopupView",
    {Base<ui::BasePopup>(), Field("titleText", &KethraPopupView::titleText),
     Field("introText", &KethraPopupView::introText), Field("selfIdLabelText", &KethraPopupView::selfIdLabelText),
     Field("selfIdValueText", &KethraPopupView::selfIdValueText), Field("footerText", &KethraPopupView::footerText),
     Field("noGamesText", &KethraPopupView::noGamesText), Field("collectButton", &KethraPopupView::collectButton),
     Field("copyButton", &KethraPopupView::copyButton), Field("rowsContainer", &KethraPopupView::rowsContainer),
     Field("prizeEntriesContainer", &KethraPopupView::prizeEntriesContainer),
     Field("prizeSummaryRoot", &KethraPopupView::prizeSummaryRoot), Field("introRoot", &KethraPopupView::introRoot),
     Field("infoButton", &KethraPopupView::infoButton), Field("tooltip", &KethraPopupView::tooltip),
     Field("copiedFeedback", &KethraPopupView::copiedFeedback)}};

namespace {

/// Grows from `from` to its full size, with a little overshoot.
Tween PopIn(Node& node, double from, double seconds) {
    // Two tweens on one scale would fight, so the old one ends first. The starting scale is set at
    // once, so it also holds during a delay that the caller adds.
    Tween::Kill(node);
    node.rect.scale = {from, from};
    return Tween::Scale(node, {1, 1}, seconds).SetEase(Ease::OutBack).SetRealTime();
}

// Readies a node for fading in, adding a group if it has none. The fade runs on the group and the
// pop on the node, so stopping one leaves the other running.
CanvasGroup& MakeTransparent(Node& node) {
    auto& group = node.FindOrAdd<CanvasGroup>();
    Tween::Kill(group);
    group.alpha = 0;
    return group;
}

}  // namespace

void TimedHint::Show() {
    // Stops the sequence of an earlier showing, whose last step would otherwise hide the hint in
    // the middle of this one. With seconds at 3, the hint fades in for 0.2 s, stays for 3 s and
    // starts to fade out 3.2 s after the call. Zero or less takes the default time.
    Tween::Kill(*this);
    GetNode().SetActive(true);
    CanvasGroup& group = MakeTransparent(GetNode());
    PopIn(GetNode(), 0.8, 0.25);
    Sequence(*this)
        .Append(Tween::Fade(group, 1, 0.2))
        .AppendWait(seconds > 0 ? seconds : kDefaultSeconds)
        .Append(Tween::Fade(group, 0, fadeOutSeconds))
        .Call(this, [this] { GetNode().SetActive(false); })
        .SetRealTime();
}

// Each enabling starts from the beginning and waits for startDelay again.
void VerticalMarqueeScroll::OnEnable() {
    timer_ = 0;
    SetPosition(0);
}

void VerticalMarqueeScroll::OnFrame(double seconds) {
    auto length = [this](const Node& node) { return horizontal ? node.rect.Size().x : node.rect.Size().y; };
    const double content = length(GetNode());
    const double viewport = length(*GetNode().Parent());
    // Content that just fits stays still too. The delay does not run down here, so it starts only
    // once there is something to scroll.
    if (onlyScrollWhenOverflowing && content <= viewport) return;
    if (timer_ < startDelay) {
        timer_ += seconds;
        return;
    }
    const double next = Position() + speed * seconds;
    // With content 300, loopGap 20 and viewport 100, the position runs up to 320, where the
    // content has left the view, then jumps to -100, just outside the opposite edge, and scrolls
    // in again. The delay is not repeated, as timer_ keeps its value.
    SetPosition(next >= content + loopGap ? -viewport : next);
}

// The position counts the distance scrolled. Horizontally the sign is turned, so x falls as the
// distance grows; SetPosition does the reverse, and the two must stay in step.
double VerticalMarqueeScroll::Position() const {
    return horizontal ? -GetNode().rect.position.x : GetNode().rect.position.y;
}

void VerticalMarqueeScroll::SetPosition(double position) {
    if (horizontal)
        GetNode().rect.position.x = -position;
    else
        GetNode().rect.position.y = position;
}

void KethraPrizeCurrencyView::Set(const std::string& amount, const Sprite& icon, const std::string& currencyName) {
    amountText->SetText(utf8::PersianDigits(amount));
    currencyIcon->sprite = icon ? icon : DefaultFor(currencyName);
}

// Finds "gem" anywhere and in any case, so "Gems" gets the gem icon. Every other name, an empty
// one included, gets the coin.
Sprite KethraPrizeCurrencyView::DefaultFor(const std::string& currencyName) const {
    return Lower(currencyName).find("gem") != std::string::npos ? gemDefaultIcon : coinDefaultIcon;
}

KethraPrizeCurrencyView& KethraPrizeEntryView::AddCurrency(const std::string& amount, const Sprite& icon,
                                                           const std::string& currencyName) {
    auto& chip = Templates::Build<KethraPrizeCurrencyView>(*currencyContainer);
    chip.Set(amount, icon, currencyName);
    // Chips appear one after another: the third has index 2 and waits 0.1 s, unseen because its
    // scale is 0.
    PopIn(chip.GetNode(), 0, 0.3).SetDelay(0.05 * double(chip.GetNode().Index()));
    return chip;
}

void KethraGameRowView::OnCreate() {
    // Records the template's look before ShowLinked first overwrites it; nothing else could bring
    // it back when a row is shown as unlinked.
    unlinkedStyle_ = rowBackground->style;
    rewardsTitleDefaultColor_ = rewardsTitleText->color;
    infoButton->clicked.Add(tooltip.Get(), &TimedHint::Show);
}

// The row must already be in its container, since its index sets the delay: the fourth, at index
// 3, starts after 0.18 s. Until then it is fully transparent.
void KethraGameRowView::Show() {
    const double delay = 0.06 * double(GetNode().Index());
    PopIn(GetNode(), 0.85, 0.35).SetDelay(delay);
    Tween::Fade(MakeTransparent(GetNode()), 1, 0.3).SetDelay(delay).SetRealTime();
}

void KethraGameRowView::SetRewards(const std::string& win, const std::string& purchase) {
    winRewardText->SetText(utf8::PersianDigits(win));
    // Without a win reward the whole line is hidden; the purchase line has no such case.
    winRewardText->GetNode().SetActive(!win.empty());
    purchaseRewardText->SetText(utf8::PersianDigits(purchase));
}

void KethraGameRowView::SetState(RowState state) {
    const bool linked = state == RowState::Linked;
    // Confirming and Error share the confirm section, so after an error the typed ID is still
    // there to correct. Only the error text tells them apart.
    Node& shown = linked ? *linkedRoot : state == RowState::Unlinked ? *unlinkedRoot : *confirmRoot;
    for (auto& root : {unlinkedRoot, confirmRoot, linkedRoot})
        root->SetActive(root.Get() == &shown);
    errorText->GetNode().SetActive(state == RowState::Error);
    PopIn(shown, 0.96, 0.22);
    ShowLinked(linked);
}

// Can be called repeatedly with the same value, as it ends the running animations before it starts
// new ones.
void KethraGameRowView::ShowLinked(bool linked) {
    rowBackground->style = linked ? linkedStyle : unlinkedStyle_;
    linkedBadge->SetActive(linked);
    Node& light = glow->GetNode();
    light.SetActive(linked);
    Tween::Kill(light);
    // The pulse may have been stopped anywhere between 1 and 1.08, so the size is reset before the
    // next one.
    light.rect.scale = {1, 1};
    Tween::Kill(*rewardsTitleText);
    Tween::Tint(*rewardsTitleText, linked ? rewardsTitleLinkedColor : rewardsTitleDefaultColor_, 0.3).SetRealTime();
    if (!linked) return;
    PopIn(*linkedBadge, 0, 0.35);
    // Swings between full size and 1.08 without end, until the next call of ShowLinked stops it.
    Tween::Scale(light, {1.08, 1.08}, 0.9).SetEase(Ease::InOutSine).SetLoops(-1, Rounds::BackAndForth).SetRealTime();
}

void KethraPopupView::OnCreate() {
    BasePopup::OnCreate();
    infoButton->clicked.Add(tooltip.Get(), &TimedHint::Show);
    // Only the visual answer to the press; the presenter adds a second handler that fills the
    // clipboard.
    copyButton->clicked.Add(this, &KethraPopupView::PlayCopiedFeedback);
}

void KethraPopupView::SetHasPendingRewards(bool hasPending) {
    prizeSummaryRoot->SetActive(hasPending);
    introRoot->SetActive(!hasPending);
}

void KethraPopupView::SetInteractable(bool interactable) {
    GetNode().FindOrAdd<CanvasGroup>().interactable = interactable;
    // The back button follows the same switch, so it cannot close the popup while a claim holds it
    // locked.
    backButtonWorks = interactable;
}

// An empty text or sprite name keeps what the template has. A named sprite takes the place of the
// panel, which is switched off first; the tooltip's node must have one in that case.
void KethraPopupView::ConfigureTooltip(const std::string& sprite, const std::string& text, double seconds) {
    tooltip->seconds = seconds;
    if (!text.empty()) tooltip->text->SetText(text);
    if (sprite.empty()) return;
    tooltip->GetNode().Find<Panel>()->SetEnabled(false);
    tooltip->GetNode().FindOrAdd<Image>().sprite = Sprite::Named(sprite);
}

void KethraPopupView::PlayCopiedFeedback() {
    Node& button = copyButton->GetNode();
    Tween::Kill(button);
    Tween::PunchScale(button, {0.2, 0.2}, 0.3, 8, 0.8).SetRealTime();
    copiedFeedback->Show();
}

}  // namespace growth::ecosystem
