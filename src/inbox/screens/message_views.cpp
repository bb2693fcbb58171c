/*
 * Fills the rows of the inbox with their messages and runs what the player taps on them. Setup
 * binds a row: it writes the times, lets the derived row fill itself through Bind, then sets the
 * first state, which ApplyState turns into buttons. A tap that needs an outcome goes through Run,
 * which disables the row until AwaitAction has the outcome and hands it to OnActionFinished; there
 * a row may leave the list by raising Dismissed. Rows are used again for other messages, so Bind
 * and ApplyState must write over whatever the former message left.
 */
#include "inbox/screens/message_views.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/paragraph.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/clock_text.h"
#include "inbox/messages/advance_inbox_repository_service.h"
#include "inbox/messages/advance_inbox_reward_mapper.h"
#include "net/http/send_once.h"

namespace inbox {

using namespace engine;
namespace Resolver = AdvanceInboxActionResolver;
using Marquee = AdvanceInboxMarqueeText;
using NewsRow = AdvanceInboxNewsMessageView;
using GiftCodeRow = AdvanceInboxGiftCodeMessageView;
using RequestRow = AdvanceInboxRequestMessageView;

const TypeOf<AdvanceInboxMessageView> AdvanceInboxMessageView::type{
    "Features.AdvanceInbox.AdvanceInboxMessageView",
    {Field("dateText", &AdvanceInboxMessageView::dateText), Field("timeText", &AdvanceInboxMessageView::timeText),
     Operation("Execute", &AdvanceInboxMessageView::Execute)}};

const TypeOf<AdvanceInboxMarqueeText> AdvanceInboxMarqueeText::type{
    "Features.AdvanceInbox.AdvanceInboxMarqueeText",
    {Field("label", &Marquee::label), Field("pixelsPerSecond", &Marquee::pixelsPerSecond), Field("gap", &Marquee::gap),
     Field("startDelay", &Marquee::startDelay)}};

const TypeOf<AdvanceInboxNewsMessageView> AdvanceInboxNewsMessageView::type{
    "Features.AdvanceInbox.AdvanceInboxNewsMessageView",
    {Base<AdvanceInboxMessageView>(), Field("titleMarquee", &NewsRow::titleMarquee),
     Field("picture", &NewsRow::picture), Field("descriptionText", &NewsRow::descriptionText),
     Field("moreOptionLabel", &NewsRow::moreOptionLabel), Field("actionLabel", &NewsRow::actionLabel),
     Field("descriptionLayout", &NewsRow::descriptionLayout), Field("moreOptionSection", &NewsRow::moreOptionSection),
     Field("arrowIcon", &NewsRow::arrowIcon), Field("actionSection", &NewsRow::actionSection),
     Field("actionButton", &NewsRow::actionButton), Field("summaryCharacterCount", &NewsRow::summaryCharacterCount),
     Field("expandDuration", &NewsRow::expandDuration), Field("expandedArrowAngle", &NewsRow::expandedArrowAngle),
     Operation("ToggleExpansion", &NewsRow::ToggleExpansion)}};

const TypeOf<AdvanceInboxGiftCodeMessageView> AdvanceInboxGiftCodeMessageView::type{
    "Features.AdvanceInbox.AdvanceInboxGiftCodeMessageView",
    {Base<AdvanceInboxMessageView>(), Field("titleText", &GiftCodeRow::titleText),
     Field("descriptionText", &GiftCodeRow::descriptionText), Field("giftCodeText", &GiftCodeRow::giftCodeText),
     Field("copyButton", &GiftCodeRow::copyButton), Operation("Copy", &GiftCodeRow::Copy)}};

const TypeOf<AdvanceInboxRequestMessageView> AdvanceInboxRequestMessageView::type{
    "Features.AdvanceInbox.AdvanceInboxRequestMessageView",
    {Base<AdvanceInboxMessageView>(), Field("avatarImage", &RequestRow::avatarImage),
     Field("usernameText", &RequestRow::usernameText), Field("descriptionText", &RequestRow::descriptionText),
     Field("acceptButton", &RequestRow::acceptButton), Field("rejectButton", &RequestRow::rejectButton),
     Operation("Reject", &RequestRow::Reject)}};

const TypeOf<AdvanceInboxRewardMessageView> AdvanceInboxRewardMessageView::type{
    "Features.AdvanceInbox.AdvanceInboxRewardMessageView",
    {Base<AdvanceInboxMessageView>(), Field("titleText", &AdvanceInboxRewardMessageView::titleText),
     Field("rewardText", &AdvanceInboxRewardMessageView::rewardText),
     Field("claimButton", &AdvanceInboxRewardMessageView::claimButton)}};

namespace {

std::string WithBlanksFor(std::string text, std::initializer_list<std::string_view> marks) {
    // The blank that is put in holds no mark, so searching on from the same place comes to an end.
    for (const std::string_view mark : marks)
        for (auto at = text.find(mark); at != std::string::npos; at = text.find(mark, at))
            text.replace(at, mark.size(), " ");
    return text;
}

std::string WithThousands(double amount) {
    std::string digits = std::to_string(std::llround(std::max(0.0, amount)));
    for (int at = int(digits.size()) - 3; at > 0; at -= 3)
        digits.insert(std::size_t(at), ",");
    return utf8::PersianDigits(digits);
}

// The results are names of sprites. A type without a picture of its own gets the letter.
const char* PictureOfNews(InboxMessageType type) {
    switch (type) {
    case InboxMessageType::News: return "newspaper";
    case InboxMessageType::System: return "shield";
    case InboxMessageType::Event: return "party";
    case InboxMessageType::SeasonPass: return "ticket";
    default: return "letter";
    }
}

}  // namespace

void ShowActionLabel(Label& label, const InboxMessage& message, const char* defaultKey) {
    const std::string asked = Resolver::GetActionLabel(message);
    label.SetText(asked.empty() ? Texts::Get(defaultKey) : asked);
}

void AdvanceInboxMessageView::Setup(MessagePtr message, RowCallback onExpandRequested) {
    // Ended first, so that the outcome of an action on the former message can't reach the new one.
    binding_.End();
    message_ = std::move(message);
    onExpandRequested_ = std::move(onExpandRequested);
    isDismissed_ = false;
    dateText->SetText(FormatDate(message_->CreatedAt));
    timeText->SetText(FormatTime(message_->CreatedAt));
    // Comes after message_ is set, because the news row reads Message() in its Bind, and before
    // the state, so that ApplyState has the last word on the buttons.
    Bind(*message_);
    SetState(Resolver::ResolveInitialState(*message_));
    // Gives the buttons back while the request is still out. requestInFlight_ stays set, so the
    // row still can't be reused.
    foundation::Listen<net::OutcomeIsSought>(&binding_, [this] {
        if (requestInFlight_) SetState(InboxMessageState::Active);  // the next tap is answered
    });
}

// The callback for expanding is gone after this, so the row must go through Setup again before it
// is opened.
void AdvanceInboxMessageView::ReleaseBinding() {
    binding_.End();
    onExpandRequested_ = {};
}

void AdvanceInboxMessageView::SetState(InboxMessageState state) {
    state_ = state;
    // Holds as well for a message that is already claimed when Setup binds it.
    if (state == InboxMessageState::Claimed) MarkRead();
    ApplyState(state);
}

void AdvanceInboxMessageView::Run(Action action) {
    if (state_ != InboxMessageState::Active || isDismissed_) return;
    // State and flag are set before the action is called, so they can't overwrite an outcome that
    // comes at once. A second tap finds the row Disabled and does nothing.
    SetState(InboxMessageState::Disabled);
    requestInFlight_ = true;
    AwaitAction(action(message_)).StopWith(binding_);
}

Task<> AdvanceInboxMessageView::AwaitAction(Task<InboxActionOutcome> action) {
    const InboxActionOutcome outcome = co_await action;
    // Cleared before the hook below, since a row that leaves the list there may be wanted for the
    // next message right away.
    requestInFlight_ = false;
    SetState(outcome.state);
    // Last, because it may raise Dismissed: the list then releases this row and may bind it to
    // another message, so nothing of the row may be touched afterwards.
    OnActionFinished(outcome);
}

void AdvanceInboxMessageView::DismissRow() {
    // A second call for the same message does nothing, so the repository isn't asked to dismiss it
    // twice.
    if (std::exchange(isDismissed_, true)) return;
    AdvanceInboxRepositoryService::Get().DismissMessage(*message_);
    Dismissed.Raise(*this);
}

// Gives the date in the solar calendar without leading zeros, or an empty text for a message
// without a time.
std::string AdvanceInboxMessageView::FormatDate(std::optional<foundation::DateTime> time) {
    if (!time) return "";
    const auto [year, month, day] = foundation::ToSolarDate(*time);
    return utf8::PersianDigits(fmt::format("{}/{}/{}", year, month, day));
}

// Uses the clock of twelve hours: 13:05 gives 1:05 with the text for after noon, and 00:30 gives
// 12:30 with the one for before noon.
std::string AdvanceInboxMessageView::FormatTime(std::optional<foundation::DateTime> time) {
    if (!time) return "";
    // Taking off the whole days leaves the time since midnight.
    const std::chrono::hh_mm_ss clock(*time - std::chrono::floor<std::chrono::days>(*time));
    const std::string digits = fmt::format("{}:{}", std::chrono::make12(clock.hours()).count(),
                                           foundation::TwoDigits(clock.minutes().count()));
    return utf8::PersianDigits(digits) + " " +
           Texts::Get(std::chrono::is_am(clock.hours()) ? "inbox.BeforeNoon" : "inbox.AfterNoon");
}

// The marks turn into blanks before the length is taken, so a mark of six characters counts as
// one. With a count of 60, a line of 60 stays whole, while one of 61 is cut to 60 and gets the
// dots on top of that.
std::string AdvanceInboxMessageView::Summarize(const std::string& body, int count) {
    const std::string line = SingleParagraph(WithBlanksFor(body, {"&#x20;", "&#32;", "&nbsp;"}));
    return utf8::Units(line) > count ? std::string(utf8::Cut(line, count)) + "..." : line;
}

void AdvanceInboxMarqueeText::Apply(const std::string& text) {
    label->SetText(text);
    Rebuild();
}

void AdvanceInboxMarqueeText::Rebuild() {
    Rect& text = label->GetNode().rect;
    const double width = std::ceil(label->PreferredWidth());
    const double room = GetNode().rect.Size().x;
    // With the pivot at the right edge, position.x tells where the text ends, which the sums in
    // OnFrame rely on.
    text.pivot.x = 1;
    text.SetWidth(width);
    text.position.x = 0;
    elapsed_ = 0;
    // The extra pixel makes up for the rounding above: a text of 200.2 in a room of 200.5 is given
    // 201, which is not more than 201.5, so it stays still.
    overflows_ = room > 0 && width > room + 1 && pixelsPerSecond > 0;
}

// Moves the text to the right until it is out of sight, then lets it come in again from the left.
// With a text of 300, a room of 200 and the default gap of 60, right is 360 and left is -260. The
// text rests at 0 for 1.5 seconds, reaches 360 after 9 more at 40 pixels a second, and jumps to
// -260.
void AdvanceInboxMarqueeText::OnFrame(double seconds) {
    if (!overflows_) return;
    elapsed_ += seconds;
    Rect& text = label->GetNode().rect;
    const double right = text.Size().x + gap;
    const double left = -(GetNode().rect.Size().x + gap);
    const double travelled = std::max(0.0, elapsed_ - startDelay) * pixelsPerSecond;
    // Subtracting left shifts the start of the cycle, so that nothing travelled gives position 0:
    // -260 + fmod(260, 620). The delay isn't repeated in later rounds, which take 620 pixels each.
    text.position.x = left + std::fmod(travelled - left, right - left);
}

void AdvanceInboxNewsMessageView::Bind(const InboxMessage& message) {
    const InboxActionKind kind = Resolver::Resolve(message);
    const bool isBanInfo = kind == InboxActionKind::OpenBanInfo;
    // Only a link and the ban info get a button. For other kinds the label is written too, but its
    // section stays hidden.
    hasAction_ = isBanInfo || kind == InboxActionKind::OpenUrl;
    ShowActionLabel(*actionLabel, message,
                    isBanInfo ? "inbox.DefaultBanInfoButtonLabel" : "inbox.DefaultOpenUrlButtonLabel");
    titleMarquee->Apply(message.Title);
    picture->sprite = Sprite::Named(PictureOfNews(message.Type));
    // A body no longer than the summary starts open and has nothing to toggle.
    isExpanded_ = utf8::Units(message.Body) <= summaryCharacterCount;
    moreOptionSection->SetActive(!isExpanded_);
    ApplyDescription(0);
}

void AdvanceInboxNewsMessageView::ApplyDescription(double seconds) {
    // A tween that still runs would go on writing the same height and angle, so it ends first.
    Tween::Kill(*this);
    const std::string& body = Message()->Body;
    descriptionText->SetText(isExpanded_ ? body : Summarize(body, summaryCharacterCount));
    moreOptionLabel->SetKey(isExpanded_ ? "inbox.MoreOptionCollapseLabel" : "inbox.MoreOptionExpandLabel");
    actionSection->SetActive(hasAction_ && isExpanded_);

    Rect& text = descriptionText->GetNode().rect;
    // Measured after the new text is set, at the width the label has now.
    text.SetHeight(std::ceil(descriptionText->PreferredHeight(text.Size().x)));
    // Starts from what is on screen, so a toggle halfway through turns back without a jump. From
    // height 40 to 100 and angle 0 to 180, a progress of 0.5 gives 70 and 90.
    const auto show = [this, fromHeight = descriptionLayout->preferred.y, toHeight = text.Size().y,
                       fromAngle = arrowIcon->rect.rotation](double progress) {
        descriptionLayout->preferred.y = std::lerp(fromHeight, toHeight, progress);
        arrowIcon->rect.rotation = std::lerp(fromAngle, isExpanded_ ? expandedArrowAngle : 0, progress);
    };
    if (seconds <= 0) return show(1);
    Tween::Steps(*this, seconds, show).SetEase(Ease::OutCubic);
}

void AdvanceInboxNewsMessageView::ToggleExpansion() {
    isExpanded_ = !isExpanded_;
    ApplyDescription(expandDuration);
    // Closing stops here. The list closes the other rows when one opens, and they must not ask it
    // for the same in turn.
    if (!isExpanded_) return;
    MarkRead();
    RequestExclusiveExpand();
}

// A short body has no toggle, so it stays open when another row opens.
void AdvanceInboxNewsMessageView::Collapse() {
    if (isExpanded_ && moreOptionSection->ActiveSelf()) ToggleExpansion();
}

// Toggling marks the message read and tells the list; the second call then replaces the tween with
// its end.
void AdvanceInboxNewsMessageView::Focus() {
    if (isExpanded_) return;
    ToggleExpansion();
    ApplyDescription(0);  // the list scrolls by the row's final height
}

void AdvanceInboxNewsMessageView::ApplyState(InboxMessageState state) {
    actionButton->interactable = state == InboxMessageState::Active;
}

void AdvanceInboxGiftCodeMessageView::Bind(const InboxMessage& message) {
    const std::string code = Resolver::GetGiftCode(message);
    titleText->SetText(message.Title);
    descriptionText->SetText(SingleParagraph(message.Body));
    giftCodeText->SetText(code);
    copyButton->SetActive(!code.empty());
}

// Doesn't go through Run, so the row isn't disabled and the code can be copied again.
void AdvanceInboxGiftCodeMessageView::Copy() {
    AdvanceInboxMessageActionController::CopyGiftCode(*Message());
    MarkRead();
}

// Friend requests and invitations share one template, so a row may have served either before. That
// is why the accept button is switched on as well as off.
void AdvanceInboxRequestMessageView::Bind(const InboxMessage& message) {
    // Without a sender the defaults are written, which clears the name of the player shown before.
    const InboxSender sender = message.Sender.value_or(InboxSender());
    usernameText->SetText(sender.ProfileName);
    assets::AvatarImage::SetAvatarIcon(*avatarImage, sender.AvatarId);
    if (message.Type == InboxMessageType::FriendRequest)
        descriptionText->SetKey("inbox.FriendRequestBody");
    else if (message.Type == InboxMessageType::MatchInvite)
        descriptionText->SetKey("inbox.MatchInviteBody");
    else
        descriptionText->SetText(message.Body);
    // No match is joined from the inbox, so an invitation to one can only be put away.
    acceptButton->GetNode().SetActive(message.Type != InboxMessageType::MatchInvite);
}

void AdvanceInboxRequestMessageView::ApplyState(InboxMessageState state) {
    acceptButton->interactable = state == InboxMessageState::Active;
    rejectButton->interactable = state == InboxMessageState::Active;
}

// An answered request leaves the list. With any other outcome the row stays, in the state that
// AwaitAction has just set.
void AdvanceInboxRequestMessageView::OnActionFinished(InboxActionOutcome outcome) {
    if (outcome.dismiss || outcome.state == InboxMessageState::Claimed) DismissRow();
}

// The body goes first, then the name of the package, then the items: 1500 of Gold and 20 of Gems
// read 1,500 Gold + 20 Gems, in Persian digits. A message with none of these gives an empty text.
std::string AdvanceInboxRewardMessageView::RewardText(const InboxMessage& message) {
    if (!IsBlank(message.Body)) return SingleParagraph(message.Body);
    if (!message.Reward) return "";
    if (!IsBlank(message.Reward->PackageName)) return message.Reward->PackageName;
    std::vector<std::string> items;
    for (auto& item : message.Reward->Items)
        items.push_back(WithThousands(item.Amount) + " " + item.CurrencyName);
    return Join(items, " + ");
}

void AdvanceInboxRewardMessageView::Bind(const InboxMessage& message) {
    titleText->SetText(IsBlank(message.Title) ? Texts::Get("inbox.DefaultRewardTitle") : message.Title);
    rewardText->SetText(RewardText(message));
}

void AdvanceInboxRewardMessageView::ApplyState(InboxMessageState state) {
    claimButton->interactable = state == InboxMessageState::Active;
    // Set both ways, since the row may have hidden its button for an earlier message.
    claimButton->GetNode().SetActive(state != InboxMessageState::Claimed);
}

void AdvanceInboxRewardMessageView::OnActionFinished(InboxActionOutcome outcome) {
    // Unless both hold, the row just keeps the state that it was given.
    if (!outcome.dismiss || !Message()->HasClaimedReward()) return;
    // A late outcome still settles the row, but the reward isn't presented.
    if (!outcome.isLate) AdvanceInboxRewardPresenter::Present(*Message()->Reward);
    if (Resolver::IsSettled(*Message()))
        DismissRow();
    else
        Dismissed.Raise(*this);  // the list shows what the message still has
}

}  // namespace inbox
