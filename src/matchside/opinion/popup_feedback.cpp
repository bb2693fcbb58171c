/*
 * Sends the text typed into a popup as a report and tells the player how it went. The confirm
 * button starts SendFeedbackRequest, which waits for SendBehindOverlay and then either closes the
 * popup or lets the player try again. The draft is tied to the input in OnCreate and ended only
 * after a success, so a text that failed to send isn't lost.
 */
#include "matchside/opinion/popup_feedback.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/data/drafts.h"
#include "net/http/feedback_request.h"
#include "net/http/send_report.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;

namespace matchside {
namespace {

using Messages = ui::MessagePopupTitleAndContentContainer;
using net::FeedbackRequest;

constexpr const char* kDraft = "feedback";

// The text is taken by value, so the coroutine has its own copy while it waits. The overlay is a
// local of this function and is therefore gone before the caller shows its message.
Task<net::RawReply> SendBehindOverlay(std::string text) {
    const ui::Loading loading("");
    const net::RawReply reply = co_await net::SendReport(FeedbackRequest(text));
    if (reply.success) foundation::EndTyped(kDraft, text);
    co_return reply;
}

}  // namespace

const TypeOf<Popup_Feedback> Popup_Feedback::type{
    "Features.Feedback.Popup_Feedback",
    {Base<ui::BasePopup>(), Field("confirmButton", &Popup_Feedback::confirmButton),
     Field("inputFeedback", &Popup_Feedback::inputFeedback),
     Operation("OnConfirmButtonPressed", &Popup_Feedback::OnConfirmButtonPressed)}};

void Popup_Feedback::OnCreate() {
    BasePopup::OnCreate();
    foundation::KeepTyped(*inputFeedback, kDraft);
}

void Popup_Feedback::OnConfirmButtonPressed() {
    foundation::Raise(analytics::ReportProblemSendButtonPressed());
    SendFeedbackRequest().Forget();
}

Task<> Popup_Feedback::SendFeedbackRequest() {
    // Blocks a second press while the first is under way. Only a failure enables the button again,
    // as a success closes the popup.
    confirmButton->interactable = false;
    const net::RawReply reply = co_await SendBehindOverlay(inputFeedback->Text());
    if (reply.success) {
        // A late success shows no message, but the popup still closes.
        if (!reply.isLate)
            ui::Popup_Message::Show({.Title = Messages::title_YourFeedbackSuccessfullySent,
                                     .Content = Messages::message_YourFeedbackSuccessfullySent,
                                     .Kind = ui::DialogKind::GoodNews});
        Close({}, kCloseDelay);
    } else {
        ui::Popup_Message::Show({.Title = Messages::title_YourFeedbackFailedToSend,
                                 .Content = Messages::message_YourFeedbackFailedToSend,
                                 .Kind = ui::DialogKind::Error});
        confirmButton->interactable = true;
    }
}

}  // namespace matchside
