/*
 * Fetches the messages due as popups and opens them one by one, each after the last has closed.
 * ShowPendingPopups turns away a second run, Run ties the work to the account and the world's
 * root, and FetchAndShow does it. The ties stop the inner task only, so Run still clears
 * isRunning_ and calls onComplete when the work is cut short.
 */
#include "inbox/screens/advance_inbox_popup_flow_service.h"

#include "engine/kernel/world.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/util/log.h"
#include "inbox/messages/advance_inbox_activation_service.h"
#include "inbox/messages/advance_inbox_repository_service.h"
#include "inbox/messages/message_actions.h"
#include "inbox/screens/popup_advance_inbox_news.h"

namespace inbox {

using engine::Task;

namespace {

/// At home, with no popup open. Elsewhere, news would lie over what the player has asked for.
bool IsPlayerFree() { return !foundation::Popups().IsQueueBlocked() && !foundation::Popups().CurrentPopup(); }

}  // namespace

void AdvanceInboxPopupFlowService::ShowPendingPopups(engine::Callback<void()> onComplete) {
    if (isRunning_ || !IsInboxActive()) return onComplete();
    Run(std::move(onComplete)).Forget();
}

Task<> AdvanceInboxPopupFlowService::Run(engine::Callback<void()> onComplete) {
    isRunning_ = true;
    auto shown = FetchAndShow();
    shown.StopWith(foundation::AccountLifetime());
    shown.StopWith(engine::World::Get().Root());  // no news over a match; the rest waits for the next run
    co_await shown.Finished();
    isRunning_ = false;
    onComplete();
}

Task<> AdvanceInboxPopupFlowService::FetchAndShow() {
    auto fetch = AdvanceInboxRepositoryService::Get().FetchPendingPopups();
    // Whichever ends first resumes the run; Done() then tells an answer from a timeout.
    co_await engine::WhenAny(fetch, engine::RealSeconds(FetchTimeoutSeconds));
    if (!fetch.Done()) {
        foundation::LogWarning("[AdvanceInbox] The popup fetch timed out; continuing without inbox popups.");
        co_return;
    }
    const MessageList pending = co_await fetch;
    auto& repository = AdvanceInboxRepositoryService::Get();
    for (const MessagePtr& fetched : pending) {
        while (!IsPlayerFree())
            co_await engine::NextFrame();
        // Marked before the checks below, so a message that is skipped, or whose popup can't open,
        // counts as shown too.
        repository.MarkPopupAsShown(*fetched);
        // The player may have opened the inbox meanwhile, and taken the reward there.
        if (repository.IsDismissed(*fetched)) continue;
        // The listed object comes first, so the popup and the inbox work on one message; the
        // fetched one serves if the list lacks it.
        const MessagePtr listed = repository.FindMessage(fetched->Key());
        const MessagePtr message = listed ? listed : fetched;
        // Not awaited, so the popup doesn't wait for the confirmation.
        AdvanceInboxCommandService::Get().Confirm(message).Forget();
        auto* popup = foundation::Popups().OpenPopup<Popup_AdvanceInboxNews>();
        if (!popup) co_return engine::errorLog("[AdvanceInbox] The news popup has no template; skipping the queue.");
        const engine::Completion<> closed;
        popup->Setup(message, {this, [closed] { closed.Set(); }});
        co_await closed.Result();
    }
}

}  // namespace inbox
