/*
 * Draws the round light and fills a reward's view with its picture and texts. ApplyVisual picks a
 * Show overload by the kind of asset; each ends up in either the icon or the skeleton and switches
 * the other off, so one picture shows at a time. The methods use their node and graphic references
 * without checking them, and nothing here assigns these but the type tables that bind them by
 * name. ResetView brings a new view to its dark, unlabelled state before anything is shown on it.
 */
#include "rewards/receiver/view/reward_item_views.h"

#include "engine/view/brush.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace rewards {

const TypeOf<RewardGlow> RewardGlow::type{"Features.RewardReceiver.RewardGlow", {Base<Graphic>()}};

// Private members can be listed because the initializer of a static member has the access rights
// of its class. A new reference has to be added here as well as in the class.
const TypeOf<VornRewardItemView> VornRewardItemView::type{
    "Features.RewardReceiver.VornRewardItemView",
    {Field("canvasGroup", &VornRewardItemView::canvasGroup), Field("icon", &VornRewardItemView::icon),
     Field("skeleton", &VornRewardItemView::skeleton), Field("loanRoot", &VornRewardItemView::loanRoot),
     Field("loanText", &VornRewardItemView::loanText), Field("sunburstLayerOne", &VornRewardItemView::sunburstLayerOne),
     Field("sunburstLayerTwo", &VornRewardItemView::sunburstLayerTwo),
     Field("centerGlow", &VornRewardItemView::centerGlow), Field("highlightBurst", &VornRewardItemView::highlightBurst),
     Field("sunburstGlow", &VornRewardItemView::sunburstGlow),
     Field("highlightBurstGlow", &VornRewardItemView::highlightBurstGlow)}};

// The base entry brings in the shared fields, so only the amount label is added.
const TypeOf<VornCurrencyRewardItemView> VornCurrencyRewardItemView::type{
    "Features.RewardReceiver.VornCurrencyRewardItemView",
    {Base<VornRewardItemView>(), Field("amountText", &VornCurrencyRewardItemView::amountText)}};

const TypeOf<VornAssetRewardItemView> VornAssetRewardItemView::type{"Features.RewardReceiver.VornAssetRewardItemView",
                                                                    {Base<VornRewardItemView>()}};

const TypeOf<VornSupporterRewardItemView> VornSupporterRewardItemView::type{
    "Features.RewardReceiver.VornSupporterRewardItemView",
    {Base<VornRewardItemView>(), Field("tierRoot", &VornSupporterRewardItemView::tierRoot),
     Field("tierText", &VornSupporterRewardItemView::tierText)}};

/// The light is rastered once for each colour and softness; its radius and intensity only scale and fade that picture.
void RewardGlow::Draw(Painter& painter) {
    // The intensity at which the light is opaque: 1 draws it at half strength, 2 and more at full
    // strength.
    constexpr double kFullIntensity = 2;
    constexpr int kStops = 12;
    if (intensity <= 0) return;
    const Area area = GetNode().rect.Local();
    painter.Save();
    // The rastered light reaches half the node's width, so a radius of 0.5 scales it by 1 and a
    // radius of 1 by 2.
    painter.Transform(Affine::Scale({2 * radius, 2 * radius}));
    painter.Fade(std::min(1.0, intensity / kFullIntensity));
    // Colour and softness are baked into the picture, so both belong in the key. Anything else
    // that is drawn into it must join them, or a stale picture would be reused.
    painter.Cached(fmt::format("reward glow:{}{}", color.Text(), softness), area, 0, [&](cairo_t* c) {
        const double middle = area.w / 2;
        cairo_pattern_t* light = cairo_pattern_create_radial(middle, middle, 0, middle, middle, middle);
        // Cairo blends linearly between stops, so 13 of them follow the curve closely. With a
        // softness of 2, the alpha factor is 1 in the middle, 0.75 squared or about 0.56 halfway,
        // and 0 at the edge.
        for (int stop = 0; stop <= kStops; ++stop) {
            const double way = double(stop) / kStops;
            cairo_pattern_add_color_stop_rgba(light, way, color.r, color.g, color.b,
                                              color.a * std::pow(1 - way * way, softness));
        }
        cairo_set_source(c, light);
        cairo_paint(c);
        // The context holds its own reference to its source, so this gives up only the one made
        // here.
        cairo_pattern_destroy(light);
    });
    painter.Restore();
}

