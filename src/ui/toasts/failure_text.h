#pragma once
#include "net/http/main_server_request.h"

namespace ui {

/// Why a request has failed, in the words that the player reads. Every screen tells it by this, so each reason has one
/// sentence, whoever asked:
///
///     if (!response) co_return ui::ToastFailure(response);
///
/// The sentence for a code stands in resources/texts/*/refusals.json; without one it is the server's own "detail". A
/// lost answer, a proxy's refusal and trouble of the server are no reasons, and have sentences of their own.
std::string FailureText(const net::RawReply& reply);
void ToastFailure(const net::RawReply& reply);

/// The title and the text for a connection or a server that fails.
struct TroubleText {
    std::string title, text;
};
TroubleText TroubleOf(const net::RawReply& reply);
/// For whoever has no reply at hand: as the last request to the main server went. A label with the component
/// `TroubleHint`, such as the one below "the list wasn't loaded", shows its text.
TroubleText PresentTrouble();

}  // namespace ui
