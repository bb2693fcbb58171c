/*
 * Holds the view side of a banner: the elements, which share one base class with a text, a picture
 * and a button, and the banner that contains them. The element classes differ mainly in their
 * type, by which a banner finds the right one. ResetElementsView hides them all, and whoever fills
 * the banner then shows those that it needs. Hide, FadeIn and FadeOut work on the banner's canvas
 * group as a whole and leave the elements alone.
 */
#include "supporter/banner/support_banner_vorn_view.h"

#include "engine/kernel/template.h"
#include "engine/motion/tween.h"

using namespace engine;

namespace supporter {

// All three parts are optional because no element has to have them all. The methods use a part
// without checking for it, so an element may only be given an action if its template names a
// button, and a picture if it names an image.
const TypeOf<SupportBannerAttributeVornView> SupportBannerAttributeVornView::type{
    "Features.AdvanceSupporter.SupportBannerAttributeVornView",
    {Optional("text", &SupportBannerAttributeVornView::text), Optional("image", &SupportBannerAttributeVornView::image),
     Optional("button", &SupportBannerAttributeVornView::button)}};
// This class and those like it below add no fields. Their own type is what lets
// RetrieveAttributeView tell one element from another.
const TypeOf<SupportIdAttributeVornView> SupportIdAttributeVornView::type{
    "Features.AdvanceSupporter.SupportIdAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupporterNameAttributeVornView> SupporterNameAttributeVornView::type{
    "Features.AdvanceSupporter.SupporterNameAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupporterAvatarIconAttributeVornView> SupporterAvatarIconAttributeVornView::type{
    "Features.AdvanceSupporter.SupporterAvatarIconAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportMottoAttributeVornView> SupportMottoAttributeVornView::type{
    "Features.AdvanceSupporter.SupportMottoAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupporterTagElementVornView> SupporterTagElementVornView::type{
    "Features.AdvanceSupporter.SupporterTagElementVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportPurchaseTypeAttributeVornView> SupportPurchaseTypeAttributeVornView::type{
    "Features.AdvanceSupporter.SupportPurchaseTypeAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportSubmitTimeAttributeVornView> SupportSubmitTimeAttributeVornView::type{
    "Features.AdvanceSupporter.SupportSubmitTimeAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<MentionedPlayerNameElementVornView> MentionedPlayerNameElementVornView::type{
    "Features.AdvanceSupporter.MentionedPlayerNameElementVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<MentionedPlayerAvatarIconAttributeVornView> MentionedPlayerAvatarIconAttributeVornView::type{
    "Features.AdvanceSupporter.MentionedPlayerAvatarIconAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<MentionedPlayerRelationAttributeVornView> MentionedPlayerRelationAttributeVornView::type{
    "Features.AdvanceSupporter.MentionedPlayerRelationAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportReportAttributeVornView> SupportReportAttributeVornView::type{
    "Features.AdvanceSupporter.SupportReportAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportTypeAttributeVornView> SupportTypeAttributeVornView::type{
    "Features.AdvanceSupporter.SupportTypeAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportInfoButtonVornView> SupportInfoButtonVornView::type{
    "Features.AdvanceSupporter.SupportInfoButtonVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportReactionAdderAttributeVornView> SupportReactionAdderAttributeVornView::type{
    "Features.AdvanceSupporter.SupportReactionAdderAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupporterSocialMediaIconVornView> SupporterSocialMediaIconVornView::type{
    "Features.AdvanceSupporter.SupporterSocialMediaIconVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportInfoBannerVornView> SupportInfoBannerVornView::type{
    "Features.AdvanceSupporter.SupportInfoBannerVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupporterSocialMediaAttributeVornView> SupporterSocialMediaAttributeVornView::type{
    "Features.AdvanceSupporter.SupporterSocialMediaAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
// The base entry brings in text, image and button, so only the additional field is listed.
const TypeOf<RepliedSupportAttributeVornView> RepliedSupportAttributeVornView::type{
    "Features.AdvanceSupporter.RepliedSupportAttributeVornView",
    {Base<SupportBannerAttributeVornView>(), Optional("moreImage", &RepliedSupportAttributeVornView::moreImage)}};
// The background is required and used without a check. The bottom section is optional, so code
// that touches it has to test it first unless the style is known to have one.
const TypeOf<SupportBannerVornView> SupportBannerVornView::type{
    "Features.AdvanceSupporter.SupportBannerVornView",
    {Field("backgroundImage", &SupportBannerVornView::backgroundImage),
     Optional("bottomSectionImage", &SupportBannerVornView::bottomSectionImage)}};

// Clearing first keeps a single action per button. Without it, an element that is set up twice
// would run both actions on one tap.
void SupportBannerAttributeVornView::SetOnClickAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

// Container and identifier are copies, because callers start this task and forget it, and their
// own values may be gone when the picture arrives.
Task<> SupportBannerAttributeVornView::ShowAsset(RemoteAssetContainer container, std::string identifier) {
    image->sprite = container.GetDefault();
    // An empty sprite leaves the default from the line above in place.
    if (const Sprite sprite = co_await container.GetAsset(identifier)) image->sprite = sprite;
}

// The extra picture goes along with the button: it shows only while a tap does something.
// Templates may leave it out.
void RepliedSupportAttributeVornView::SetIntractable(bool isIntractable) {
    SupportBannerAttributeVornView::SetIntractable(isIntractable);
    if (moreImage) moreImage->SetActive(isIntractable);
}

// Each call adds one more icon below this element and never removes earlier ones, so calling it
// twice for one link gives two icons.
void SupporterSocialMediaAttributeVornView::AddSocialMedia(Sprite icon, Callback<void()> onClick) {
    auto& view = Templates::Build<SupporterSocialMediaIconVornView>(GetNode());
    // The name has to be read before the next line moves the sprite away.
    view.GetNode().name = icon.name;
    view.image->sprite = std::move(icon);
    view.SetOnClickAction(std::move(onClick));
}

// Covers every element below the banner, whatever its class. It has to run before the elements are
// filled, since it would hide those already shown.
void SupportBannerVornView::ResetElementsView() {
    for (auto* element : GetNode().FindAll<SupportBannerAttributeVornView>())
        element->SetActivationState(false);
}

void SupportBannerVornView::Hide() {
    Group().alpha = 0;
    Group().blocks_touches = false;
}

// Sets the alpha to 0 itself, so it also works without an earlier Hide. Touches are accepted from
// the start of the fade, not from its end.
void SupportBannerVornView::FadeIn() {
    Group().alpha = 0;
    Group().blocks_touches = true;
    Tween::Fade(Group(), 1, kFadeSeconds).SetEase(Ease::OutExpo);
}

// A fade that is still running is stopped first, or two tweens would pull the alpha in different
// directions. Touches end at once, so a banner that is on its way out can't be tapped.
void SupportBannerVornView::FadeOut() {
    Tween::Kill(Group());
    Group().blocks_touches = false;
    Tween::Fade(Group(), 0, kFadeSeconds).SetEase(Ease::OutExpo);
    // The delay equals the length of the fade, 1 second. It is set on the node and not as the
    // tween's ending, so the banner goes even if the tween is stopped.
    GetNode().Destroy(kFadeSeconds);
}

}  // namespace supporter