// Each kind of asset needs a Show overload; without one, the visit doesn't compile.
void VornRewardItemView::ApplyVisual(const RewardVisualData& visual) {
    std::visit([this](auto& asset) { Show(asset); }, visual.Asset);
}

// An empty sprite leaves the present picture in place, so a download that brought nothing does no
// damage.
Task<> VornRewardItemView::ReplaceWithLatePicture(Task<Sprite> picture) {
    const Sprite sprite = co_await picture;
    if (sprite) Show(SpriteRewardVisualAsset{sprite});
}

// Switches the skeleton off and the icon on before handing it out, so a caller only has to fill
// it.
Image& VornRewardItemView::UseIcon() {
    skeleton->GetNode().SetActive(false);
    icon->GetNode().SetActive(true);
    return *icon;
}

SkeletonGraphic& VornRewardItemView::UseSkeleton() {
    icon->GetNode().SetActive(false);
    skeleton->GetNode().SetActive(true);
    return *skeleton;
}

void VornRewardItemView::Show(const SpriteRewardVisualAsset& asset) {
    // A view can be shown twice, first with its early visual and again with a late picture. A
    // sticker from the first time is cancelled before the new sprite is set.
    inventory::StickerView::CancelSticker(*icon);
    UseIcon().sprite = asset.Sprite;
}

void VornRewardItemView::Show(const SpineRewardVisualAsset& asset) {
    inventory::StickerView::CancelSticker(*skeleton);
    UseSkeleton().SetData(asset.SkeletonDataAsset, asset.StartingAnimation);
}

void VornRewardItemView::Show(const StickerRewardVisualAsset& asset) {
    // Picture stickers go on the icon, all other kinds on the skeleton. The cast gives both
    // branches the common type Graphic, which the conditional needs.
    const bool isPicture = inventory::StickerView::KindOf(asset.StickerId) == assets::StickerKind::Picture;
    inventory::StickerView::SetSticker(isPicture ? static_cast<Graphic&>(UseIcon()) : UseSkeleton(), asset.StickerId);
}

void VornRewardItemView::Show(const HandRewardVisualAsset& asset) {
    inventory::HandPreviewView::SetHandPreview(UseSkeleton(), asset.HandId);
}

void VornRewardItemView::Show(const EmoteCouponRewardVisualAsset& asset) {
    inventory::EmoteArt::SetEmoteCoupon(UseIcon(), asset.EmoteId);
}

// An empty text hides the whole loan sign, not just its label.
void VornRewardItemView::ShowLoanText(const std::string& text) {
    loanRoot->SetActive(!text.empty());
    loanText->SetText(text);
}

// Only the alpha is cleared, so the lights keep the tint their template gave them and can be faded
// in later.
void VornRewardItemView::ResetView() {
    loanRoot->SetActive(false);
    for (auto& effect : {sunburstLayerOne, sunburstLayerTwo, centerGlow, highlightBurst})
        effect->color.a = 0;
}

void VornCurrencyRewardItemView::ShowAmount(std::int64_t amount) { amountText->SetText(ui::NumberText(amount)); }

// As with the loan, an empty label hides the sign around it.
void VornSupporterRewardItemView::ShowSupporterTier(const std::string& tierLabel) {
    tierRoot->SetActive(!tierLabel.empty());
    tierText->SetText(tierLabel);
}

// The base part must be called explicitly, or the loan sign and the lights would keep the
// template's state.
void VornSupporterRewardItemView::ResetView() {
    VornRewardItemView::ResetView();
    tierRoot->SetActive(false);
}

}  // namespace rewards
