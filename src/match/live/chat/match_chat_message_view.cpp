#include "match/live/chat/match_chat_message_view.h"

#include "assets/avatars/avatar_image.h"
#include "chat/presenters/chat_timeline_presenter.h"
#include "chat/views/chat_view_helpers.h"
#include "foundation/util/utility.h"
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
static std::string TimeTextOf(foundation::TimeSpan age) {
    const bool isSound = age >= age.zero() && age < std::chrono::days(1);
    const foundation::DateTime now = foundation::Utility::GetDateTimeUtc();
    return chat::ChatText::LocalDigits(chat::SentTimeText(foundation::ToLocal(isSound ? now - age : now)));
}

void TextMaxWidthLayout::Measure() {
    constexpr double kSlack = 2;  // so that rounding never wraps the last word
    auto* text = GetNode().Find<Label>();
    if (!text) return;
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
        reportButton->GetNode().SetActive(false);
        onReport_();
    });
}

void MatchChatMessageView::SetMessage(const MatchChatMessageDto& message) {
    userNameText->SetText(message.Username);
    contentText->SetText(message.Content);
    dateTimeText->SetText(TimeTextOf(message.SendDateTime));
}

void MatchChatMessageView::SetRoleText(const std::string& text, Color color) {
    roleText->SetText(text);
    roleText->color = color;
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
