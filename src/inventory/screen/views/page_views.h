#pragma once
#include "inventory/screen/views/ghost_view.h"

namespace inventory {

/// A tab's page: pins at the top, and a grid of the other items. It owns the views that it creates.
class PageView : public engine::Component {
public:
    static const engine::TypeOf<PageView> type;

    virtual void Show() { GetNode().SetActive(true); }
    virtual void Hide();
    virtual void ClearAll();
    void OnCreate() override;

    engine::Ref<engine::ScrollView> scrollRect;
    engine::Ref<engine::ToggleGroup> toggleGroup;
    engine::Ref<engine::Node> pinContent;
    engine::Ref<DimOverlayFollow> dimOverlay;
    engine::Ref<engine::Node> commingSoon;  // the notice of an empty grid
    engine::Ref<engine::Node> tipLabel;     // says what to do next
    std::string pinPrefab;
    double spawnDelayStep = 0.05;
    int delayResetCount = 20;
    double evenDelay = 0;
    double oddDelay = 1;
    double yThreshold = 0.1;  // a scroll by this part of the range clears the selection

protected:
    virtual void OnSelectionChanged(const ListItemVornView& item, bool isOn);
    virtual void OnUseRequested(const ListItemVornView& item) = 0;
    double EditDelay(std::size_t position) const { return position % 2 ? oddDelay : evenDelay; }
    void ClearSelection();
    /// Takes a view out of its layout at once.
    void Discard(engine::Node& view);
    PinView& AddPin();
    engine::Node& AddCell();
    void AddItem(ListItemVornView& item);
    template <class Pin> std::vector<Pin*> Pins() const {
        std::vector<Pin*> pins;
        for (auto& pin : pins_)
            pins.push_back(static_cast<Pin*>(pin.Get()));
        return pins;
    }

    std::vector<engine::Ref<PinView>> pins_;
    std::vector<engine::Ref<ListItemVornView>> items_;

private:
    double SpawnDelay(std::size_t position) const;
    double lastScrollY_ = 0;
};

/// Gives a page its kinds of views.
template <class Pin, class Item, class Base> class PageOf : public Base {
public:
    // These append an empty view, which the caller renders.
    Pin& CreatePin() {
        auto& pin = static_cast<Pin&>(this->AddPin());
        OnPinCreated(pin);
        return pin;
    }
    Item& CreateItem() {
        auto& item = this->AddCell().template Add<Item>();
        this->AddItem(item);
        return item;
    }

protected:
    virtual void OnPinCreated(Pin&) {}
    static const auto& ModelOf(const ListItemVornView& item) { return *static_cast<const Item&>(item).Model(); }
};

/// A page on which an item of the grid changes places with a pin.
class PinnablePageView : public PageView {
public:
    /// The handler gets the ViewIndex of the item, then that of the pin.
    void Swapped(engine::Callback<void(int, int)> swap) { swapHandler_ = std::move(swap); }

protected:
    engine::Callback<void(int, int)> swapHandler_;
};

/// "Use" shows a ghost of the item, to be dragged onto a pin.
class SwapPageVornView : public PinnablePageView {
public:
    static const engine::TypeOf<SwapPageVornView> type;
    void Show() override;
    void Hide() override;
    void ClearAll() override;
    void OnCreate() override;

    engine::Ref<GhostView> ghostView;
    engine::Ref<engine::Node> ghostTopPivot;     // a pin that it overlaps is near
    engine::Ref<engine::Node> ghostCenterPivot;  // a pin in which it lies wholly holds the ghost
    double scrollToTopDuration = 0.4;

private:
    void OnUseRequested(const ListItemVornView& item) override;
    void OnGhostDragged();
    void OnGhostPointerUp();
    void SetSwapMode(std::optional<int> sourceIndex);

    std::optional<int> sourceIndex_;
    engine::Ref<SwapPinVornView> targetPin_;
};

class CouponPageVornView final : public PageOf<CouponPinItemVornView, CouponItemVornView, SwapPageVornView> {
public:
    static const engine::TypeOf<CouponPageVornView> type;
};

class StickerPageVornView final : public PageOf<StickerPinItemVornView, StickerItemVornView, SwapPageVornView> {
public:
    static const engine::TypeOf<StickerPageVornView> type;
};

/// The grid lists one sort at a time; a selected item is previewed in the pin of its sort.
class DecorativePageVornView final
    : public PageOf<DecorativePinItemVornView, DecorativeItemVornView, PinnablePageView> {
public:
    static const engine::TypeOf<DecorativePageVornView> type;
    void Show() override;

private:
    void OnPinCreated(DecorativePinItemVornView& pin) override;
    void OnSelectionChanged(const ListItemVornView& item, bool isOn) override;
    void OnUseRequested(const ListItemVornView& item) override;
    void Focus(const DecorativePinItemVornView& focused);
    DecorativePinItemVornView* PinOf(const DecorativeViewData& item) const;
};

/// The pins are the days of a match. The plus slot lets the player pick an item for the next one.
class TableItemPageVornView final : public PageOf<TablePinItemVornView, TableItemVornView, PageView> {
public:
    static const engine::TypeOf<TableItemPageVornView> type;
    using Handler = engine::Callback<void(const TableItemViewData&)>;

    void Unpinned(Handler handler) { unpinHandler_ = std::move(handler); }
    void PinFilled(Handler handler) { pinFillHandler_ = std::move(handler); }
    void SetPlusSlotVisible(bool isVisible);
    void Hide() override;
    void ClearAll() override;

private:
    void OnPinCreated(TablePinItemVornView& pin) override;
    void OnUseRequested(const ListItemVornView& item) override;
    void OnAddRequest(bool isOn);
    void SetAddMode(bool isOn);

    engine::Ref<TablePinItemVornView> plusSlotView_;
    Handler unpinHandler_;
    Handler pinFillHandler_;
};

}  // namespace inventory
