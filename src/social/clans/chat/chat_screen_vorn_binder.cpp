/*
 * Connects the clan chat's runtime context to its screen. On start it finds or initializes the
 * context, shows it, subscribes to its events and begins the loads that are its own to make. When
 * the context's lifecycle owns the first history load, the newest messages are not requested here,
 * and the reaction choices wait until the chat is open. Later clicks, pauses and resumes are
 * passed to the context's input ports.
 */
#include "social/clans/chat/chat_screen_vorn_binder.h"

#include "engine/app/app.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"

namespace social::clans {

using namespace engine;
using foundation::LogWarning;

const TypeOf<ChatScreenVornBinder> ChatScreenVornBinder::type{
    "Gloamtide.Features.Chat.ChatScreenVornBinder",
    {Optional("bootstrap", &ChatScreenVornBinder::bootstrap),
     Field("loadNewestOnStart", &ChatScreenVornBinder::loadNewestOnStart)}};

void ChatScreenVornBinder::OnStart() {
    EnsureContext();
    screen_ = GetNode().Find<ChatScreen>();
    screen_->lacksPhoneNumber = {this, &ChatScreenVornBinder::RefuseWithoutPhone};
    screen_->List().SetPresence(context_->MembersPresence());
    screen_->Show(*context_);
    Subscribe();

    // Subscribe cannot hear an Opened that was raised earlier, so a chat that is already open gets
    // its reaction choices here.
    const bool loadsItself = !context_->LifecycleOwnsInitialHistory();
    if (loadsItself || context_->IsOpen()) LoadReactionChoicesAsync().Forget();
    if (loadsItself && loadNewestOnStart) screen_->LoadNewest();
}

// An assigned bootstrap wins over the search. Initialize runs only when there is no context yet,
// so one that is already set up is shared and not built again.
void ChatScreenVornBinder::EnsureContext() {
    if (!bootstrap) bootstrap = GetNode().FindAbove<ChatFeatureBootstrap>();
    if (!bootstrap) throw std::logic_error("ChatFeatureBootstrap is required.");
    if (!bootstrap->Context()) bootstrap->Initialize();
    context_ = bootstrap->Context();
}

void ChatScreenVornBinder::Subscribe() {
    // Repeated calls cost little: the load returns at once while another is running or after one
    // has succeeded.
    context_->SocketReconnected.Add(this, [this] { LoadReactionChoicesAsync().Forget(); });
    context_->Opened.Add(this, [this] {
        screen_->Refresh();
        LoadReactionChoicesAsync().Forget();
    });
    App::paused.Add(this, &ChatScreenVornBinder::OnApplicationPause);

    ChatMessageListVornView& list = screen_->List();
    list.ReportClicked.Add(this, &ChatScreenVornBinder::OnReportClicked);
    list.AvatarClicked.Add(this, [this](int authorId) { context_->OpenUserProfileInputPort.OpenProfile(authorId); });
    screen_->InputBar().DonateCouponClicked.Add(
        this, [this] { context_->DonateCouponToClanMembersInputPort.ShowCouponDonationUnavailable(); });
}

// True means refused, and the prompt has then been shown.
bool ChatScreenVornBinder::RefuseWithoutPhone() {
    if (context_->PhoneVerificationProvider.HasVerifiedPhoneNumber()) return false;
    ShowPhoneRegistrationPrompt(GetNode());
    return true;
}

void ChatScreenVornBinder::OnReportClicked(std::string id) {
    // An id without a confirmed message is ignored.
    if (const ChatMessage* message = context_->FindConfirmed(id))
        context_->ReportInputPort.ReportAsync(*message).Forget();
}

void ChatScreenVornBinder::OnApplicationPause(bool paused) {
    // A chat that its lifecycle holds closed neither marks a boundary on pause nor fetches on
    // resume.
    if (!context_ || (context_->LifecycleOwnsInitialHistory() && !context_->IsOpen())) return;
    if (paused)
        context_->ResumeHistoryInputPort.CapturePrePauseBoundary();
    else
        context_->ResumeHistoryInputPort.FetchMissed();
}

Task<> ChatScreenVornBinder::LoadReactionChoicesAsync() {
    // The flag is set before the first await, so a second call returns while the loop runs. It
    // stays set after a success, and is cleared when the loop ends because the chat has closed.
    if (!context_->ReactionCatalogue || std::exchange(reactionChoicesRequested_, true)) co_return;
    constexpr double kLongestPause = 60;
    foundation::RetryPause pause(kLongestPause);
    do {
        try {
            const auto types = co_await context_->ReactionCatalogue->LoadAsync();
            context_->SetReactionTypes(types);
            if (!types.empty()) co_return;  // a gateway gives none after a failure
        } catch (const std::runtime_error& error) {
            LogWarning("[ClanChat] The reactions on offer were not read: {}", error.what());
        }
        // Reached after an error and after an empty list alike. It stands outside the handler
        // because C++ allows no co_await inside a catch block.
        co_await pause.Next();
    } while (!context_->LifecycleOwnsInitialHistory() || context_->IsOpen());
    reactionChoicesRequested_ = false;  // the next opening tries again
}

}  // namespace social::clans
