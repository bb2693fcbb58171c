#pragma once
#include "engine/view/button.h"
#include "engine/view/layout.h"
#include "engine/view/portrait.h"
#include "foundation/util/date_time.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// Beside a label: as wide as its text, up to a limit at which it wraps.
class TextMaxWidthLayout final : public engine::LayoutElement {
public:
    static const engine::TypeOf<TextMaxWidthLayout> type;
    double maxWidth = 560;
    void Measure() override;
};

struct MatchChatMessageDto {
    std::string Username, Content;
    foundation::DateTime SendDateTime{};
};

/// One message. The plain template is for the player's own, the flipped one for the others'.
class MatchChatMessageView final : public VornView {
public:
    static const engine::TypeOf<MatchChatMessageView> type;
    void SetMessage(const MatchChatMessageDto& message);
    /// A tap on the bubble then offers the report button, if the template allows reports.
    void SetReportAction(engine::Callback<void()> action) { onReport_ = std::move(action); }
    void SetRoleText(const std::string& text, engine::Color color);
    void SetAvatar(const std::string& avatarId);
    void SetPlayerNumber(int number);
    /// Of several messages in a row from one sender, only the first shows who it is.
    void SetGroupedWithPrevious(bool grouped);
    void ResetView() override { GetNode().Destroy(); }
    void OnCreate() override;

private:
    bool canReport = true;
    engine::Ref<engine::Button> bubbleButton, reportButton;
    engine::Ref<engine::Node> avatarVisual, headerRow, rolePill;
    engine::Ref<engine::Portrait> avatarImage;
    engine::Ref<engine::Label> playerNumberText, userNameText, roleText, contentText, dateTimeText;
    engine::Callback<void()> onReport_;
};

}  // namespace match
