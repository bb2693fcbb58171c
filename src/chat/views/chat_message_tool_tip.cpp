/*
 * Opens a menu of options and reactions near a message and closes it again. Setup runs in a fixed
 * order: the actions decide which buttons are active, those decide the panels' sizes, the sizes
 * decide the positions, and the animation starts last. A chosen button or a press outside leads to
 * FadeOut. The content's blocks_touches also tells whether the menu is open or already closing.
 */
#include "chat/views/chat_message_tool_tip.h"

#include "engine/kernel/template.h"
#include "engine/view/layout.h"
#include "ui/widgets/button_pointer_down.h"

namespace chat {

using namespace engine;

namespace {

constexpr int kMostReactionsInARow = 8;

struct Pop {
    double from, seconds, overshoot, delay = 0;
};

// The starting scale is set at once, so a node with a delay waits at it instead of showing at full
// size.
void PopIn(Node& node, Pop pop) {
    Tween::Kill(node);
    node.rect.scale = {pop.from, pop.from};
    Tween::Scale(node, {1, 1}, pop.seconds).SetEase(Ease::OutBack, pop.overshoot).SetDelay(pop.delay).SetRealTime();
}

}  // namespace

const TypeOf<ToolTipSingleOption> ToolTipSingleOption::type{"Gloamtide.Features.Chat.ToolTipSingleOption",
                                                            {Field("devider", &ToolTipSingleOption::devider)}};

using Menu = ChatMessageToolTip;
const TypeOf<Menu> Menu::type{
    "Gloamtide.Features.Chat.ChatMessageToolTip",
    {Field("content", &Menu::content), Field("outsidePanel", &Menu::outsidePanel),
     Field("toolTipPanel", &Menu::toolTipPanel), Field("reactionPanel", &Menu::reactionPanel),
     Field("deleteButton", &Menu::deleteButton), Field("editButton", &Menu::editButton),
     Field("reportButton", &Menu::reportButton), Field("copyButton", &Menu::copyButton),
     Field("selectButton", &Menu::selectButton), Field("replyButton", &Menu::replyButton),
     Field("deleteForMeButton", &Menu::deleteForMeButton), Field("fadeDuration", &Menu::fadeDuration),
     Field("reactionPanelGap", &Menu::reactionPanelGap)}};

void ChatMessageToolTip::OnCreate() {
    outsidePanel->Find<ui::ButtonPointerDown>()->PointerDown.Add(this, &ChatMessageToolTip::FadeOut);
}

// The content must be active before PositionPanels rebuilds its layout. Setting blocks_touches
// also lets FadeOut work again after an earlier closing.
void ChatMessageToolTip::Setup(double clickPointY, const ChatMessageToolTipActions& actions) {
    ConfigureOptions(actions);
    ConfigureReactions(actions);
    content->GetNode().SetActive(true);
    content->blocks_touches = true;
    PositionPanels(clickPointY);
    PlayOpening();
}

// Closing comes before the action: the other way round, an action that opens the menu again would
// see it closed at once. The action is copied, so it doesn't depend on the caller's struct.
void ChatMessageToolTip::Bind(Button& button, Callback<void()> action) {
    button.SetClick(this, [this, action] {
        FadeOut();
        action();
    });
}

void ChatMessageToolTip::ConfigureOptions(const ChatMessageToolTipActions& actions) {
    const std::pair<Button&, const Callback<void()>&> options[] = {{*editButton, actions.Edit},
                                                                   {*deleteButton, actions.Delete},
                                                                   {*reportButton, actions.Report},
                                                                   {*copyButton, actions.Copy},
                                                                   {*selectButton, actions.Select},
                                                                   {*replyButton, actions.Reply},
                                                                   {*deleteForMeButton, actions.DeleteForMe}};
    for (auto& [button, action] : options) {
        // An option without a live action is hidden, and the options are bound anew at each
        // opening, so none keeps the action of an earlier message.
        button.GetNode().SetActive(action.Alive());
        Bind(button, action);
    }
    const auto shown = toolTipPanel->FindAll<ToolTipSingleOption>(false);
    // The last visible option gets no divider, so this follows the loop that shows and hides them.
    // With no option visible the body doesn't run, and back() isn't called on an empty list.
    for (auto* option : shown)
        option->SetDeviderActivationState(option != shown.back());
}

// Without a live React callback the count is 0, which hides the panel whatever reactions were
// passed. Buttons are added when needed and hidden when left over.
void ChatMessageToolTip::ConfigureReactions(const ChatMessageToolTipActions& actions) {
    const std::size_t count = actions.React.Alive() ? actions.Reactions.size() : 0;
    reactionPanel->SetActive(count > 0);
    // Five reactions make one row of five, eleven make a row of eight and one of three.
    reactionPanel->Find<GridGroup>()->columns = std::min(int(count), kMostReactionsInARow);
    while (reactionPanel->Children().size() < count)
        Templates::Build("Chat_Menu_Reaction", *reactionPanel);
    for (std::size_t i = 0; i < reactionPanel->Children().size(); ++i) {
        Node& button = reactionPanel->Child(i);
        button.SetActive(i < count);
        if (i >= count) continue;
        const auto& reaction = actions.Reactions[i];
        button.name = "React_" + reaction.Slug;
        button.At("Icon").SetActive(bool(reaction.Icon));
        button.At("Icon").Find<Image>()->sprite = reaction.Icon;
        button.At("Text").Find<Label>()->SetText(reaction.Icon ? "" : reaction.Label);
        button.At("Mark").Find<Panel>()->color = reaction.Slug == actions.MyReaction ? myReactionColor : kClear;
        Bind(*button.Find<Button>(), {this, [react = actions.React, slug = reaction.Slug] { react(slug); }});
    }
}

void ChatMessageToolTip::PositionPanels(double clickPointY) {
    Layout::Rebuild(content->GetNode());
    const Rect& parent = content->GetNode().rect;
    const Area bounds = parent.Local();
    const double half = toolTipPanel->rect.Size().y / 2;
    const double wanted = parent.FromWorld({parent.WorldPosition().x, clickPointY}).y;
    // A panel taller than the bounds is centred, also because clamp needs a lower limit that
    // doesn't exceed the upper. With bounds from -960 to 960 and a height of 400, a click at 900
    // gives 760.
    const double y = 2 * half > bounds.h ? bounds.Center().y : std::clamp(wanted, bounds.y + half, bounds.Top() - half);
    toolTipPanel->rect.position.y = y;

    const double height = reactionPanel->rect.Size().y, distance = half + reactionPanelGap + height / 2;
    // Above the options if it fits, otherwise below. Continuing with a reaction panel of 100 and a
    // gap of 20, the distance is 270 and the top would be 760 + 270 + 50 = 1080, beyond 960, so it
    // goes to 490.
    reactionPanel->rect.position.y = y + distance + height / 2 <= bounds.Top() ? y + distance : y - distance;
}

void ChatMessageToolTip::PlayOpening() {
    // A closing fade may still be running, and its end would switch off the menu that is just
    // opening.
    Tween::Kill(*content);
    content->alpha = 0;
    Tween::Fade(*content, 1, fadeDuration).SetEase(Ease::OutQuad).SetRealTime();
    PopIn(*toolTipPanel, {.from = openFromScale, .seconds = openDuration, .overshoot = 1.8});
    if (!reactionPanel->ActiveSelf()) return;
    PopIn(*reactionPanel, {.from = openFromScale, .seconds = openDuration, .overshoot = 2, .delay = 0.05});
    for (auto& button : reactionPanel->Children())
        PopIn(*button, {.from = 0, .seconds = 0.28, .overshoot = 2.5, .delay = 0.08 + 0.04 * double(button->Index())});
}

void ChatMessageToolTip::FadeOut() {
    // The exchange lets the first call through and stops later ones during the fade, and touches
    // are no longer blocked from here on.
    if (!IsOpen() || !std::exchange(content->blocks_touches, false)) return;
    for (auto& panel : {toolTipPanel, reactionPanel}) {
        Tween::Kill(*panel);
        Tween::Scale(*panel, {closeToScale, closeToScale}, fadeDuration).SetEase(Ease::InQuad).SetRealTime();
    }
    Tween::Kill(*content);
    // The content is switched off only after the fade, or the closing wouldn't be seen.
    Tween::Fade(*content, 0, fadeDuration).SetEase(Ease::OutQuad).SetRealTime().OnComplete(this, [this] {
        content->GetNode().SetActive(false);
    });
}

}  // namespace chat
