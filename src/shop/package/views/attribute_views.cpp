/*
 * Ties the parts of a shop card to the fields of their templates, and holds the behaviour of those
 * parts. Presenters push texts, pictures, colours and actions into these views. The ResetView
 * methods hide a part and undo what was put into it, so that the card can be filled again. The
 * purchase button, the sold-out banner and the goods section also play animations, which have to
 * be stopped or rewound in a certain order before reuse.
 */
#include "shop/package/views/attribute_views.h"

using namespace engine;

namespace shop {

const TypeOf<ShopPlate> ShopPlate::type{"Shop.ShopPlate", {Field("corner", &ShopPlate::corner)}};

const TypeOf<ShopAttributeVornView> ShopAttributeVornView::type{"Shop.ShopAttributeVornView",
                                                                {Optional("content", &ShopAttributeVornView::content)}};

// Only the two animators are optional, and the methods below test them before use. The other parts
// are used without a test, so a template has to supply them.
const TypeOf<PurchaseButtonVornViewAttribute> PurchaseButtonVornViewAttribute::type{
    "Shop.PurchaseButtonVornViewAttribute",
    {Base<ShopAttributeVornView>(), Field("purchaseButton", &PurchaseButtonVornViewAttribute::purchaseButton),
     Field("backgroundImage", &PurchaseButtonVornViewAttribute::backgroundImage),
     Field("mainPurchaseButtonText", &PurchaseButtonVornViewAttribute::mainPurchaseButtonText),
     Field("currencyImage", &PurchaseButtonVornViewAttribute::currencyImage),
     Field("currencyText", &PurchaseButtonVornViewAttribute::currencyText),
     Field("discountedCurrencyImage", &PurchaseButtonVornViewAttribute::discountedCurrencyImage),
     Field("discountedCurrencyText", &PurchaseButtonVornViewAttribute::discountedCurrencyText),
     Field("discountPriceContainer", &PurchaseButtonVornViewAttribute::discountPriceContainer),
     Field("discountedCostText", &PurchaseButtonVornViewAttribute::discountedCostText),
     Optional("openingAnimator", &PurchaseButtonVornViewAttribute::openingAnimator),
     Optional("punchingAnimator", &PurchaseButtonVornViewAttribute::punchingAnimator)}};

const TypeOf<BadgeVornViewAttribute> BadgeVornViewAttribute::type{
    "Shop.BadgeVornViewAttribute",
    {Base<ShopAttributeVornView>(), Field("badgeText", &BadgeVornViewAttribute::badgeText),
     Field("backgroundImage", &BadgeVornViewAttribute::backgroundImage)}};

const TypeOf<ShopPackageBackgroundVornViewAttribute> ShopPackageBackgroundVornViewAttribute::type{
    "Shop.ShopPackageBackgroundVornViewAttribute",
    {Base<ShopAttributeVornView>(),
     Field("backgroundImage", &ShopPackageBackgroundVornViewAttribute::backgroundImage)}};

const TypeOf<DiscountBadgeVornViewAttribute> DiscountBadgeVornViewAttribute::type{
    "Shop.DiscountBadgeVornViewAttribute",
    {Base<ShopAttributeVornView>(), Field("backgroundImage", &DiscountBadgeVornViewAttribute::backgroundImage),
     Field("discountPercentageText", &DiscountBadgeVornViewAttribute::discountPercentageText)}};

const TypeOf<NotificationBadgeVornViewAttribute> NotificationBadgeVornViewAttribute::type{
    "Shop.NotificationBadgeVornViewAttribute", {Base<ShopAttributeVornView>()}};

const TypeOf<ShopPackageInfoVornViewAttribute> ShopPackageInfoVornViewAttribute::type{
    "Shop.ShopPackageInfoVornViewAttribute",
    {Base<ShopAttributeVornView>(), Field("infoButton", &ShopPackageInfoVornViewAttribute::infoButton),
     Field("infoButtonImage", &ShopPackageInfoVornViewAttribute::infoButtonImage)}};

const TypeOf<ShopPackageNameVornViewAttribute> ShopPackageNameVornViewAttribute::type{
    "Shop.ShopPackageNameVornViewAttribute",
    {Base<ShopAttributeVornView>(), Field("packageNameText", &ShopPackageNameVornViewAttribute::packageNameText)}};

const TypeOf<SupportVornViewAttribute> SupportVornViewAttribute::type{
    "Shop.SupportVornViewAttribute",
    {Base<ShopAttributeVornView>(),
     Field("purchaseTypeViewPlacement", &SupportVornViewAttribute::purchaseTypeViewPlacement),
     Field("supportTypeViewPlacement", &SupportVornViewAttribute::supportTypeViewPlacement)}};

// A banner may come without a caption or an animator, so each use of them below is tested.
const TypeOf<SoldOutBannerVornView> SoldOutBannerVornView::type{
    "Shop.SoldOutBannerVornView",
    {Base<ShopAttributeVornView>(), Field("soldOutBannerImage", &SoldOutBannerVornView::soldOutBannerImage),
     Optional("caption", &SoldOutBannerVornView::caption),
     Optional("stumblingAnimator", &SoldOutBannerVornView::stumblingAnimator)}};

const TypeOf<LimitedOfferTimerVornView> LimitedOfferTimerVornView::type{
    "Shop.LimitedOfferTimerVornView",
    {Base<ShopAttributeVornView>(), Field("remainingTimeText", &LimitedOfferTimerVornView::remainingTimeText),
     Field("visibleUntilText", &LimitedOfferTimerVornView::visibleUntilText),
     Field("timerTitleText", &LimitedOfferTimerVornView::timerTitleText),
     Field("backgroundImage", &LimitedOfferTimerVornView::backgroundImage)}};

const TypeOf<ItemAmountVornViewAttribute> ItemAmountVornViewAttribute::type{
    "Shop.ItemAmountVornViewAttribute",
    {Base<ShopAttributeVornView>(), Field("mainAmountText", &ItemAmountVornViewAttribute::mainAmountText),
     Field("nonBonusAmountText", &ItemAmountVornViewAttribute::nonBonusAmountText),
     Field("nonBonusAmountContainer", &ItemAmountVornViewAttribute::nonBonusAmountContainer),
     Field("whiteColor", &ItemAmountVornViewAttribute::whiteColor),
     Field("goldenColor", &ItemAmountVornViewAttribute::goldenColor)}};

const TypeOf<ShopPackageRotationCountVornAttributeView> ShopPackageRotationCountVornAttributeView::type{
    "Shop.ShopPackageRotationCountVornAttributeView",
    {Base<ShopAttributeVornView>(), Field("turnTitleText", &ShopPackageRotationCountVornAttributeView::turnTitleText),
     Field("rotationTurnText", &ShopPackageRotationCountVornAttributeView::rotationTurnText),
     Field("background", &ShopPackageRotationCountVornAttributeView::background),
     Field("turnIcon", &ShopPackageRotationCountVornAttributeView::turnIcon)}};

// The timings, the jump and the direction of the reveal are set in the template, not in code.
// Without a targetCanvasGroup, Group looks for one through the section's own node.
const TypeOf<ShopPackageItemsSectionVornViewAttribute> ShopPackageItemsSectionVornViewAttribute::type{
    "Shop.ShopPackageItemsSectionVornViewAttribute",
    {Base<ShopAttributeVornView>(),
     Field("itemsSectionTransform", &ShopPackageItemsSectionVornViewAttribute::itemsSectionTransform),
     Optional("targetCanvasGroup", &ShopPackageItemsSectionVornViewAttribute::targetCanvasGroup),
     Field("scaleDuration", &ShopPackageItemsSectionVornViewAttribute::scaleDuration),
     Field("jumpPower", &ShopPackageItemsSectionVornViewAttribute::jumpPower),
     Field("jumpDuration", &ShopPackageItemsSectionVornViewAttribute::jumpDuration),
     Field("delayBetweenItems", &ShopPackageItemsSectionVornViewAttribute::delayBetweenItems),
     Field("finalScaleUpFactor", &ShopPackageItemsSectionVornViewAttribute::finalScaleUpFactor),
     Field("iterationDirection", &ShopPackageItemsSectionVornViewAttribute::iterationDirection)}};

const TypeOf<LoanItemVornView> LoanItemVornView::type{
    "Shop.LoanItemVornView",
    {Base<ShopAttributeVornView>(), Field("timerText", &LoanItemVornView::timerText),
     Field("bannerBackgroundImage", &LoanItemVornView::bannerBackgroundImage),
     Field("timerIconImage", &LoanItemVornView::timerIconImage)}};

const TypeOf<DiscountBannerVornView> DiscountBannerVornView::type{
    "Shop.DiscountBannerVornView",
    {Field("bannerImage", &DiscountBannerVornView::bannerImage), Field("upperText", &DiscountBannerVornView::upperText),
     Field("lowerText", &DiscountBannerVornView::lowerText)}};

// Gives a sprite without borders the same border on all four sides, so that its corners keep their
// shape when the plate is stretched. With a corner of 12, each side gets 12. A sprite that is
// already sliced keeps its own borders.
void ShopPlate::OnEnable() {
    auto* image = GetNode().Find<Image>();
    if (!image || image->sprite.Sliced()) return;
    image->sprite.left = image->sprite.bottom = image->sprite.right = image->sprite.top = corner;
}

// The purchase button

void PurchaseButtonVornViewAttribute::SetCurrencyImage(const ImageAsset& image) {
    // The button has one currency picture for the plain price and one for the discounted price.
    // Both are always set together, here and in the next three methods, so that neither layout
    // shows the currency of an earlier package.
    currencyImage->sprite = image.Icon;
    discountedCurrencyImage->sprite = image.Icon;
}

void PurchaseButtonVornViewAttribute::SetCurrencyText(const std::string& text) {
    currencyText->SetText(text);
    discountedCurrencyText->SetText(text);
}

void PurchaseButtonVornViewAttribute::SetCurrencyImageShown(bool shown) {
    currencyImage->GetNode().SetActive(shown);
    discountedCurrencyImage->GetNode().SetActive(shown);
}

void PurchaseButtonVornViewAttribute::SetCurrencyTextShown(bool shown) {
    currencyText->GetNode().SetActive(shown);
    discountedCurrencyText->GetNode().SetActive(shown);
}

void PurchaseButtonVornViewAttribute::SetButtonAction(Callback<void()> action) {
    // Actions would add up otherwise, and one click would also run the action of an earlier
    // package. Passing an empty action is how ResetView and the preview popup's Finish disarm the
    // button.
    purchaseButton->clicked.Clear();
    purchaseButton->clicked.Add(std::move(action));
}

// The look follows the state: a button that takes no clicks is drawn fully grey, and becomes
// coloured again as soon as it takes them.
void PurchaseButtonVornViewAttribute::SetPurchaseButtonInteractable(bool isInteractable) {
    purchaseButton->interactable = isInteractable;
    backgroundImage->grey = isInteractable ? 0 : 1;
}

Task<> PurchaseButtonVornViewAttribute::OpenAndPulse() {
    if (openingAnimator) {
        co_await openingAnimator->PlayAnimation();
    }
    // Read after the opening animation and not before, so a button that was disabled in the
    // meantime does not start to pulse. The pulse is not awaited, so the task ends when the pulse
    // begins.
    if (purchaseButton->interactable && punchingAnimator) punchingAnimator->PlayAnimation().Forget();
}

void PurchaseButtonVornViewAttribute::StopAllAnimations() {
    // Comes before the early return, since a button without an opening animation may still be
    // pulsing.
    if (punchingAnimator) punchingAnimator->StopAnimation();
    if (!openingAnimator) return;
    openingAnimator->StopAnimation();
    if (openingAnimator->target) openingAnimator->target->rect.scale = {1, 1};  // or it would stay half grown
}

void PurchaseButtonVornViewAttribute::ResetView() {
    SetActivationState(false);
    SetButtonAction({});
    SetPurchaseButtonInteractable(true);
    StopAllAnimations();
    // Has to come last: StopAllAnimations puts the target back to full scale, which would
    // overwrite the starting pose if the animation were rewound first.
    if (openingAnimator) openingAnimator->ResetAnimation();
}

// Badges, banners and counters

void ShopPackageInfoVornViewAttribute::SetInfoButtonAction(Callback<void()> action) {
    // Replaces the action and does not add to it, as the purchase button does, so a reused card
    // opens the info of its present package only.
    infoButton->clicked.Clear();
    infoButton->clicked.Add(std::move(action));
}

/// Destroying waits for the end of the frame, so the children are hidden first.
static void RemoveChildViews(Node& parent) {
    for (auto& child : parent.Children())
        child->SetActive(false);
    parent.DestroyChildren();
}

// The placements themselves stay; only the views put into them are removed, so the next package
// finds both empty.
void SupportVornViewAttribute::ResetView() {
    SetActivationState(false);
    RemoveChildViews(*purchaseTypeViewPlacement);
    RemoveChildViews(*supportTypeViewPlacement);
}

void SoldOutBannerVornView::SetBannerImage(const ImageAsset& image) {
    soldOutBannerImage->sprite = image.Icon;
    // A downloaded picture has its name cleared by RemoteSpriteAssetContainer, while a named
    // sprite came with the game. The caption is therefore shown over the named ones and hidden
    // over a picture from the server.
    const bool isBuiltIn = !image.Icon.name.empty();
    if (caption) caption->SetActive(isBuiltIn);
}

void SoldOutBannerVornView::PlayShowingAnimation() {
    if (stumblingAnimator) stumblingAnimator->PlayAnimation().Forget();
}

void SoldOutBannerVornView::StopAllAnimations() {
    if (stumblingAnimator) stumblingAnimator->StopAnimation();
}

void SoldOutBannerVornView::ResetView() {
    SetActivationState(false);
    if (stumblingAnimator) stumblingAnimator->ResetAnimation();
}

// The title and the running time appear and vanish as a pair. The "visible until" label is left
// alone, so a change from one display to the other has to handle both.
void LimitedOfferTimerVornView::SetCountDownShown(bool shown) {
    timerTitleText->GetNode().SetActive(shown);
    remainingTimeText->GetNode().SetActive(shown);
}

// Setting the text also switches its label on, so no separate call is needed to show it.
void LimitedOfferTimerVornView::SetVisibleUntilText(std::string text) {
    visibleUntilText->GetNode().SetActive(true);
    visibleUntilText->SetText(std::move(text));
}

void LimitedOfferTimerVornView::SetTextColor(Color color) {
    // The list holds copies of the references and not of the labels, so the colour reaches the
    // labels themselves.
    for (auto& label : {visibleUntilText, remainingTimeText, timerTitleText})
        label->color = color;
}

void ShopPackageRotationCountVornAttributeView::SetFontColor(Color color) {
    turnTitleText->color = color;
    rotationTurnText->color = color;
}

void LoanItemVornView::SetBannerBackgroundImage(const ImageAsset& image) {
    // An asset without a picture leaves the present one in place, where assigning it would blank
    // the banner. The timer icon below follows the same rule.
    if (image.Icon) bannerBackgroundImage->sprite = image.Icon;
}

void LoanItemVornView::SetTimerIcon(const ImageAsset& image) {
    if (image.Icon) timerIconImage->sprite = image.Icon;
}

// The goods

CanvasGroup* ShopPackageItemsSectionVornViewAttribute::Group() const {
    // The group set in the template goes first. The result may still be null, so each caller tests
    // it and does without the fade.
    return targetCanvasGroup ? targetCanvasGroup.Get() : GetNode().Find<CanvasGroup>();
}

void ShopPackageItemsSectionVornViewAttribute::OnCreate() {
    // The goods start invisible, so they do not flash up before their reveal. If a tween already
    // works on the group, such as a fade that PlayShowingAnimation began earlier, the alpha is
    // left to it.
    if (auto* group = Group(); group && !Tween::Moves(*group)) group->alpha = 0;
}

void ShopPackageItemsSectionVornViewAttribute::PlayShowingAnimation() {
    // Ends an earlier run first, or its remaining steps would pop items in the middle of the new
    // reveal.
    StopAllAnimations();
    if (auto* group = Group()) Tween::Fade(*group, 1, scaleDuration / 2);

    // The children are copied into a list of their own, so reversing it changes the order of the
    // reveal but not the order of the nodes in the layout.
    std::vector<Ref<Node>> items;
    for (auto& child : itemsSectionTransform->Children())
        items.push_back(child.get());
    if (iterationDirection == IterationDirection::Decreasing) std::ranges::reverse(items);

    Sequence reveal(*this);
    for (const Ref<Node>& item : items) {
        // Completing the old tween, and not just dropping it, brings the item to its resting
        // place. PopAndJump lands on the position it finds, so an item caught in mid-jump would
        // otherwise settle too high.
        Tween::Kill(*item, /*complete=*/true);
        // All items shrink to nothing at once in this loop, while their pops wait in the sequence,
        // so none is seen before its turn.
        item->rect.scale = {0, 0};
        reveal.Call(item.Get(), [this, item] { PopAndJump(*item); });
        // The wait follows the call, so the first item pops without delay. With a delay of 0.1,
        // three items start at 0, 0.1 and 0.2.
        reveal.AppendWait(delayBetweenItems);
    }
    // Kept so that StopAllAnimations can cancel the steps that have not run yet.
    sequence_ = reveal;
}

// Both tweens start together, each with its own duration. The jump ends where the item already
// stands, so it hops in place, while the OutBack ease carries the scale slightly past
// finalScaleUpFactor before it settles there.
void ShopPackageItemsSectionVornViewAttribute::PopAndJump(Node& item) {
    Tween::Scale(item, {finalScaleUpFactor, finalScaleUpFactor}, scaleDuration).SetEase(Ease::OutBack);
    Tween::Jump(item, item.rect.position, jumpPower, 1, jumpDuration);
}

void ShopPackageItemsSectionVornViewAttribute::StopAllAnimations() {
    // The member is emptied as the old sequence is taken out, so a second call finds nothing left
    // to kill.
    std::exchange(sequence_, {}).Kill();
    Tween::Kill(*itemsSectionTransform);
}

void ShopPackageItemsSectionVornViewAttribute::ResetView() {
    SetActivationState(false);
    // The pending steps refer to the items, so they are cancelled before the items are removed
    // below.
    StopAllAnimations();
    if (auto* group = Group()) {
        // A fade still under way would raise the alpha again after it is set to zero. The zero is
        // also where the fade of the next PlayShowingAnimation begins.
        Tween::Kill(*group);
        group->alpha = 0;
    }
    RemoveChildViews(*itemsSectionTransform);
}

}  // namespace shop
