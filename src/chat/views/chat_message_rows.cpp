/*
 * Fills, measures and places the rows of a chat list: text and sticker messages, clan events and
 * day separators. Bind copies an item and fills the row's parts, while the placing waits for
 * Measure, which calls LayOut when the width or the content has changed. For a message, LayOut
 * first settles the sender's name and avatar, then the bubble finds its own size from its active
 * parts, so texts and visibility have to be set before the measuring. Rows are reused through
 * ChatMessageItemViewPool, and OnReleaseToPool strips them of listeners, selection and item in
 * between.
 */
#include "chat/views/chat_message_rows.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/paragraph.h"
#include "ui/util/player_golden_name.h"

namespace chat {

using namespace engine;

namespace {

constexpr double kRowMargin = 24, kRowPadding = 4;
constexpr double kAvatarSize = 88, kAvatarColumn = kAvatarSize + 14;
// kFooterSpacing also separates a reaction chip's icon from its text, since chips and footer both
// go through LineUp.
constexpr double kNameHeight = 44, kFooterHeight = 36, kFooterGap = 18, kFooterSpacing = 8;
constexpr double kQuoteInsets = 44, kQuoteGap = 8, kWidestQuote = 440;
constexpr double kChipHeight = 56, kChipGap = 8, kChipPadding = 16, kChipIcon = 38;
constexpr double kCompactBubbleShare = 0.76, kNarrowestBubble = 180;
constexpr double kReplyHighlightAlpha = 0.32;
constexpr Color kFailedColor = Color::Hex(0xFFB3C2);

/// Puts the active children into a line from the left, each label as wide as its text. Returns the line's width.
double LineUp(Node& line, double left, double height) {
    double x = left;
    for (auto& child : line.Children()) {
        if (!child->ActiveSelf()) continue;
        auto* label = child->Find<Label>();
        // A label's width comes from its text, while another child keeps the size it already has,
        // so an icon must be sized before this call.
        const Vec2 size = label ? Vec2{label->PreferredWidth() + 1, height} : child->rect.Size();
        PlaceAt(*child, {x, (height - size.y) / 2}, size);
        x += size.x + kFooterSpacing;
    }
    // `left` counts at both ends. With a left of 16 and one icon of 38, x ends at 16 + 38 + 8 =
    // 62, and the width is 62 - 8 + 16 = 70. A line without active children has no width, not even
    // its padding.
    return x == left ? 0 : x - kFooterSpacing + left;
}

// An empty label goes inactive, so that LineUp leaves no gap for it and a bubble reserves no line
// for an empty name.
void ShowText(Label& label, const std::string& text) {
    label.SetText(text);
    label.GetNode().SetActive(!text.empty());
}

}  // namespace

// The bubble

using Bubble = ChatMessageBubble;
// UpdateLayout tests the Optional parts for null and uses the others unchecked, so a part that
// becomes optional needs a test there as well.
const TypeOf<Bubble> Bubble::type{
    "Gloamtide.Features.Chat.ChatMessageBubble",
    {Optional("messageText", &Bubble::messageText), Optional("picture", &Bubble::picture),
     Field("nameText", &Bubble::nameText), Optional("besideName", &Bubble::besideName),
     Field("replyBlock", &Bubble::replyBlock), Field("reactionsRoot", &Bubble::reactionsRoot),
     Field("footer", &Bubble::footer), Field("minimumWidth", &Bubble::minimumWidth),
     Field("minimumStateWidth", &Bubble::minimumStateWidth), Field("maximumWidth", &Bubble::maximumWidth),
     Field("horizontalPadding", &Bubble::horizontalPadding), Field("verticalPadding", &Bubble::verticalPadding),
     Field("replyBlockHeight", &Bubble::replyBlockHeight)}};

// Works in two passes: it derives one content width from what the active parts would like, then
// stacks the parts downwards, with `y` as the lower edge so far. The picture and the reaction
// chips are taken at the size they already have.
Vec2 ChatMessageBubble::UpdateLayout(double room, bool isMine) {
    // The paddings are totals for both sides, and the widths below leave them out. With a maximum
    // of 500, a padding of 40 and more room than that, `widest` is 460.
    const double side = horizontalPadding / 2, widest = std::min(room, maximumWidth) - horizontalPadding;
    // FooterWidth is more than a query: it also places the footer's children.
    const double footerWidth = FooterWidth(), reactionsWidth = ReactionsWidth();
    const bool hasPicture = picture && picture->ActiveSelf(), hasName = nameText->GetNode().ActiveSelf();
    const double textWidth = messageText ? messageText->PreferredWidth() + 1 : 0;
    const double contentWidth = std::max(textWidth, hasPicture ? picture->rect.Size().x : 0);
    if (besideName) besideName->GetNode().SetActive(hasName);
    const double besideNameWidth = besideName && hasName ? besideName->PreferredWidth() + kFooterGap : 0;

    // The footer shares the last line with the reactions or a short text, where there is room.
    const double lastLine = (reactionsWidth > 0 ? reactionsWidth : textWidth) + kFooterGap + footerWidth;
    // textWidth is the width without wrapping. With a `widest` of 460 and a footer of 90, a text
    // of 100 needs 100 + 18 + 90 = 208 and shares its line. A text of 400 needs 508, so the footer
    // gets a line of its own.
    const bool footerIsBeside = messageText && lastLine <= widest;
    const double least = messageState_ == MessageState::Normal ? minimumWidth : minimumStateWidth;
    // The minimum widths are meant for the whole bubble, so the padding comes off: 145 - 40 = 105
    // of content.
    const double wanted =
        std::max({contentWidth, reactionsWidth, footerIsBeside ? lastLine : footerWidth, ReplyWidth(),
                  hasName ? nameText->PreferredWidth() + 1 + besideNameWidth : 0, least - horizontalPadding});
    // The upper limit is applied last, so in a narrow room it wins over the minimum width.
    const double width = std::min(wanted, widest);

    double y = verticalPadding / 2;
    if (hasName) {
        // besideNameWidth includes the gap and is 0 without that label, in which case the name
        // starts at the padding and takes the full width.
        PlaceAt(nameText->GetNode(), {side + besideNameWidth, y}, {width - besideNameWidth, kNameHeight});
        if (besideName) PlaceAt(besideName->GetNode(), {side, y}, {besideNameWidth, kNameHeight});
        y += kNameHeight;
    }
    if (replyBlock->ActiveSelf()) {
        PlaceAt(*replyBlock, {side, y + kQuoteGap}, {width, replyBlockHeight});
        y += replyBlockHeight + 2 * kQuoteGap;
    }
    if (hasPicture) {
        const Vec2 size = picture->rect.Size();
        const double space = width - size.x;
        // Above a text the picture is centred. On its own it goes to the right for the player's
        // own message and to the left for others.
        PlaceAt(*picture, {side + (messageText ? space / 2 : isMine ? space : 0), y}, size);
        y += size.y;
    }
    if (messageText) {
        // The height is asked for at the final width, because a text cut down to it wraps. A
        // shorter text sits at the right edge, which leaves the left end of the line to the
        // footer.
        const double shown = std::min(textWidth, width), height = messageText->PreferredHeight(shown);
        PlaceAt(messageText->GetNode(), {side + width - shown, y}, {shown, height});
        y += height;
    }
    if (reactionsWidth > 0) y = PlaceReactions(y + kChipGap, width);
    // A footer beside the last line adds nothing to `y`, so the subtraction below puts it back on
    // that line. On a line of its own it adds its height first.
    if (!footerIsBeside && footerWidth > 0) y += kFooterHeight + (messageText ? 0 : kChipGap);
    const double footerLeft = !messageText && isMine ? side + width - footerWidth : side;
    PlaceAt(*footer, {footerLeft, y - kFooterHeight + kRowPadding}, {footerWidth, kFooterHeight});
    return {width + horizontalPadding, y + verticalPadding / 2};
}

double ChatMessageBubble::FooterWidth() {
    // On a panel the footer is padded at both ends, otherwise it begins at its own edge.
    const bool isOnPill = footer->Find<Panel>();
    return LineUp(*footer, isOnPill ? kChipPadding : 0, kFooterHeight);
}

// The longest label decides, up to a limit: 300 gives 300 + 1 + 44 = 345, and 500 gives 440. The
// width is a wish that UpdateLayout may still cut.
double ChatMessageBubble::ReplyWidth() const {
    if (!replyBlock->ActiveSelf()) return 0;
    double widest = 0;
    for (auto* label : replyBlock->FindAll<Label>())
        widest = std::max(widest, label->PreferredWidth() + 1);
    return std::min(widest + kQuoteInsets, kWidestQuote);
}

double ChatMessageBubble::ReactionsWidth() const {
    // Starts one gap below zero, since a gap is added with each chip but belongs only between
    // them. Chips of 70 and 80 give -8 + 78 + 88 = 158. Without chips the result would be -8,
    // hence the lower limit of 0.
    double width = -kChipGap;
    for (auto& chip : reactionsRoot->Children())
        if (chip->ActiveSelf()) width += chip->rect.Size().x + kChipGap;
    return std::max(0.0, width);
}

/// From the right, on as many lines as they need. Returns their lower edge.
double ChatMessageBubble::PlaceReactions(double top, double width) {
    Vec2 next{width, 0};
    for (auto& chip : reactionsRoot->Children()) {
        if (!chip->ActiveSelf()) continue;
        const Vec2 size = chip->rect.Size();
        // The second condition keeps a chip wider than the whole line from leaving an empty line
        // above it. At a width of 200, chips of 90 and 80 start at 110 and 22, which leaves 14, so
        // a third of 70 goes to the next line, 64 further down.
        if (size.x > next.x && next.x < width) next = {width, next.y + kChipHeight + kChipGap};
        PlaceAt(*chip, {next.x - size.x, next.y}, size);
        next.x -= size.x + kChipGap;
    }
    PlaceAt(*reactionsRoot, {horizontalPadding / 2, top}, {width, next.y + kChipHeight});
    return top + next.y + kChipHeight;
}

// All rows

const TypeOf<ChatMessageItemVornViewBase> ChatMessageItemVornViewBase::type{
    "Gloamtide.Features.Chat.ChatMessageItemVornViewBase", {Field("body", &ChatMessageItemVornViewBase::body)}};

// The item is copied but the environment is kept by pointer. Both are stored before BindContent,
// which reads them.
void ChatMessageItemVornViewBase::Bind(const ChatTimelineItemPresentation& item,
                                       const ChatRowEnvironment& environment) {
    item_ = item;
    environment_ = &environment;
    // No real width equals -1, so the next Measure lays the row out even at the same width as
    // before.
    measuredWidth_ = -1;
    GetNode().name = item_.ViewId;
    BindContent();
}

// Showing or hiding the name changes the height, so a change of the flag makes the next Measure
// lay out again. Bind and OnReleaseToPool leave the flag alone, so a reused row keeps it until the
// next call.
void ChatMessageItemVornViewBase::SetGroupedUnderPrevious(bool grouped) {
    if (std::exchange(groupedUnderPrevious_, grouped) != grouped) measuredWidth_ = -1;
}

// Repeated calls with the same width return the stored height without touching a node. Code that
// changes a part's size outside Bind has to reset measuredWidth_, or the old layout stays.
double ChatMessageItemVornViewBase::Measure(double width) {
    if (std::exchange(measuredWidth_, width) != width) height_ = LayOut(width);
    return height_;
}

void ChatMessageItemVornViewBase::OnReleaseToPool() {
    ChatMessageMotion::Settle(*body);
    // The listeners belong to whoever showed the row. Left in place, they would also hear about
    // the next message in it. The loop takes the events of one type, the others differ in their
    // argument.
    for (auto* event : {&AvatarClicked, &SwipedToReply, &ReplyTargetClicked})
        event->Clear();
    MessageClicked.Clear();
    MessageHeld.Clear();
    DragSelectBegan.Clear();
    ReactionTapped.Clear();
    item_ = {};
}

// Events and days

const TypeOf<ChatClanEventItemVornView> ChatClanEventItemVornView::type{
    "Gloamtide.Features.Chat.ChatClanEventItemVornView",
    {Base<ChatMessageItemVornViewBase>(), Field("pill", &ChatClanEventItemVornView::pill),
     Field("eventText", &ChatClanEventItemVornView::eventText)}};

// Local digits are applied to a day only; an event's text is shown as it came.
void ChatClanEventItemVornView::BindContent() {
    eventText->SetText(item_.IsDaySeparator() ? ChatText::LocalDigits(item_.Text) : item_.Text);
    pill->style = item_.IsDaySeparator() ? "chat.day" : "chat.event";
}

// The text may take the row's width less 200 and wraps beyond that. In a row of 1080, a text of
// 300 gives a pill of 301 + 56 = 357 that starts at 361.5. The text is placed relative to the
// pill.
double ChatClanEventItemVornView::LayOut(double width) {
    constexpr Vec2 kPadding{28, 8};
    constexpr double kGap = 16, kSideMargins = 200;
    const double textWidth = std::min(eventText->PreferredWidth() + 1, width - kSideMargins);
    const Vec2 text{textWidth, eventText->PreferredHeight(textWidth)}, size = text + kPadding * 2;
    PlaceAt(pill->GetNode(), {(width - size.x) / 2, kGap}, size);
    PlaceAt(eventText->GetNode(), kPadding, text);
    return size.y + 2 * kGap;
}

// Messages

using BubbleRow = ChatBubbleItemVornView;
const TypeOf<BubbleRow> BubbleRow::type{"Gloamtide.Features.Chat.ChatBubbleItemVornView",
                                        {Base<ChatMessageItemVornViewBase>(),
                                         Field("bubble", &BubbleRow::bubble),
                                         Field("avatar", &BubbleRow::avatar),
                                         Field("presenceDot", &BubbleRow::presenceDot),
                                         Field("nameText", &BubbleRow::nameText),
                                         Field("timeText", &BubbleRow::timeText),
                                         Field("stateText", &BubbleRow::stateText),
                                         Field("firstTick", &BubbleRow::firstTick),
                                         Field("secondTick", &BubbleRow::secondTick),
                                         Field("sendingSpinner", &BubbleRow::sendingSpinner),
                                         Field("failedSign", &BubbleRow::failedSign),
                                         Field("replyBlock", &BubbleRow::replyBlock),
                                         Field("replySenderText", &BubbleRow::replySenderText),
                                         Field("replyExcerptText", &BubbleRow::replyExcerptText),
                                         Field("reactionsRoot", &BubbleRow::reactionsRoot),
                                         Field("replyTargetHighlight", &BubbleRow::replyTargetHighlight),
                                         Field("selectionHighlight", &BubbleRow::selectionHighlight),
                                         Field("rowSelectionHitArea", &BubbleRow::rowSelectionHitArea),
                                         Field("sentColor", &BubbleRow::sentColor),
                                         Field("readColor", &BubbleRow::readColor)}};

// These listeners sit on the row's own parts and stay through pooling, because the release clears
// only the events that the row raises. The lambdas read item_ when they run, so they serve
// whichever message is bound by then.
void ChatBubbleItemVornView::OnCreate() {
    ListenToPresses(bubble->GetNode());
    ListenToPresses(*rowSelectionHitArea);
    avatar->GetNode().Find<Button>()->clicked.Add(this, [this] { AvatarClicked.Raise(); });
    replyBlock->clicked.Add(this, [this] { ReplyTargetClicked.Raise(); });
    rowSelectionHitArea->Find<ChatMessageDragSelectGesture>()->Began.Add(
        this, [this](Touch& touch) { DragSelectBegan.Raise(touch); });

    auto& swipe = *GetNode().Find<ChatMessageSwipeToReplyGesture>();
    swipe.canAnswer = {this, [this] { return ChatMessageSwipeToReply::CanAnswer(item_, selectionMode_); }};
    swipe.Answered.Add(this, [this] { SwipedToReply.Raise(); });
}

// Used for the bubble and for the row's selection area, so both raise the same events. A click
// that the press gesture consumes is dropped, and the position sent is the bubble's middle even if
// the press was beside it.
void ChatBubbleItemVornView::ListenToPresses(Node& target) {
    auto* press = target.Find<ChatMessagePressGesture>();
    press->Held.Add(this, [this](Touch& touch) { MessageHeld.Raise(touch); });
    target.Find<Button>()->clicked.Add(this, [this, press] {
        if (!press->ConsumeClick()) MessageClicked.Raise(bubble->GetNode().rect.WorldBounds().Center().y);
    });
}

void ChatBubbleItemVornView::BindContent() {
    BindFooter();
    BindReply();
    BindReactions();
    rowSelectionHitArea->Find<ChatMessageDragSelectGesture>()->selects = item_.IsSelectable();
}

// A highlight still running would otherwise go on over the next message. This part comes before
// the base class empties item_.
void ChatBubbleItemVornView::OnReleaseToPool() {
    SetSelection({});
    Tween::Kill(*replyTargetHighlight);
    replyTargetHighlight->GetNode().SetActive(false);
    ChatMessageItemVornViewBase::OnReleaseToPool();
}

// ApplySenderInfo has to come before UpdateLayout, since the name it shows or hides counts in the
// bubble's size.
double ChatBubbleItemVornView::LayOut(double width) {
    GetNode().Find<ChatMessageSwipeToReplyGesture>()->Setup(environment_->swipe, environment_->swipeSpringBackSeconds);
    ApplySenderInfo();
    // The avatar's column stays free in a grouped row too, so that bubbles of one sender line up:
    // 24 + 102 = 126.
    const double left = kRowMargin + (HasSenderColumn() ? kAvatarColumn : 0);
    // The bubble gets 76% of the row, but no less than 180: a row of 500 gives 380, and one of 200
    // gives 180 instead of 152. The bubble's own maximum still applies.
    const Vec2 size = bubble->UpdateLayout(std::max(kNarrowestBubble, width * kCompactBubbleShare), item_.IsMine);
    PlaceAt(bubble->GetNode(), {item_.IsMine ? width - kRowMargin - size.x : left, kRowPadding}, size);
    PlaceAt(avatar->GetNode(), {kRowMargin, kRowPadding}, {kAvatarSize, kAvatarSize});
    return size.y + 2 * kRowPadding;
}

void ChatBubbleItemVornView::ApplySenderInfo() {
    const bool shown = HasSenderColumn() && !groupedUnderPrevious_;
    avatar->GetNode().SetActive(shown);
    ShowText(*nameText, shown ? item_.SenderName : "");
    if (!shown) return;
    // shownAvatarId_ outlives the pooling, so a row reused for the same avatar doesn't set it
    // again. It begins without a value, which differs even from an empty id, so the first avatar
    // is set in any case.
    if (std::exchange(shownAvatarId_, item_.AvatarId) != item_.AvatarId)
        assets::AvatarImage::SetAvatarIcon(*avatar, item_.AvatarId);
    constexpr double kLightened = 0.4;  // to stand out on the dark bubble
    const Color own = Color::Mix(ChatDeterministicColor::FromString(item_.SenderName), kWhite, kLightened);
    // The colour is set before the theme is applied, and in both cases, because a reused label
    // still has the last sender's.
    nameText->color = ui::PlayerGoldenNameTheme::IsGolden(item_.SenderTheme) ? kWhite : own;
    ui::PlayerGoldenNameTheme::Apply(*nameText, item_.SenderTheme);
    RefreshPresence();
}

void ChatBubbleItemVornView::RefreshPresence() {
    const auto& presence = environment_->presence;
    // Without a presence source the dot receives no value, which is distinct from offline.
    ClanPresenceDot::Apply(*presenceDot, presence ? presence->IsOnline(item_.AuthorId) : std::nullopt);
}

void ChatBubbleItemVornView::BindFooter() {
    ShowText(*timeText, ChatText::LocalDigits(item_.TimeText));
    // A failure takes precedence over an edit, as there is one label for both.
    const char* state = item_.IsFailed ? "chat.state.failed" : item_.IsEdited ? "chat.state.edited" : nullptr;
    ShowText(*stateText, state ? Texts::Get(state) : "");
    stateText->color = item_.IsFailed ? kFailedColor : timeText->color;
    failedSign->SetActive(item_.IsFailed);
    sendingSpinner->SetActive(item_.IsMine && item_.IsPending);

    const bool read = item_.Receipt == ChatMessageReceipt::Read;
    // At most one tick image is active, so LineUp reserves the width of one. A receipt other than
    // None and Read shows the first.
    firstTick->GetNode().SetActive(item_.Receipt != ChatMessageReceipt::None && !read);
    firstTick->color = sentColor;
    secondTick->GetNode().SetActive(read);  // its picture has both ticks
    secondTick->color = readColor;
}

void ChatBubbleItemVornView::BindReply() {
    const auto& reply = item_.Reply;
    replyBlock->GetNode().SetActive(reply.has_value());
    if (!reply) return;
    // A quote leads to its message only if that is available and has a server id; otherwise the
    // block is shown but can't be clicked.
    replyBlock->interactable = !reply->IsUnavailable && !reply->ServerMessageId.empty();
    replySenderText->SetText(reply->IsUnavailable ? "" : reply->SenderName);
    replyExcerptText->SetText(reply->IsUnavailable ? Texts::Get("chat.reply.unavailable")
                                                   : ChatText::Excerpt(reply->Excerpt));
}

// Chips are built when a message needs more than the row has, and are then kept. The loop runs
// over the chips, not the reactions, so that those left from an earlier message are hidden.
void ChatBubbleItemVornView::BindReactions() {
    while (reactionsRoot->Children().size() < item_.Reactions.size())
        Templates::Build("Chat_Reaction_Chip", *reactionsRoot);
    for (std::size_t i = 0; i < reactionsRoot->Children().size(); ++i) {
        Node& chip = reactionsRoot->Child(i);
        chip.SetActive(i < item_.Reactions.size());
        if (!chip.ActiveSelf()) continue;

        const auto& reaction = item_.Reactions[i];
        const Sprite picture = environment_->reactionIcon(reaction.Slug);
        Node& icon = chip.At("Icon");
        icon.Find<Image>()->sprite = picture;
        icon.SetActive(bool(picture));
        // Set before LineUp, which reads an icon's size from its rect.
        icon.rect.SetSize({kChipIcon, kChipIcon});

        std::string text = picture ? "" : reaction.Label;
        // A count of 1 is left out. With a picture, three reactions read "3"; without one, the
        // label and " 3".
        if (reaction.Count > 1) text += (picture ? "" : " ") + ChatText::LocalDigits(std::to_string(reaction.Count));
        auto& label = *chip.At("Text").Find<Label>();
        // The weight affects the text's width, so it is set before LineUp measures the label.
        label.style.weight = reaction.IsMine ? 900 : 600;
        ShowText(label, text);

        chip.name = "Chip_" + reaction.Slug;
        // ReactionsWidth and PlaceReactions rely on this size, so it must be final before the row
        // is measured.
        chip.rect.SetSize({LineUp(chip, kChipPadding, kChipHeight), kChipHeight});
        chip.Find<Panel>()->style = reaction.IsMine ? "chat.chip.own" : "chat.chip";
        // The slug is copied into the lambda, because item_ is replaced at the next Bind.
        chip.Find<Button>()->SetClick(this, [this, slug = reaction.Slug] { ReactionTapped.Raise(slug); });
    }
}

// Reads item_ to choose the side, so it belongs after Bind, and a row bound anew while selected
// needs another call.
void ChatBubbleItemVornView::SetSelection(Selection selection) {
    selectionMode_ = selection.isOpen;
    rowSelectionHitArea->SetActive(selection.isOpen);
    selectionHighlight->SetActive(selection.hasThisRow);
    if (!selection.hasThisRow) return;
    Rect& check = selectionHighlight->Child(0).rect;  // on the side that the bubble leaves free
    check.anchorMin.x = check.anchorMax.x = item_.IsMine ? 0 : 1;
    // copysign fixes the sign whatever it was, so repeated calls don't flip it: an offset of 30
    // becomes 30 at the left edge and -30 at the right.
    check.position.x = std::copysign(check.position.x, item_.IsMine ? 1 : -1);
}

// Needs SetSelection with an open selection first, as the area that takes over the touch is
// inactive until then.
void ChatBubbleItemVornView::BeginDragSelection(Touch& touch) {
    if (rowSelectionHitArea->Active()) Pointer::HandOver(touch, *rowSelectionHitArea);
}

void ChatBubbleItemVornView::HighlightReplyTarget(double seconds) {
    Graphic& highlight = *replyTargetHighlight;
    Tween::Kill(highlight);
    // A highlight still visible goes on from its present alpha, so a second call doesn't make it
    // blink.
    if (!highlight.GetNode().ActiveSelf()) highlight.color.a = 0;
    highlight.GetNode().SetActive(true);
    Sequence(highlight)
        .Append(Tween::Fade(highlight, kReplyHighlightAlpha, replyHighlightFadeIn).SetEase(Ease::OutQuad))
        .AppendWait(std::max(0.0, seconds - replyHighlightFadeIn - replyHighlightFadeOut))
        .Append(Tween::Fade(highlight, 0, replyHighlightFadeOut).SetEase(Ease::InQuad))
        .Call(this, [this] { replyTargetHighlight->GetNode().SetActive(false); })
        .SetRealTime();
}

const TypeOf<ChatTextMessageItemVornView> ChatTextMessageItemVornView::type{
    "Gloamtide.Features.Chat.ChatTextMessageItemVornView", {Base<ChatBubbleItemVornView>()}};

void ChatTextMessageItemVornView::BindContent() {
    ChatBubbleItemVornView::BindContent();
    // The bubble only asks whether the state is Normal, so the order of the other three has no
    // effect on its size.
    bubble->SetState(item_.IsEdited    ? MessageState::Edited
                     : item_.IsPending ? MessageState::Pending
                     : item_.IsFailed  ? MessageState::Failed
                                       : MessageState::Normal);
    bubble->SetMessage(WithoutGaps(item_.Text));
}

const TypeOf<ChatStickerMessageItemVornView> ChatStickerMessageItemVornView::type{
    "Gloamtide.Features.Chat.ChatStickerMessageItemVornView",
    {Base<ChatBubbleItemVornView>(), Field("sticker", &ChatStickerMessageItemVornView::sticker)}};

void ChatStickerMessageItemVornView::BindContent() {
    ChatBubbleItemVornView::BindContent();
    sticker->Show(item_.StickerId, environment_->stickerRenderer.Get());
}

// The slot gives up its sticker before the row is pooled; the next BindContent shows another.
void ChatStickerMessageItemVornView::OnReleaseToPool() {
    sticker->Release();
    ChatBubbleItemVornView::OnReleaseToPool();
}

// The two sticker pools stay separate even if both prefabs name the same template, and each pool
// gets the full prewarm count.
ChatMessageItemViewPool::ChatMessageItemViewPool(const Prefabs& prefabs, Node& poolRoot, int prewarmPerType)
    : myText_(prefabs.myText, poolRoot, prewarmPerType),
      otherText_(prefabs.otherText, poolRoot, prewarmPerType),
      mySticker_(prefabs.mySticker, poolRoot, prewarmPerType),
      otherSticker_(prefabs.otherSticker, poolRoot, prewarmPerType),
      clanEvent_(prefabs.clanEvent, poolRoot, prewarmPerType) {}

// The side doesn't matter for a clan event, and a kind not named here gets a text row. Look up the
// pool before releasing a row, since the release empties the item that the choice depends on.
ChatMessageItemViewPool::Pool& ChatMessageItemViewPool::For(const ChatTimelineItemPresentation& item) {
    if (item.Kind == ChatTimelineItemKind::ClanEvent) return clanEvent_;
    if (item.Kind == ChatTimelineItemKind::Sticker) return item.IsMine ? mySticker_ : otherSticker_;
    return item.IsMine ? myText_ : otherText_;
}

}  // namespace chat
