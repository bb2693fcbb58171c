/*
 * Turns a failed reply into the one sentence that the player reads. FailureText sorts out too many
 * requests first, then failures without a reason, whose text TroubleOf picks by connection and
 * status, and only then seeks words for the refusal's code. PresentTrouble goes through TroubleOf
 * too, with a status made up from the LookAgainSignal, and TroubleHint puts that text on a label.
 */
#include "ui/toasts/failure_text.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/type.h"
#include "engine/view/graphics.h"
#include "foundation/application/look_again.h"
#include "net/http/network_availability.h"
#include "net/http/refusal.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"

namespace ui {

using engine::Texts;
using PopupTexts = MessagePopupTitleAndContentContainer;

namespace {

/// The server's sentences for players are. Some details are notes for engineers, such as "not_owner".
bool IsInPersian(const std::string& detail) {
    // Any byte outside ASCII counts, whatever its language. The cast matters where plain char is
    // unsigned, since no letter would be below zero there.
    return std::ranges::any_of(detail, [](char letter) { return static_cast<signed char>(letter) < 0; });
}

}  // namespace

TroubleText TroubleOf(const net::RawReply& reply) {
    // Being offline wins over any status: even a 503 then gives the text about the internet.
    if (net::NetworkAvailability::IsOffline())
        return {PopupTexts::title_internetIsntConnected, PopupTexts::message_internetIsntConnected};
    if (reply.status <= 0)
        return {PopupTexts::title_FailedToConnectToServer, PopupTexts::message_FailedToConnectToServer};
    return {PopupTexts::title_ServerNotAvailable, PopupTexts::message_ServerNotAvailable};
}

std::string FailureText(const net::RawReply& reply) {
    constexpr int kTooManyRequests = 429;
    const bool tellsPersian = IsInPersian(reply.detail) && Texts::Locale() == "fa";
    // Comes before the check for a reasoned refusal, so a 429 ends here whether or not it has a
    // code.
    if (reply.status == kTooManyRequests) return tellsPersian ? reply.detail : PopupTexts::message_SignupError;
    if (!net::IsReasonedRefusal(reply))
        return reply.isLate ? Texts::Get("app.sought_not_done") : TroubleOf(reply).text;  // that trouble is over
    const bool isSentence = IsInPersian(reply.detail) || std::ranges::count(reply.detail, ' ') > 0;
    if (tellsPersian) return reply.detail;  // it tells more than a code
    // A code NOT_OWNER is sought as refusals.not_owner. Without an entry, the detail "Group is
    // full" is shown because it has spaces, while "not_owner" gives way to refusals.other.
    const std::string key = "refusals." + engine::Lower(reply.code);
    if (!reply.code.empty() && Texts::Has(key)) return Texts::Get(key);
    return isSentence ? reply.detail : Texts::Get("refusals.other");
}

TroubleText PresentTrouble() {
    constexpr int kUnavailable = 503;
    const auto* signal = foundation::ServiceLocator::TryFind<foundation::LookAgainSignal>();
    // Without a signal the server counts as reachable, which leads to the text for an unavailable
    // server.
    const bool isReachable = !signal || signal->IsReachable();
    return TroubleOf({.status = isReachable ? kUnavailable : 0});
}

class TroubleHint final : public engine::Component {
public:
    static const engine::TypeOf<TroubleHint> type;
    // Read anew at each enabling; the label doesn't follow later changes while it stays enabled.
    void OnEnable() override { GetNode().Find<engine::Label>()->SetText(PresentTrouble().text); }
};
const engine::TypeOf<TroubleHint> TroubleHint::type{"Features.Toasts.TroubleHint", {}};

void ToastFailure(const net::RawReply& reply) { Toast(FailureText(reply)); }

}  // namespace ui
