/*
 * Draws inventory items in two forms: grid cells, whose controls are built when the cell is first
 * made visible, and pins, which draw straight on their own face. Render stores the tab's record
 * and calls DrawNewItem, which names the node and reaches the view's own Draw. In a cell, toggle
 * and button clicks update its look, then go out as SelectionChanged and UseRequested for the
 * page. Until a cell's look is built, look_ is null and Draw does nothing, so the stored record is
 * what BuildLook draws later. A pass over the grid after layout decides which cells show their
 * look.
 */
#include "inventory/screen/views/item_views.h"

#include "engine/kernel/template.h"
#include "engine/view/canvas.h"
#include "engine/view/layout.h"
#include "foundation/util/log.h"

using namespace engine;

namespace inventory {

const TypeOf<ItemFace> ItemFace::type{"Features.Inventory.Framework.Views.Item.ItemFace",
                                      {Field("art", &ItemFace::art), Field("quantityLabel", &ItemFace::quantityLabel),
                                       Field("countdown", &ItemFace::countdown)}};

void ItemFace::Draw(const ItemViewData& item, Frames frames) {
    art->Draw(item.Art, frames);
    countdown->Begin(item.Expiry, item.Timer);
}

void ItemFace::Draw(const CouponViewData& coupon, Frames frames) {
    // The cast picks the overload for plain items; without it this call would pick itself and
    // recurse without end.
    Draw(static_cast<const ItemViewData&>(coupon), frames);
    quantityLabel->GetNode().Parent()->SetActive(true);
    quantityLabel->SetText(fmt::format("X{}", coupon.Quantity));
    constexpr double kNotOwnedAlpha = 0.4;
    // Set on every draw, so a face that showed 0 coupons at alpha 0.4 returns to 1 when its item
    // is drawn again with 3.
    art->GetNode().Find<CanvasGroup>()->alpha = coupon.Quantity > 0 ? 1 : kNotOwnedAlpha;
}

void ItemVornView::DrawNewItem() {
    // Needs a stored record, which Render sets just before calling this. A slug "cat" names the
    // node "Pin_cat" or "Item_cat"; an empty slug, as in the plus slot, keeps the node's name.
    const ItemViewData& item = *Shown();
    if (!item.Slug.empty()) GetNode().name = (item.IsPinned ? "Pin_" : "Item_") + item.Slug;
    Draw();
}

void ItemVornView::PlayEntrance() {
    constexpr double kSeconds = 0.2;
    // Zeroed at once, not when the tween starts, so the view stays unseen while spawnDelay runs.
    GetNode().rect.scale = {0, 0};
    Tween::Scale(GetNode(), {1, 1}, kSeconds).SetDelay(spawnDelay).SetEase(Ease::OutBack);
}

// List views

const TypeOf<ItemLook> ItemLook::type{"Features.Inventory.Framework.Views.Item.ItemLook",
                                      {Field("face", &ItemLook::face), Field("selectedState", &ItemLook::selectedState),
                                       Field("toggle", &ItemLook::toggle), Field("useButton", &ItemLook::useButton),
                                       Field("idleAnimation", &ItemLook::idleAnimation)}};

void ListItemVornView::OnStart() { startedAt_ = Loop::Get().real.now; }

void ListItemVornView::SetVisible(bool isVisible) {
    if (look_) {
        // Set, unlike the SetSilently in ResetVisuals, reports the change, so a selected cell that
        // scrolls out tells its page that the selection ended. The ResetVisuals below then cuts
        // short the fade that ToggleChanged started. Showing the cell again needs no redraw,
        // because Draw keeps a hidden look up to date too.
        if (!isVisible) look_->toggle->Set(false);
        look_->GetNode().SetActive(isVisible);
        if (!isVisible) ResetVisuals();
    } else if (isVisible && Shown()) {
        BuildLook();
    }
}

void ListItemVornView::BuildLook() {
    constexpr double kEntranceWindow = 0.3;  // cells that scroll in later are simply there
    look_ = &Templates::Build<ItemLook>(GetNode());
    look_->face->countdown->itemRoot = &GetNode();
    look_->toggle->group = toggleGroup;
    look_->toggle->changed.Add(this, &ListItemVornView::ToggleChanged);
    look_->useButton->clicked.Add(this, &ListItemVornView::UseClicked);
    Draw();
    // A cell that started at 10.0 s plays its entrance if its look is built at 10.2 s, but not at
    // 10.5 s. One whose OnStart has not run yet counts as new.
    if (!startedAt_ || Loop::Get().real.now - *startedAt_ < kEntranceWindow) PlayEntrance();
}

void ListItemVornView::Draw() {
    if (!look_) return;
    ResetVisuals();
    DrawOn(*look_->face, ItemFace::Frames::FirstOnly);
}

// Since no event goes out, a caller whose page must react has to see to that itself, as
// PageView::ClearSelection does with the overlay.
void ListItemVornView::ResetVisuals() {
    if (!look_) return;
    look_->toggle->SetSilently(false);
    look_->selectedState->HideInstant();
    look_->face->countdown->SetSelected(false);
    look_->face->art->spineIcon->Pause();
}

// The animated icon is paused when the fade-out ends, not when it begins, so it doesn't freeze in
// plain sight. The event goes out last, when the cell's own state has already changed.
void ListItemVornView::ToggleChanged(bool isOn) {
    look_->face->countdown->SetSelected(isOn);
    if (isOn)
        ShowSelected();
    else
        look_->selectedState->FadeOut({this, [this] { look_->face->art->spineIcon->Pause(); }});
    SelectionChanged.Raise(*this, isOn);
}

void ListItemVornView::UseClicked() {
    if (!look_->toggle->On()) return;  // its button is fading out
    // This ends the selection silently, so pages take UseRequested as its end and fade their
    // overlay there.
    ResetVisuals();
    UseRequested.Raise(*this);
}

// The grid draws art with FirstOnly; selecting draws it again without that limit, and the pauses
// in ToggleChanged and ResetVisuals stop it. A broken sticker is not redrawn, which keeps its
// warning sign.
void StickerItemVornView::ShowSelected() {
    ListItemVornView::ShowSelected();
    foundation::LogInfo("[StickerSelection] Selected inventory sticker '{}'.", Model()->Slug);
    if (!IsBroken()) look_->face->art->Draw(Model()->Art);
}

void TableItemVornView::EditMode(bool editIsOn, double delay) {
    // The delay is kept for cells whose look isn't built yet: BuildLook calls Draw, which applies
    // it. Edit mode is told by the optional being set, so a delay of 0 still counts as on.
    editDelay_ = editIsOn ? std::optional(delay) : std::nullopt;
    if (!editIsOn) ResetVisuals();
    ApplyEditMode();
}

void TableItemVornView::Draw() {
    ListItemVornView::Draw();
    ApplyEditMode();
}

void TableItemVornView::ApplyEditMode() {
    if (!look_) return;
    look_->toggle->interactable = editDelay_.has_value();
    if (editDelay_)
        look_->idleAnimation->Restart(*editDelay_);
    else
        look_->idleAnimation->Rewind();
}

const TypeOf<StickerPanelViewOptimization> StickerPanelViewOptimization::type{
    "Features.Inventory.Framework.Views.Optimizers.StickerPanelViewOptimization",
    {Field("contentScrollRect", &StickerPanelViewOptimization::contentScrollRect)}};

void StickerPanelViewOptimization::OnEnable() {
    // Waits for layout to settle, because the pass reads the positions and sizes of cells.
    Layout::settled.Add(&WhileEnabled(), [this] { UpdateVisibleStickers(); });
}

// Shows at most four more cells in a pass, to spread the cost of building looks; hiding has no
// limit. If six cells come into view at once, four are shown and two wait for a later pass.
void StickerPanelViewOptimization::UpdateVisibleStickers() {
    constexpr int kMostShownInAFrame = 4;
    const Node& content = *contentScrollRect->content;
    const Node& viewport = contentScrollRect->GetNode();
    const double offset = content.rect.LocalPosition().y;
    int shown = 0;
    for (auto& cell : content.Children()) {
        auto* view = cell->Active() ? cell->Find<ListItemVornView>() : nullptr;
        if (!view || !view->Shown()) continue;
        // With the content scrolled by 300, a cell at y -350 has its centre at -50. The x is fixed
        // at 0, so the test below depends on height alone. Growing the area by the cell's height
        // lets a cell in before its centre reaches the edge.
        const Vec2 centre{0, cell->rect.LocalPosition().y + offset};
        const bool isInViewport = viewport.rect.Local().Grown(cell->rect.Size().y).Contains(centre);
        // The order matters: a cell already in the right state is skipped before the counter
        // moves, so it uses up none of the four.
        if (isInViewport == view->IsVisible() || (isInViewport && ++shown > kMostShownInAFrame)) continue;
        Guarded("an inventory item's look", [&] { view->SetVisible(isInViewport); });
    }
}

// Pins

const TypeOf<PinView> PinView::type{"Features.Inventory.Framework.Views.Item.PinView", {Field("face", &PinView::face)}};

const TypeOf<SwapPinVornView> SwapPinVornView::type{
    "Features.Inventory.Framework.Views.Item.SwapPinVornView",
    {Base<PinView>(), Field("lightFrame", &SwapPinVornView::lightFrame),
     Field("idleAnimation", &SwapPinVornView::idleAnimation), Field("glowFrame", &SwapPinVornView::glowFrame)}};

const TypeOf<CouponPinItemVornView> CouponPinItemVornView::type{
    "Features.Inventory.Framework.Views.Item.CouponPinItemVornView", {Base<SwapPinVornView>()}};

const TypeOf<StickerPinItemVornView> StickerPinItemVornView::type{
    "Features.Inventory.Framework.Views.Item.StickerPinItemVornView",
    {Base<SwapPinVornView>(), Field("groupFader", &StickerPinItemVornView::groupFader)}};

void SwapPinVornView::EditMode(bool editIsOn, double delay) {
    if (editIsOn)
        idleAnimation->Restart(delay);
    else
        idleAnimation->Rewind();
}

void SwapPinVornView::SetHighlight(Highlight highlight) {
    // A drag sets the highlight again with every move; acting on changes alone keeps the glow from
    // restarting each time.
    if (std::exchange(highlight_, highlight) != highlight) ShowHighlight(highlight);
}

// Near lights the frame, Full adds the glow, and Off clears both. The glow's node is switched on
// before its motion restarts.
void SwapPinVornView::ShowHighlight(Highlight highlight) {
    lightFrame->SetActive(highlight != Highlight::Off);
    glowFrame->GetNode().SetActive(highlight == Highlight::Full);
    if (highlight == Highlight::Full)
        glowFrame->Restart();
    else
        glowFrame->Rewind();
}

void StickerPinItemVornView::ShowHighlight(Highlight highlight) {
    SwapPinVornView::ShowHighlight(highlight);
    if (highlight == Highlight::Full)
        groupFader->FadeOut();
    else
        groupFader->FadeIn();
}

const TypeOf<DecorativePinItemVornView> DecorativePinItemVornView::type{
    "Features.Inventory.Framework.Views.Item.DecorativePinItemVornView",
    {Base<PinView>(), Field("focusButton", &DecorativePinItemVornView::focusButton),
     Field("selectedCategory", &DecorativePinItemVornView::selectedCategory),
     Field("iconCanvasGroup", &DecorativePinItemVornView::iconCanvasGroup),
     Field("categoryName", &DecorativePinItemVornView::categoryName),
     Field("editModeAnimation", &DecorativePinItemVornView::editModeAnimation),
     Field("iconHideAlpha", &DecorativePinItemVornView::iconHideAlpha)}};

void DecorativePinItemVornView::Draw() {
    PinView::Draw();
    categoryName->SetText(Model()->Category);
}

// Draws over the face without touching the stored record, which is how EndPreview can bring back
// the pin's own art.
void DecorativePinItemVornView::Preview(const ItemArt& art) {
    face->art->Draw(art);
    editModeAnimation->Restart();
}

void DecorativePinItemVornView::EndPreview() {
    face->art->Draw(Model()->Art);
    editModeAnimation->Rewind();
}

void DecorativePinItemVornView::SetFocused(bool isFocused) {
    // Any preview ends first, so moving the focus can't leave another item's art in the pin. With
    // the default iconHideAlpha, an unfocused icon rests at 0.7 and a focused one at 1.
    EndPreview();
    selectedCategory->HideInstant(isFocused ? 1 : 0);
    iconCanvasGroup->HideInstant(isFocused ? 1 : iconHideAlpha);
}

const TypeOf<TablePinItemVornView> TablePinItemVornView::type{
    "Features.Inventory.Framework.Views.Item.TablePinItemVornView",
    {Base<PinView>(), Field("addToggle", &TablePinItemVornView::addToggle),
     Field("removeButton", &TablePinItemVornView::removeButton), Field("label", &TablePinItemVornView::label)}};

void TablePinItemVornView::OnCreate() {
    addToggle->changed.Add(this, [this](bool) { PlayPress(); });
}

void TablePinItemVornView::Draw() {
    const bool isPlusSlot = Model()->IsPlusSlot;
    // The day comes from the node's place among its siblings: index 0 shows day 1. Pins must
    // therefore stand in day order, and in their final place, before they are drawn.
    label->SetKey("inventory.day", {std::to_string(GetNode().Index() + 1)});
    addToggle->GetNode().SetActive(isPlusSlot);
    removeButton->GetNode().SetActive(!isPlusSlot);
    face->GetNode().SetActive(!isPlusSlot);
    if (!isPlusSlot) PinView::Draw();
}

void TablePinItemVornView::PlayPress() {
    constexpr double kPressedScale = 0.85, kDownSeconds = 0.08, kUpSeconds = 0.4;
    Node& button = addToggle->GetNode();
    // A press during the last animation would otherwise start from a half-way scale. A full run
    // takes 0.48 s: 0.08 down and 0.4 back.
    Tween::Kill(button);
    button.rect.scale = {1, 1};
    Sequence(button)
        .Append(Tween::Scale(button, {kPressedScale, kPressedScale}, kDownSeconds).SetEase(Ease::InQuad))
        .Append(Tween::Scale(button, {1, 1}, kUpSeconds).SetEase(Ease::OutElastic));
}

}  // namespace inventory
