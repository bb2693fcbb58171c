/*
 * Shows one chat message with its sender, role and age, and sizes the bubble to its text. A tap on
 * the bubble shows or hides the report button, and a tap on that runs the action given by the
 * presenter. The age is worked out anew from the send time whenever the clock asks for it, so it
 * doesn't stay at the value it had when the card was built.
 */
#include "match/live/chat/match_chat_message_view.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/paragraph.h"
#include "foundation/util/utility.h"
#include "ui/util/clock_text.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<TextMaxWidthLayout> TextMaxWidthLayout::type{
    "Vorn.TextMaxWidthLayout", {Base<LayoutElement>(), Field("maxWidth", &TextMaxWidthLayout::maxWidth)}};
const TypeOf<MatchChatMessageView> MatchChatMessageView::type{
    "Vorn.MatchChatMessageView",
    {Base<VornView>(), Field("canReport", &MatchChatMessageView::canReport),
     Field("bubbleButton", &MatchChatMessageView::bubbleButton),
     Field("reportButton", &MatchChatMessageView::reportButton),
     Field("avatarVisual", &MatchChatMessageView::avatarVisual), Field("headerRow", &MatchChatMessageView::headerRow),
     Field("rolePill", &MatchChatMessageView::rolePill), Field("avatarImage", &MatchChatMessageView::avatarImage),
     Field("playerNumberText", &MatchChatMessageView::playerNumberText),
     Field("userNameText", &MatchChatMessageView::userNameText), Field("roleText", &MatchChatMessageView::roleText),
     Field("contentText", &MatchChatMessageView::contentText),
     Field("dateTimeText", &MatchChatMessageView::dateTimeText)}};

/// An age that can't be from this match counts as none.
static std::string AgeText(foundation::TimeSpan age) {
    using namespace std::chrono;
    // A negative age, as from clocks that disagree, is below one minute too. An age of 3 minutes
    // 40 seconds gives 3 minutes below, and 125 minutes gives 2 hours, since floor drops the rest.
    if (age < minutes(1) || age >= days(1)) return Texts::Get("match_chat.age.moments");
    if (age < hours(1)) return Texts::Get("match_chat.age.minutes", {std::to_string(floor<minutes>(age).count())});
    return Texts::Get("match_chat.age.hours", {std::to_string(floor<hours>(age).count())});
}

void TextMaxWidthLayout::Measure() {
    constexpr double kSlack = 2;  // so that rounding never wraps the last word
    auto* text = GetNode().Find<Label>();
    if (!text) return;
    // The height depends on where the text wraps, so it is measured at the width the node really
    // has. While that is still 0, the preferred width stands in for it.
    const double width = GetNode().rect.Size().x;
    preferred.x = std::min(maxWidth, text->PreferredWidth() + kSlack);
    preferred.y = text->PreferredHeight(width > 0 ? width : preferred.x);
}

void MatchChatMessageView::OnCreate() {
    bubbleButton->clicked.Add(this, [this] {
        Node& report = reportButton->GetNode();
        if (canReport && onReport_.Alive()) report.SetActive(!report.ActiveSelf());
    });
    reportButton->clicked.Add(this, [this] {
        // Hidden before the action runs, so another report needs a new tap on the bubble.
        reportButton->GetNode().SetActive(false);
        onReport_();
    });
}

void MatchChatMessageView::SetMessage(const MatchChatMessageDto& message) {
    userNameText->SetText(message.Username);
    contentText->SetText(SingleParagraph(message.Content));
    if (message.SendDateTime == foundation::DateTime()) return;  // only the caller knows what to show
    // The send time is captured by value, so the function doesn't need the message once this call
    // has returned.
    ui::ShowByClock(*dateTimeText, {this, [sent = message.SendDateTime] {
                                        return AgeText(foundation::Utility::GetDateTimeUtc() - sent);
                                    }});
}

void MatchChatMessageView::SetRoleText(const std::string& text, Color color) {
    roleText->SetText(text);
    roleText->color = color;
    // An empty text hides the pill. A sender without a role never gets here, so the pill then
    // stays as the template has it.
    rolePill->SetActive(!text.empty());
}

void MatchChatMessageView::SetAvatar(const std::string& avatarId) {
    assets::AvatarImage::SetAvatarIcon(*avatarImage, avatarId);
}

void MatchChatMessageView::SetPlayerNumber(int number) { playerNumberText->SetText(ui::NumberText(number)); }

void MatchChatMessageView::SetGroupedWithPrevious(bool grouped) {
    avatarVisual->SetActive(!grouped);
    headerRow->SetActive(!grouped);
}

}  // namespace match
