#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "shop/package/events/event_propagator.h"
#include "shop/package/model/player_info_model.h"

namespace shop {

class SwitchShopModeServiceImplementation;

struct ShopModeRTLDropDownItem {
    std::string Title;  // the key of a text
    std::string Slug;
};
/// In templates: {"Title": "table.key", "Slug": "..."}
void Read(const engine::Json& from, ShopModeRTLDropDownItem& to, engine::Node& at);

/// Shows the selected option; a tap unfolds the others.
class RTLDropDownWithAnimation final : public engine::Component {
public:
    static const engine::TypeOf<RTLDropDownWithAnimation> type;
    void OnStart() override;

    void Show();
    void Hide() { content->SetActive(false); }
    /// Closes it and selects the default option, without the change action.
    void Reset();
    void SetOnChangeDropDownAction(engine::Callback<void(std::string)> action) {
        onChangeShopMode_ = std::move(action);
    }
    void SelectOption(ShopModeRTLDropDownItem item);

private:
    void ShowSelection(const ShopModeRTLDropDownItem& item);
    void SetOpen(bool open);

    engine::Ref<engine::Node> content;
    engine::Ref<engine::Node> dropdownContainer;
    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<engine::Label> selectedText;
    engine::Ref<engine::Button> toggleButton;
    std::string optionTemplate;
    ShopModeRTLDropDownItem defaultOption;
    std::vector<ShopModeRTLDropDownItem> options;
    double animationDuration = 0.25;

    engine::Callback<void(std::string)> onChangeShopMode_;
    engine::Tween animation_;
    bool isOpen_ = false;
};

/// Makes room above the sections for the choice of the mode, if gifting is on.
class ShopModeVornView final : public engine::Component {
public:
    static const engine::TypeOf<ShopModeVornView> type;
    void OnStart() override;

private:
    engine::Ref<engine::Node> modeBar;
    engine::Ref<engine::Node> shopPageScrollRect;
    engine::Ref<engine::Node> normalModeLayoutReference, giftModeLayoutReference;  // only their rectangles count
};

/// Takes down all tabs and panels, and returns their cards to the pool.
class ShopModeVornViewResetter final : public engine::Component {
public:
    static const engine::TypeOf<ShopModeVornViewResetter> type;
    void SetEventPropagator(EventPropagator& eventPropagator) { eventPropagator_ = &eventPropagator; }
    void ResetViews();

private:
    std::vector<engine::Ref<engine::Node>> viewParents;
    engine::Ref<EventPropagator> eventPropagator_;
};

/// Connects the drop-down to the mode: asks for the recipient, and shows them in the drop-down's place.
class ShopModeSwitcherController final : public engine::Object, public EventListener {
public:
    static constexpr const char* NORMAL_SHOP_MODE = "normal-shop-mode";
    static constexpr const char* GIFTING_SHOP_MODE = "gifting-shop-mode";

    ShopModeSwitcherController(RTLDropDownWithAnimation& dropDown, SwitchShopModeServiceImplementation& modes,
                               engine::Node& recipientPanelParent, EventPropagator& shopBus);
    void OnEvent(const Event& event) override;
    void OnChangeShopMode(const std::string& slug);

private:
    engine::Task<> StartGifting();
    void OnCancelGifting();

    engine::Ref<RTLDropDownWithAnimation> dropDownView_;
    engine::Ref<SwitchShopModeServiceImplementation> switchShopModeService_;
    engine::Ref<engine::Node> recipientPanelParent_;
};

}  // namespace shop
