#include "ui/popups/error_event_presentation_handler.h"

#include "net/http/send_once.h"
#include "net/http/send_report.h"
#include "ui/loading/lasting_loading.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"

namespace ui {

ErrorEventPresentationHandler::ErrorEventPresentationHandler() {
    foundation::Listen<CouldntGetDataFromServerEvent>(this, [] {
        constexpr int kUnavailable = 503;
        const TroubleText trouble = TroubleOf({.status = kUnavailable});
        Popup_Message::Show({.Title = trouble.title, .Content = trouble.text, .Kind = DialogKind::Connection})
            .DisableBackgroundClose()
            .DisableBackButton();
    });
    foundation::Listen<net::OutcomeIsSought>(this, [](const net::OutcomeIsSought& sought) {
        using After = net::OutcomeIsSought::After;
        if (!LastingLoading::IsShown()) foundation::ServiceLocator::Find<LoadingOverlay>().StopShowingLoadingOverlay();
        Toast(engine::Texts::Get(sought.after == After::NextTap ? "app.outcome_still_sought" : "app.outcome_sought"));
    });
    foundation::Listen<net::ReportIsUnconfirmed>(this, [] { Toast(engine::Texts::Get("app.report_unconfirmed")); });
}

}  // namespace ui
