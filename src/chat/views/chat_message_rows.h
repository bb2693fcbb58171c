#pragma once
#include "chat/views/chat_message_gestures.h"
#include "chat/views/chat_stickers.h"

/// The rows of the message list. They measure and place their parts when they are bound, and use no layout groups, so
/// that a frame of scrolling costs no layout.
namespace chat {

enum class MessageState { Normal, Edited, Pending, Failed };

/// Sizes a bubble to what is in it: name, quote, picture, text, reactions, and the footer with time and ticks.
class ChatMessageBubble final : public engine::Component {
public:
    static const engine::TypeOf<ChatMessageBubble> type;
    void SetState(MessageState state) { messageState_ = state; }
    void SetMessage(const std::string& message) { messageText->SetText(message); }
    /// Places the parts and returns the bubble's size. `room` can lower the maximum width.
    engine::Vec2 UpdateLayout(double room, bool isMine);

private:
    double FooterWidth();
    double ReplyWidth() const;
    double ReactionsWidth() const;
    double PlaceReactions(double top, double width);

    engine::Ref<engine::Label> nameText;
    engine::Ref<engine::Label> besideName;   // optional
    engine::Ref<engine::Label> messageText;  // optional; a sticker has none
    engine::Ref<engine::Node> picture;       // optional
    engine::Ref<engine::Node> replyBlock, reactionsRoot, footer;
    double minimumWidth = 50, minimumStateWidth = 145, maximumWidth = 500;
    double horizontalPadding = 40, verticalPadding = 24, replyBlockHeight = 64;
    MessageState messageState_ = MessageState::Normal;
};

/// What a list shares with its rows.
struct ChatRowEnvironment {
    engine::Ref<ChatStickerRenderer> stickerRenderer;
    engine::Ref<ChatPresenceSource> presence;
    engine::Callback<engine::Sprite(const std::string& slug)> reactionIcon;
    ChatMessageSwipeToReply::Settings swipe;
    double swipeSpringBackSeconds = 0.22;
    bool hideSenderInfo = false;  // a conversation of two
};

class ChatMessageItemVornViewBase : public engine::Component, public ChatPooledView {
public:
    static const engine::TypeOf<ChatMessageItemVornViewBase> type;
    /// The environment must outlive the binding.
    void Bind(const ChatTimelineItemPresentation& item, const ChatRowEnvironment& environment);
    const ChatTimelineItemPresentation& Item() const { return item_; }
    /// Under a message of the same sender, a row shows no avatar and no name.
    void SetGroupedUnderPrevious(bool grouped);
    /// Places the row's parts, if anything has changed, and returns its height.
    double Measure(double width);
    engine::Node& Body() const { return *body; }
    void OnReleaseToPool() override;

    struct Selection {
        bool isOpen = false;  // the player selects among the rows
        bool hasThisRow = false;
    };
    virtual void SetSelection(Selection) {}
    virtual void RefreshPresence() {}
    virtual void HighlightReplyTarget(double /*seconds*/) {}
    /// Gives the touch that held the message to the selection's drag.
    virtual void BeginDragSelection(engine::Touch&) {}

    engine::Event<> AvatarClicked, SwipedToReply, ReplyTargetClicked;
    engine::Event<double> MessageClicked;  // the bubble's height in the world
    engine::Event<engine::Touch&> MessageHeld, DragSelectBegan;
    engine::Event<std::string> ReactionTapped;

protected:
    virtual void BindContent() = 0;
    virtual double LayOut(double width) = 0;

    ChatTimelineItemPresentation item_;
    const ChatRowEnvironment* environment_ = nullptr;
    bool groupedUnderPrevious_ = false;

private:
    engine::Ref<engine::Node> body;  // all that moves
    double measuredWidth_ = -1, height_ = 0;
};

/// A clan event or a day, on a pill in the middle.
class ChatClanEventItemVornView final : public ChatMessageItemVornViewBase {
public:
    static const engine::TypeOf<ChatClanEventItemVornView> type;

private:
    void BindContent() override;
    double LayOut(double width) override;
    engine::Ref<engine::Panel> pill;
    engine::Ref<engine::Label> eventText;
};

/// What text and sticker messages share.
class ChatBubbleItemVornView : public ChatMessageItemVornViewBase {
public:
    static const engine::TypeOf<ChatBubbleItemVornView> type;
    void OnCreate() override;
    void OnReleaseToPool() override;
    void SetSelection(Selection selection) override;
    void RefreshPresence() override;
    void HighlightReplyTarget(double seconds) override;
    void BeginDragSelection(engine::Touch& touch) override;

protected:
    void BindContent() override;
    engine::Ref<ChatMessageBubble> bubble;

private:
    double LayOut(double width) override;
    void ApplySenderInfo();
    void BindFooter();
    void BindReply();
    void BindReactions();
    void ListenToPresses(engine::Node& target);
    bool HasSenderColumn() const { return !item_.IsMine && !environment_->hideSenderInfo; }

    engine::Ref<engine::Image> avatar, firstTick, secondTick;
    engine::Ref<engine::Label> nameText, timeText, stateText, replySenderText, replyExcerptText;
    engine::Ref<engine::Graphic> presenceDot, replyTargetHighlight;
    engine::Ref<engine::Button> replyBlock;
    engine::Ref<engine::Node> reactionsRoot, sendingSpinner, failedSign, selectionHighlight, rowSelectionHitArea;
    engine::Color sentColor{1, 1, 1, 0.6}, readColor{0.45, 0.85, 1, 1};
    double replyHighlightFadeIn = 0.15, replyHighlightFadeOut = 0.45;

    bool selectionMode_ = false;
    std::optional<std::string> shownAvatarId_;
};

class ChatTextMessageItemVornView : public ChatBubbleItemVornView {
public:
    static const engine::TypeOf<ChatTextMessageItemVornView> type;

protected:
    void BindContent() override;
};

class ChatStickerMessageItemVornView final : public ChatBubbleItemVornView {
public:
    static const engine::TypeOf<ChatStickerMessageItemVornView> type;
    void OnReleaseToPool() override;

private:
    void BindContent() override;
    engine::Ref<ChatStickerSlot> sticker;
};

/// One pool for each row template.
class ChatMessageItemViewPool {
public:
    struct Prefabs {
        std::string myText = "Chat_My_Text", otherText = "Chat_Other_Text";
        std::string mySticker = "Chat_Sticker", otherSticker = "Chat_Sticker", clanEvent = "Chat_Event";
    };
    using Pool = ChatComponentPool<ChatMessageItemVornViewBase>;
    ChatMessageItemViewPool(const Prefabs& prefabs, engine::Node& poolRoot, int prewarmPerType);
    Pool& For(const ChatTimelineItemPresentation& item);

private:
    Pool myText_, otherText_, mySticker_, otherSticker_, clanEvent_;
};

}  // namespace chat
