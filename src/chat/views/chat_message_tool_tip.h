#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"

namespace chat {

struct ChatMessageToolTipReaction {
    std::string Slug, Label;  // the label shows when there is no icon
    engine::Sprite Icon;
};

/// An entry without a callback is not shown.
struct ChatMessageToolTipActions {
    engine::Callback<void()> Delete, Edit, Report, Copy, Select, Reply, DeleteForMe;
    std::vector<ChatMessageToolTipReaction> Reactions;
    std::string MyReaction;
    engine::Callback<void(const std::string& slug)> React;
};

class ToolTipSingleOption final : public engine::Component {
public:
    static const engine::TypeOf<ToolTipSingleOption> type;
    void SetDeviderActivationState(bool state) { devider->SetActive(state); }

private:
    engine::Ref<engine::Node> devider;
};

/// A message's menu, with a row of reactions. It stays inside its node, and closes on a choice or a touch beside it.
class ChatMessageToolTip final : public engine::Component {
public:
    static const engine::TypeOf<ChatMessageToolTip> type;
    /// Opens it at that height of the world.
    void Setup(double clickPointY, const ChatMessageToolTipActions& actions);
    void FadeOut();
    bool IsOpen() const { return content->GetNode().ActiveSelf(); }
    void OnCreate() override;

private:
    void ConfigureOptions(const ChatMessageToolTipActions& actions);
    void ConfigureReactions(const ChatMessageToolTipActions& actions);
    void Bind(engine::Button& button, engine::Callback<void()> action);
    void PositionPanels(double clickPointY);
    void PlayOpening();

    engine::Ref<engine::CanvasGroup> content;
    engine::Ref<engine::Node> outsidePanel, toolTipPanel, reactionPanel;
    engine::Ref<engine::Button> deleteButton, editButton, reportButton, copyButton, selectButton, replyButton,
        deleteForMeButton;
    double fadeDuration = 0.3, openDuration = 0.3, openFromScale = 0.85, closeToScale = 0.9, reactionPanelGap = 10;
    engine::Color myReactionColor{0.55, 0.4, 1, 0.55};
};

}  // namespace chat
