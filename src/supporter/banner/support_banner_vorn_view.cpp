#include "supporter/banner/support_banner_vorn_view.h"

#include "engine/kernel/template.h"
#include "engine/motion/tween.h"

using namespace engine;

namespace supporter {

using Element = SupportBannerAttributeVornView;
const TypeOf<Element> Element::type{
    "Features.AdvanceSupporter.SupportBannerAttributeVornView",
    {Optional("text", &Element::text), Optional("image", &Element::image), Optional("button", &Element::button)}};
const TypeOf<SupportIdAttributeVornView> SupportIdAttributeVornView::type{
    "Features.AdvanceSupporter.SupportIdAttributeVornView", {Base<Element>()}};
const TypeOf<SupporterNameAttributeVornView> SupporterNameAttributeVornView::type{
    "Features.AdvanceSupporter.SupporterNameAttributeVornView", {Base<Element>()}};
const TypeOf<SupporterAvatarIconAttributeVornView> SupporterAvatarIconAttributeVornView::type{
    "Features.AdvanceSupporter.SupporterAvatarIconAttributeVornView", {Base<Element>()}};
const TypeOf<SupportMottoAttributeVornView> SupportMottoAttributeVornView::type{
    "Features.AdvanceSupporter.SupportMottoAttributeVornView", {Base<Element>()}};
const TypeOf<SupporterTagElementVornView> SupporterTagElementVornView::type{
    "Features.AdvanceSupporter.SupporterTagElementVornView", {Base<Element>()}};
const TypeOf<SupportPurchaseTypeAttributeVornView> SupportPurchaseTypeAttributeVornView::type{
    "Features.AdvanceSupporter.SupportPurchaseTypeAttributeVornView", {Base<Element>()}};
const TypeOf<SupportSubmitTimeAttributeVornView> SupportSubmitTimeAttributeVornView::type{
    "Features.AdvanceSupporter.SupportSubmitTimeAttributeVornView", {Base<Element>()}};
const TypeOf<MentionedPlayerNameElementVornView> MentionedPlayerNameElementVornView::type{
    "Features.AdvanceSupporter.MentionedPlayerNameElementVornView", {Base<Element>()}};
const TypeOf<MentionedPlayerAvatarIconAttributeVornView> MentionedPlayerAvatarIconAttributeVornView::type{
    "Features.AdvanceSupporter.MentionedPlayerAvatarIconAttributeVornView", {Base<Element>()}};
const TypeOf<MentionedPlayerRelationAttributeVornView> MentionedPlayerRelationAttributeVornView::type{
    "Features.AdvanceSupporter.MentionedPlayerRelationAttributeVornView", {Base<Element>()}};
const TypeOf<SupportReportAttributeVornView> SupportReportAttributeVornView::type{
    "Features.AdvanceSupporter.SupportReportAttributeVornView", {Base<Element>()}};
const TypeOf<SupportTypeAttributeVornView> SupportTypeAttributeVornView::type{
    "Features.AdvanceSupporter.SupportTypeAttributeVornView", {Base<Element>()}};
const TypeOf<SupportInfoButtonVornView> SupportInfoButtonVornView::type{
    "Features.AdvanceSupporter.SupportInfoButtonVornView", {Base<Element>()}};
const TypeOf<SupportReactionAdderAttributeVornView> SupportReactionAdderAttributeVornView::type{
    "Features.AdvanceSupporter.SupportReactionAdderAttributeVornView", {Base<Element>()}};
const TypeOf<SupporterSocialMediaIconVornView> SupporterSocialMediaIconVornView::type{
    "Features.AdvanceSupporter.SupporterSocialMediaIconVornView", {Base<Element>()}};
const TypeOf<SupportInfoBannerVornView> SupportInfoBannerVornView::type{
    "Features.AdvanceSupporter.SupportInfoBannerVornView", {Base<Element>()}};
const TypeOf<SupporterSocialMediaAttributeVornView> SupporterSocialMediaAttributeVornView::type{
    "Features.AdvanceSupporter.SupporterSocialMediaAttributeVornView", {Base<Element>()}};
const TypeOf<RepliedSupportAttributeVornView> RepliedSupportAttributeVornView::type{
    "Features.AdvanceSupporter.RepliedSupportAttributeVornView",
    {Base<Element>(), Optional("moreImage", &RepliedSupportAttributeVornView::moreImage)}};
const TypeOf<SupportBannerVornView> SupportBannerVornView::type{
    "Features.AdvanceSupporter.SupportBannerVornView",
    {Field("backgroundImage", &SupportBannerVornView::backgroundImage),
     Optional("bottomSectionImage", &SupportBannerVornView::bottomSectionImage)}};

void Element::SetOnClickAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

Task<> Element::ShowAsset(RemoteAssetContainer container, std::string identifier) {
    image->sprite = container.GetDefault();
    auto asset = container.GetAsset(identifier);
    if (const Sprite sprite = co_await asset) image->sprite = sprite;
}

void RepliedSupportAttributeVornView::SetIntractable(bool isIntractable) {
    Element::SetIntractable(isIntractable);
    if (moreImage) moreImage->SetActive(isIntractable);
}

void SupporterSocialMediaAttributeVornView::AddSocialMedia(Sprite icon, Callback<void()> onClick) {
    auto& view = Templates::Build<SupporterSocialMediaIconVornView>(GetNode());
    view.GetNode().name = icon.name;
    view.image->sprite = std::move(icon);
    view.SetOnClickAction(std::move(onClick));
}

void SupportBannerVornView::ResetElementsView() {
    for (auto* element : GetNode().FindAll<Element>())
        element->SetActivationState(false);
}

void SupportBannerVornView::Hide() {
    Group().alpha = 0;
    Group().blocks_touches = false;
}

void SupportBannerVornView::FadeIn() {
    Group().alpha = 0;
    Group().blocks_touches = true;
    Tween::Fade(Group(), 1, kFadeSeconds).SetEase(Ease::OutExpo);
}

void SupportBannerVornView::FadeOut() {
    Tween::Kill(Group());
    Group().blocks_touches = false;
    Tween::Fade(Group(), 0, kFadeSeconds).SetEase(Ease::OutExpo);
    GetNode().Destroy(kFadeSeconds);
}

}  // namespace supporter
