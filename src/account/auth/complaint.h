#pragma once
#include "foundation/services/state_service.h"
#include "net/http/main_server_request.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"

namespace account {

// The HTTP statuses that mean something for sign-ins and one-time codes.
constexpr int kUnauthorized = 401;
constexpr int kForbidden = 403;
constexpr int kNotFound = 404;
constexpr int kConflict = 409;
constexpr int kTooManyRequests = 429;

/// What to tell the player about a response: nothing for a success, `reason` for that status without an error code.
inline std::string Complaint(const net::RawReply& reply, int status, const std::string& reason) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    if (reply.success) return "";
    if (reply.status == status && reply.code.empty()) return reason;
    if (reply.code == "otp_expired") return PopupTexts::message_verifyOTPExpired;
    return ui::FailureText(reply);
}

/// What to tell of the last request about a mobile number or its code that failed.
struct LastComplaint final : foundation::StateService<LastComplaint> {
    std::string text;
};

}  // namespace account
