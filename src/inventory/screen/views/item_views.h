#pragma once
#include "engine/view/button.h"
#include "engine/view/scroll_view.h"
#include "engine/view/toggle.h"
#include "inventory/screen/views/item_art_view.h"
#include "inventory/screen/views/item_countdown_view.h"
#include "inventory/screen/views/view_components.h"

namespace inventory {

/// What one view of any tab shows.
struct ItemViewData {
    int ViewIndex = 0;  // its place in the presenter's list
    ItemKind Kind = ItemKind::Sticker;
    std::string Slug;
    ItemArt Art;
    bool IsPinned = false;
    ItemExpiry Expiry;
    TimerVisual Timer;
    std::optional<int> Quantity;   // of a coupon
    std::string SubTab, Category;  // of a decorative item: its sort, and the name of that
    bool IsPlusSlot = false;
};

/// The picture, quantity and countdown of an item: what list views, pins and the ghost have in common.
class ItemFace final : public engine::Component {
public:
    static const engine::TypeOf<ItemFace> type;
    void Draw(const ItemViewData& item, ItemArtView::Frames frames = ItemArtView::Frames::All);

    engine::Ref<ItemArtView> art;
    engine::Ref<engine::Label> quantityLabel;
    engine::Ref<ItemCountdownView> countdown;
};

class ItemView : public engine::Component {
public:
    void Render(ItemViewData viewData);
    /// Empty before the first Render.
    const std::optional<ItemViewData>& Model() const { return model_; }
    double spawnDelay = 0;  // of its entrance

protected:
    virtual void Draw() = 0;
    void PlayEntrance();

private:
    std::optional<ItemViewData> model_;
};

/// The controls of a list view.
class ItemLook final : public engine::Component {
public:
    static const engine::TypeOf<ItemLook> type;
    engine::Ref<ItemFace> face;
    engine::Ref<CanvasGroupFader> selectedState;
    engine::Ref<engine::Toggle> toggle;
    engine::Ref<engine::Button> useButton;
    engine::Ref<IdleMotion> idleAnimation;
};

/// An item in a page's grid. It is an empty cell until it scrolls into view, so a long list costs little.
class ListItemVornView final : public ItemView {
public:
    void SetVisible(bool isVisible);
    bool IsVisible() const { return look_ && look_->GetNode().ActiveSelf(); }
    /// Deselects it without an event.
    void ResetVisuals();
    /// A table item wobbles and can be selected only in edit mode.
    void EditMode(bool editIsOn, double delay = 0);
    void OnStart() override;

    engine::Ref<engine::ToggleGroup> toggleGroup;
    engine::Event<const ItemViewData&> UseRequested;
    engine::Event<const ItemViewData&, bool> SelectionChanged;

private:
    void Draw() override;
    void BuildLook();
    void ToggleChanged(bool isOn);
    void UseClicked();
    void ApplyEditMode();

    engine::Ref<ItemLook> look_;
    std::optional<double> editDelay_;  // set in edit mode
    std::optional<double> startedAt_;
};

/// Lets only the list views in the viewport show their looks.
class StickerPanelViewOptimization final : public engine::Component {
public:
    static const engine::TypeOf<StickerPanelViewOptimization> type;
    void OnEnable() override;

    engine::Ref<engine::ScrollView> contentScrollRect;

private:
    void UpdateVisibleStickers();
};

/// A slot at the top of a page.
class PinView : public ItemView {
public:
    static const engine::TypeOf<PinView> type;
    void OnStart() override { PlayEntrance(); }

    engine::Ref<ItemFace> face;

protected:
    void Draw() override;
};

/// The slot of a coupon or a sticker, on which the ghost is dropped.
class SwapPinVornView final : public PinView {
public:
    static const engine::TypeOf<SwapPinVornView> type;
    enum class Highlight { Off, Near, Full };
    void EditMode(bool editIsOn, double delay = 0);
    void SetHighlight(Highlight highlight);

    engine::Ref<engine::Node> lightFrame;
    engine::Ref<IdleMotion> idleAnimation;
    engine::Ref<IdleMotion> glowFrame;
    engine::Ref<CanvasGroupFader> groupFader;

private:
    Highlight highlight_ = Highlight::Off;
};

/// What is worn of one sort. A tap on it lists the others of that sort.
class DecorativePinItemVornView final : public PinView {
public:
    static const engine::TypeOf<DecorativePinItemVornView> type;
    void Preview(const ItemArt& art);
    void EndPreview();
    void SetFocused(bool isFocused);

    engine::Ref<engine::Button> focusButton;
    engine::Ref<CanvasGroupFader> selectedCategory;
    engine::Ref<CanvasGroupFader> iconCanvasGroup;
    engine::Ref<engine::Label> categoryName;
    engine::Ref<IdleMotion> editModeAnimation;
    double iconHideAlpha = 0.7;

private:
    void Draw() override;
};

/// The table item of one day, or the slot that adds one.
class TablePinItemVornView final : public PinView {
public:
    static const engine::TypeOf<TablePinItemVornView> type;
    void OnCreate() override;

    engine::Ref<engine::Toggle> addToggle;
    engine::Ref<engine::Button> removeButton;
    engine::Ref<engine::Label> label;

private:
    void Draw() override;
    void PlayPress();
};

}  // namespace inventory
