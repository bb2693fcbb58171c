#pragma once
#include "engine/view/button.h"
#include "engine/view/scroll_view.h"
#include "engine/view/toggle.h"
#include "inventory/screen/views/item_art_view.h"
#include "inventory/screen/views/item_countdown_view.h"
#include "inventory/screen/views/view_components.h"

namespace inventory {

/// What every view of an item shows.
struct ItemViewData {
    int ViewIndex = 0;  // its place in the presenter's list
    std::string Slug;
    ItemArt Art;
    bool IsPinned = false;
    ItemExpiry Expiry;
    TimerVisual Timer;
};

struct CouponViewData : ItemViewData {
    int Quantity = 0;
};

struct StickerViewData : ItemViewData {};

struct DecorativeViewData : ItemViewData {
    std::string SubTab;    // its sort
    std::string Category;  // the name of that
};

struct TableItemViewData : ItemViewData {
    bool IsPlusSlot = false;  // the slot that adds one
};

/// An entry in a row of chosen items.
struct SelectedViewData {
    engine::Sprite Icon;
    int Priority = 0;
    engine::Callback<void()> OnSelectedClicked;
};

/// The picture, quantity and countdown of an item: what list views, pins and the ghost have in common.
class ItemFace final : public engine::Component {
public:
    static const engine::TypeOf<ItemFace> type;
    using Frames = ItemArtView::Frames;
    void Draw(const ItemViewData& item, Frames frames = Frames::All);
    void Draw(const CouponViewData& coupon, Frames frames = Frames::All);

    engine::Ref<ItemArtView> art;
    engine::Ref<engine::Label> quantityLabel;
    engine::Ref<ItemCountdownView> countdown;
};

/// What the views of all tabs have in common.
class ItemVornView : public engine::Component {
public:
    /// Null before the first Render.
    virtual const ItemViewData* Shown() const = 0;
    /// Draws the item on this view's face, or on the ghost's.
    virtual void DrawOn(ItemFace& face, ItemFace::Frames frames) const = 0;
    double spawnDelay = 0;  // of its entrance

protected:
    virtual void Draw() = 0;
    void DrawNewItem();
    void PlayEntrance();
};

/// A view as its presenter knows it. Data is the record of the tab.
template <class Data> class ItemView {
public:
    virtual ~ItemView() = default;
    virtual void Render(Data viewData) = 0;
    /// Empty before the first Render.
    const std::optional<Data>& Model() const { return model_; }

protected:
    std::optional<Data> model_;
};

/// Makes a list view or a pin, `Base`, a view of one tab.
template <class Data, class Base> class ItemViewOf : public Base, public ItemView<Data> {
public:
    void Render(Data viewData) override {
        this->model_ = std::move(viewData);
        this->DrawNewItem();
    }
    const ItemViewData* Shown() const override { return this->model_ ? &*this->model_ : nullptr; }
    void DrawOn(ItemFace& face, ItemFace::Frames frames) const override { face.Draw(*this->model_, frames); }
};

/// A view whose item may have no usable art.
class Breakable {
public:
    virtual ~Breakable() = default;
    virtual void ShowBroken(const std::string& reason) = 0;
    bool IsBroken() const { return !brokenReason_.empty(); }
    const std::string& BrokenReason() const { return brokenReason_; }

protected:
    std::string brokenReason_;
};

/// A sticker that can't be drawn shows a warning sign.
template <class Base> class StickerViewOf : public ItemViewOf<StickerViewData, Base>, public Breakable {
public:
    void Render(StickerViewData viewData) override {
        brokenReason_ = viewData.Art.WhyBroken().value_or("");
        ItemViewOf<StickerViewData, Base>::Render(std::move(viewData));
    }
    void ShowBroken(const std::string& reason) override {
        brokenReason_ = reason;
        this->Draw();
    }
    void DrawOn(ItemFace& face, ItemFace::Frames frames) const override {
        if (!IsBroken()) return ItemViewOf<StickerViewData, Base>::DrawOn(face, frames);
        face.art->ShowBroken();
        face.countdown->Begin(this->model_->Expiry, this->model_->Timer);
    }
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
class ListItemVornView : public ItemVornView {
public:
    void SetVisible(bool isVisible);
    bool IsVisible() const { return look_ && look_->GetNode().ActiveSelf(); }
    /// Deselects it without an event.
    void ResetVisuals();
    void OnStart() override;

    engine::Ref<engine::ToggleGroup> toggleGroup;
    engine::Event<const ListItemVornView&> UseRequested;
    engine::Event<const ListItemVornView&, bool> SelectionChanged;

protected:
    void Draw() override;
    virtual void ShowSelected() { look_->selectedState->FadeIn(); }
    engine::Ref<ItemLook> look_;

private:
    void BuildLook();
    void ToggleChanged(bool isOn);
    void UseClicked();

    std::optional<double> startedAt_;
};

class CouponItemVornView final : public ItemViewOf<CouponViewData, ListItemVornView> {};

class DecorativeItemVornView final : public ItemViewOf<DecorativeViewData, ListItemVornView> {};

/// Moves only while it is selected.
class StickerItemVornView final : public StickerViewOf<ListItemVornView> {
    void ShowSelected() override;
};

/// Wobbles and can be selected only in edit mode.
class TableItemVornView final : public ItemViewOf<TableItemViewData, ListItemVornView> {
public:
    void EditMode(bool editIsOn, double delay = 0);

private:
    void Draw() override;
    void ApplyEditMode();
    std::optional<double> editDelay_;  // set in edit mode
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
class PinView : public ItemVornView {
public:
    static const engine::TypeOf<PinView> type;
    void OnStart() override { PlayEntrance(); }

    engine::Ref<ItemFace> face;

protected:
    void Draw() override { DrawOn(*face, ItemFace::Frames::All); }
};

/// A slot on which the ghost is dropped.
class SwapPinVornView : public PinView {
public:
    static const engine::TypeOf<SwapPinVornView> type;
    enum class Highlight { Off, Near, Full };
    void EditMode(bool editIsOn, double delay = 0);
    void SetHighlight(Highlight highlight);

    engine::Ref<engine::Node> lightFrame;
    engine::Ref<IdleMotion> idleAnimation;
    engine::Ref<IdleMotion> glowFrame;

protected:
    virtual void ShowHighlight(Highlight highlight);

private:
    Highlight highlight_ = Highlight::Off;
};

class CouponPinItemVornView final : public ItemViewOf<CouponViewData, SwapPinVornView> {
public:
    static const engine::TypeOf<CouponPinItemVornView> type;
};

/// Its sticker makes room for the one that is held over it.
class StickerPinItemVornView final : public StickerViewOf<SwapPinVornView> {
public:
    static const engine::TypeOf<StickerPinItemVornView> type;

    engine::Ref<CanvasGroupFader> groupFader;

private:
    void ShowHighlight(Highlight highlight) override;
};

/// What is worn of one sort. A tap on it lists the others of that sort.
class DecorativePinItemVornView final : public ItemViewOf<DecorativeViewData, PinView> {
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
class TablePinItemVornView final : public ItemViewOf<TableItemViewData, PinView> {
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
