#pragma once
#include "inventory/screen/views/ghost_view.h"

namespace inventory {

/// A tab's page: pins at the top, and a grid of the other items. It owns the views that it creates.
class PageView : public engine::Component {
public:
    static const engine::TypeOf<PageView> type;

    virtual void Show() { GetNode().SetActive(true); }
    virtual void Hide();
    /// These append an empty view, which the caller renders.
    virtual PinView& CreatePin();
    ListItemVornView& CreateItem();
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
    virtual void OnSelectionChanged(const ItemViewData& item, bool isOn);
    virtual void OnUseRequested(const ItemViewData& item) = 0;
    double EditDelay(std::size_t position) const { return position % 2 ? oddDelay : evenDelay; }
    void ClearSelection();
    /// Takes a view out of its layout at once.
    void Discard(engine::Node& view);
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

/// A page on which an item of the grid changes places with a pin.
class PinnablePageView : public PageView {
public:
    /// The handler gets the ViewIndex of the item, then that of the pin.
    void Swapped(engine::Callback<void(int, int)> swap) { swapHandler_ = std::move(swap); }

protected:
    engine::Callback<void(int, int)> swapHandler_;
};

/// Coupons and stickers: "use" shows a ghost of the item, to be dragged onto a pin.
class SwapPageVornView final : public PinnablePageView {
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
    void OnUseRequested(const ItemViewData& item) override;
    void OnGhostDragged();
    void OnGhostPointerUp();
    void SetSwapMode(std::optional<int> sourceIndex);

    std::optional<int> sourceIndex_;
    engine::Ref<SwapPinVornView> targetPin_;
};
using CouponPageVornView = SwapPageVornView;
using StickerPageVornView = SwapPageVornView;

/// The grid lists one sort at a time; a selected item is previewed in the pin of its sort.
class DecorativePageVornView final : public PinnablePageView {
public:
    static const engine::TypeOf<DecorativePageVornView> type;
    void Show() override;
    PinView& CreatePin() override;

private:
    void OnSelectionChanged(const ItemViewData& item, bool isOn) override;
    void OnUseRequested(const ItemViewData& item) override;
    void Focus(const PinView& focused);
    DecorativePinItemVornView* PinOf(const ItemViewData& item) const;
};

/// The pins are the days of a match. The plus slot lets the player pick an item for the next one.
class TableItemPageVornView final : public PageView {
public:
    static const engine::TypeOf<TableItemPageVornView> type;
    using Handler = engine::Callback<void(const ItemViewData&)>;

    void Unpinned(Handler handler) { unpinHandler_ = std::move(handler); }
    void PinFilled(Handler handler) { pinFillHandler_ = std::move(handler); }
    void SetPlusSlotVisible(bool isVisible);
    void Hide() override;
    PinView& CreatePin() override;
    void ClearAll() override;

private:
    void OnUseRequested(const ItemViewData& item) override;
    void OnAddRequest(bool isOn);
    void SetAddMode(bool isOn);

    engine::Ref<TablePinItemVornView> plusSlotView_;
    Handler unpinHandler_;
    Handler pinFillHandler_;
};

}  // namespace inventory
