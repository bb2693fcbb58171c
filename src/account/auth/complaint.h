#pragma once
#include "net/http/main_server_request.h"
#include "ui/texts/message_popup_texts.h"

namespace account {

/// What to tell the player of an answer: nothing for a success, else `reason` if that status says so, else the general
/// words.
inline std::string Complaint(const net::RawReply& reply, int status, const ui::PopupText& reason) {
    if (reply.success) return "";
    return reply.status == status && reply.code.empty()
               ? reason
               : ui::MessagePopupTitleAndContentContainer::title_CommonConfigGetFailed;
}

}  // namespace account
