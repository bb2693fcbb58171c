#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/popup_view.h"

namespace match {

/// The figure of a card for one language.
class LocalizedCardSpine final : public engine::Component {
public:
    static const engine::TypeOf<LocalizedCardSpine> type;
    std::string locale;
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;
    std::string revealCardAnimationName = "reveal", endRevealCardAnimationName = "face";
};

/// A last-move card that lies face down and can be turned over.
class TurningCardView : public VornView {
public:
    static const engine::TypeOf<TurningCardView> type;
    void OnCreate() override;

protected:
    /// Returns the length of the animation in seconds.
    double TurnOver(LastMoveCardType card);
    engine::Ref<LocalizedCardSpine> CurrentSpine;  // of the selected language, or else the first
};

/// One of the cards in the picker.
class SelectLastMoveCardIntentView final : public TurningCardView {
public:
    static const engine::TypeOf<SelectLastMoveCardIntentView> type;
    using Intent = engine::Callback<void(SelectLastMoveCardIntentView&)>;
    void SetOnSelectLastMoveCardIntent(Intent action);
    /// Done when it has turned over.
    engine::Task<> ShowCard(LastMoveCardType card) { return engine::Tween::Wait(*this, TurnOver(card)).Finished(); }
    void ResetView() override { GetNode().Destroy(); }

private:
    engine::Ref<engine::Button> cardButton;
};

/// The popup in which a leaving player turns over one card.
class LastMoveCardPickerView final : public PopupView {
public:
    static const engine::TypeOf<LastMoveCardPickerView> type;
    /// Opens it, and closes it after so many seconds.
    void Show(double duration);
    engine::Node& GetViewPlacementForCards() { return *cardsContainerTransform; }

private:
    engine::Ref<engine::Node> cardsContainerTransform;
};

/// A card that is dealt to a seat, and may then be shown to all.
class LastMoveDistributeCardView final : public TurningCardView {
public:
    static const engine::TypeOf<LastMoveDistributeCardView> type;
    static constexpr auto place = &MatchScreen::effects;
    static constexpr double CARD_TRANSFORM_MOVE_DURATION = 1.5, CARD_TRANSFORM_SCALE_DURATION = 1.5;
    static constexpr double kSecondsUntilTurn = CARD_TRANSFORM_MOVE_DURATION + CARD_TRANSFORM_SCALE_DURATION;

    /// Flies in an arc. Done when it has landed.
    engine::Task<> MoveToTarget(const engine::Node& target, double duration);
    /// Moves to the middle of the screen, grows and turns over.
    void ShowCard(LastMoveCardType card, double duration);
    void ResetView() override;

private:
    engine::Ref<engine::CanvasGroup> group;
};

/// Behind the card that is shown to all: a dimmer, and once the card has turned, its name and what it does.
class LastMoveCardCaptionView final : public VornView {
public:
    static const engine::TypeOf<LastMoveCardCaptionView> type;
    static constexpr auto place = &MatchScreen::effects;
    void Show(LastMoveCardType card);
    void ResetView() override;

private:
    engine::Ref<engine::CanvasGroup> group, words;
    engine::Ref<engine::Label> cardName, cardRule;
};

/// Covers the screen while somebody is dizzy. Taps pass through it.
class VertigoActivationView final : public VornView {
public:
    static const engine::TypeOf<VertigoActivationView> type;
    static constexpr auto place = &MatchScreen::effects;
    void Show();
    void Hide();
    void ResetView() override { Hide(); }

private:
    engine::Tween ScaleTo(double size);
    engine::Ref<engine::Node> content, swirls;
};

/// One of a card's texts: "rule" for what it does, "effect" for what it has done to a player.
std::string CardText(LastMoveCardType card, const std::string& part);

}  // namespace match
