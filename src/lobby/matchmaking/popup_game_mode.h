#pragma once
#include "lobby/join/match_entry_discount_countdown_timer.h"
#include "shop/package/views/attribute_views.h"
#include "ui/popups/base_popup.h"

namespace lobby {

/// One way to play, as the player can choose it.
struct MatchChoice {
    std::string name, picture;  // the texts are matchmaking.modes.NAME
    std::string matchType;      // whose entry cost is shown
    bool asGameMaster = false;
};

/// Lets the player choose how to play, with what each way costs now.
class Popup_GameMode final : public ui::BasePopup, public ui::Answers<std::string> {
public:
    static const engine::TypeOf<Popup_GameMode> type;
    /// The name of the chosen way; empty when the popup was just closed.
    static engine::Task<std::string> Ask(std::vector<MatchChoice> choices, bool withCosts);

private:
    void Add(const MatchChoice& choice, bool withCosts);
    engine::Task<> ShowDiscountBanner();
    engine::Ref<engine::Node> choicesParent;
    engine::Ref<shop::DiscountBannerVornView> discountBanner;
};

/// Tells on the home page's start button that its match costs less just now, by how much and for how long.
class MatchDiscountRibbon final : public engine::Component {
public:
    static const engine::TypeOf<MatchDiscountRibbon> type;
    void OnStart() override;

private:
    void Show();
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Label> percent;
    engine::Ref<MatchEntryDiscountCountdownTimer> countdown;
};

}  // namespace lobby
