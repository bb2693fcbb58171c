#pragma once
#include "engine/view/graphics.h"
#include "match/core/model/game_model.h"
#include "match/core/views/match_screen.h"

namespace match {

/// The row of buttons at the bottom. While no feature has a button in it, it says why there is nothing to do; and when
/// it slides up, the panel above gives way. An empty panel has no frame.
class FooterBand final : public engine::Component {
public:
    static const engine::TypeOf<FooterBand> type;
    void AfterFrame(double seconds) override;

private:
    bool HasButtons() const;
    void ChooseHint();
    engine::Ref<engine::Node> panel;  // lies above the band: it shrinks when the band rises, or rises with it
    bool carriesPanel = false;
    engine::Ref<engine::CanvasGroup> rest;
    engine::Ref<engine::Image> hintPicture;
    engine::Ref<engine::Label> hintText;
    double hintDelay = 2;  // longer than the pause between two speakers
    engine::Ref<GameModel> model_;
    std::string hint_;
    double rested_ = 0;
};

enum class Motion { Animated, AtOnce };

/// Slides the band at the bottom of a player's screen up, to show what the bottom action panel keeps below it.
class PlayerFooterView final : public VornView {
public:
    static const engine::TypeOf<PlayerFooterView> type;
    static constexpr auto place = &MatchScreen::footer;

    /// The handle points up or down as the footer stands. It begins collapsed.
    void AttachBottomActionExtension(engine::Node& extension, engine::Node* handle);
    void SetBottomActionExtensionExpanded(bool isExpanded, Motion motion = Motion::Animated);
    void ResetView() override { SetBottomActionExtensionExpanded(false, Motion::AtOnce); }

private:
    engine::Node& SharedFooterParent() const { return *GetNode().Parent(); }  // moves with all the buttons in it
    float bottomActionAnimationDuration = 0.25f, collapsedExtensionY = -156, expandedExtensionY = 0;
    engine::Ref<engine::Node> extension_, handle_;
    double collapsedParentY = 0;
};

/// The game master's: it has the abilities, or what the game master does while someone speaks.
class GameMasterFooterView final : public VornView {
public:
    static const engine::TypeOf<GameMasterFooterView> type;
    static constexpr auto place = &MatchScreen::footer;

    engine::Ref<engine::Node> abilityPanelViewPlacement, speakPanelViewPlacement;  // for the views of the two panels
    void ShowAbilityMode() { Show(false); }
    void ShowSpeechMode() { Show(true); }
    void Hide();
    void ResetView() override;
    void OnCreate() override { ResetView(); }

private:
    void Show(bool speech);
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Panel> footerBackgroundImage;
    std::string normalStyle = "card", speechStyle = "popup";
    float showAnimationDuration = 0.5f, hideAnimationDuration = 0.5f;
};

}  // namespace match
