/*
 * Holds four independent helpers of the conversation screen: a gate and a popup about the phone
 * number, a sheet of report reasons, and a layout that follows the screen's visible width. The
 * gate checks its condition again and again, and the layout is fitted anew after each frame, so
 * neither has to be told of a change. The sheet keeps one callback between Show and the choice.
 */
#include "social/direct/screen/conversation_screen_parts.h"

#include "account/signin/linking/sync_account_flow_presenter.h"
#include "chat/runtime/chat_adapters.h"
#include "engine/device/texts.h"
#include "engine/view/canvas.h"
#include "ui/popups/popup_message.h"

namespace social {

using namespace engine;

const TypeOf<SocialChatPhoneNumberGate> SocialChatPhoneNumberGate::type{
    "Features.Social.SocialChatPhoneNumberGate",
    {Field("panel", &SocialChatPhoneNumberGate::panel), Operation("Connect", &SocialChatPhoneNumberGate::Connect)}};

bool SocialChatPhoneNumberGate::Refresh() {
    const bool isShut = !chat::ServiceBackedChatPhoneVerificationProvider(true).HasVerifiedPhoneNumber();
    panel->SetActive(isShut);
    return isShut;
}

// Connect reports nothing back, so this check is what opens the gate once a number is verified. It
// runs at most four times a second, and nextCheck_ starts at 0 so that the first frame already
// checks.
void SocialChatPhoneNumberGate::OnFrame(double) {
    constexpr double kCheckEvery = 0.25;
    if (Loop::Get().real.now < nextCheck_) return;
    nextCheck_ = Loop::Get().real.now + kCheckEvery;
    Refresh();
}

void SocialChatPhoneNumberGate::Connect() {
    // Reuses the presenter from an earlier tap instead of adding another.
    GetNode().FindOrAdd<account::SyncAccountFlowPresenter>().StartSyncMobileFlow();
}

const TypeOf<PhoneNumberRequiredClickHandler> PhoneNumberRequiredClickHandler::type{
    "Features.Social.PhoneNumberRequiredClickHandler",
    {Operation("ShowPopup", &PhoneNumberRequiredClickHandler::ShowPopup)}};

void PhoneNumberRequiredClickHandler::ShowPopup() {
    ui::Popup_Message::Show({.Title = Texts::Get("Global.Popup.Messages.Title.PhoneNumberRequired"),
                             .Content = Texts::Get("Global.Popup.Messages.Message.PhoneNumberRequired")});
}

const TypeOf<SocialChatReportReasonView> SocialChatReportReasonView::type{
    "Features.Social.SocialChatReportReasonView",
    {Field("reasonButtons", &SocialChatReportReasonView::reasonButtons),
     Operation("Hide", &SocialChatReportReasonView::Hide)}};

void SocialChatReportReasonView::OnCreate() {
    // The label is read at the tap and not here, so the reason is the text that the button shows
    // at that moment.
    for (const Ref<Button>& button : reasonButtons)
        button->clicked.Add(this, [this, button] { Choose(button->GetNode().FindBelow<Label>()->Text()); });
}

// A callback left from an earlier Show is replaced. Moving the node to the end puts it after its
// siblings.
void SocialChatReportReasonView::Show(Callback<void(std::string)> onSelected) {
    selected_ = std::move(onSelected);
    GetNode().SetActive(true);
    GetNode().MakeLast();
}

void SocialChatReportReasonView::Hide() {
    // Closing the sheet without a choice drops the callback, so it is never called for that Show.
    selected_ = {};
    GetNode().SetActive(false);
}

void SocialChatReportReasonView::Choose(std::string reason) {
    // Copied first because Hide empties selected_. Hiding comes before the call, so a callback
    // that shows the sheet again doesn't get it closed.
    const auto selected = selected_;
    Hide();
    selected(std::move(reason));
}

const TypeOf<SocialDirectChatLayout> SocialDirectChatLayout::type{"Features.Social.SocialDirectChatLayout", {}};

// Takes the overlap of the parent and the screen in the parent's coordinates. If the parent spans
// -600 to 600 and the screen -500 to 700, the overlap is -500 to 600: the width is 1100 and the
// position 50 from the parent's centre.
void SocialDirectChatLayout::FitToViewport() {
    const Node& parent = *GetNode().Parent();
    const Area room = parent.rect.Local();
    const double left = std::max(room.x, ScreenToLocal(parent, {0, 0}).x);
    const double right = std::min(room.Right(), ScreenToLocal(parent, {double(Screen::width), 0}).x);
    // Without an overlap the last good size stays. Written this way, the test also stops on a NaN,
    // which compares as false.
    if (!(right > left)) return;
    Rect& rect = GetNode().rect;
    // With both anchors in the middle, the width doesn't also grow with the parent's.
    rect.anchorMin.x = 0.5;
    rect.anchorMax.x = 0.5;
    rect.sizeDelta.x = right - left;
    rect.position.x = (left + right) / 2 - room.Center().x;
}

}  // namespace social
