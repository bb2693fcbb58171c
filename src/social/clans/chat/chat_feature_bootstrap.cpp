/*
 * Brings together the wish to have a clan's chat open and the scene's bootstrap that can fulfil
 * it, whichever comes first. OpenActive stores the wanted clan and opens the active context if
 * there is one; Initialize builds a context or takes back a left one, and opens it if a clan is
 * already wanted. When a bootstrap is destroyed, its context is closed and handed to
 * LeftConversations.
 */
#include "social/clans/chat/chat_feature_bootstrap.h"

#include "chat/runtime/left_conversations.h"
#include "foundation/application/account_lifetime.h"

namespace social::clans {
namespace {

struct ActiveChat final : foundation::StateService<ActiveChat> {
    /// Of the living bootstrap that was created last; null when it has none.
    ChatFeatureRuntimeContext* Context() {
        // Drops the references to bootstraps that are gone, so that back() is the youngest living
        // one. If A and then B were created and B is destroyed, A's context is the active one
        // again.
        std::erase(bootstraps, nullptr);
        return bootstraps.empty() ? nullptr : bootstraps.back()->Context();
    }
    std::vector<engine::Ref<ChatFeatureBootstrap>> bootstraps;
    foundation::PerAccount<int> wantedClan;  // 0 while the chat is to stay closed
};

}  // namespace

void Read(const engine::Json& from, ChatFeatureRuntimeConfiguration& to, engine::Node& at) {
    // A key that is null or not given leaves the field as it was: with transportMode alone,
    // newestPageLimit stays 30.
    auto read = [&](const char* key, auto& field) {
        if (!from[key].IsNull()) engine::Read(from[key], field, at);
    };
    read("transportMode", to.transportMode);
    read("hasVerifiedPhoneNumber", to.hasVerifiedPhoneNumber);
    read("isSendingEnabled", to.isSendingEnabled);
    read("disabledExplanation", to.disabledExplanation);
    read("newestPageLimit", to.newestPageLimit);
    read("maxTimelineItems", to.maxTimelineItems);
    read("participantId", to.participantId);
}

engine::Own<ChatFeatureRuntimeContext> ChatFeatureCompositionRoot::Create(
    const ChatFeatureRuntimeConfiguration& configuration, const Factories& factories) const {
    const bool isReal = configuration.transportMode == ChatTransportMode::Real;
    ChatTransportFactory createTransport = isReal ? factories.real : factories.fake;
    // A factory given by the caller wins; the root's own one for the mode fills the gap.
    if (!createTransport) createTransport = isReal ? realTransportFactory : DeterministicFakeChatTransportFactory();
    auto context = engine::Make<ChatFeatureRuntimeContext>(configuration, createTransport(configuration));
    // Attached after construction, because the socket factory needs the finished context. Without
    // a socket, Open ends before it loads anything.
    if (isReal && socketFactory) context->AttachSocket(socketFactory(*context));
    return context;
}

const engine::TypeOf<ChatFeatureBootstrap> ChatFeatureBootstrap::type{
    "Gloamtide.Features.Chat.FrameworksAndDrivers.ChatFeatureBootstrap",
    {engine::Field("initializeOnAwake", &ChatFeatureBootstrap::initializeOnAwake),
     engine::Field("configuration", &ChatFeatureBootstrap::configuration)}};

void ChatFeatureBootstrap::OpenActive(int clanId) {
    *ActiveChat::Get().wantedClan = clanId;
    if (auto* context = ActiveChat::Get().Context()) context->Open(clanId);
}

void ChatFeatureBootstrap::CloseActive() {
    *ActiveChat::Get().wantedClan = 0;
    CloseForMatch();
}

void ChatFeatureBootstrap::CloseForMatch() {
    if (auto* context = ActiveChat::Get().Context()) context->Close();
}

ChatPresenceSource* ChatFeatureBootstrap::ActivePresence() {
    auto* context = ActiveChat::Get().Context();
    return context ? context->MembersPresence() : nullptr;
}

void ChatFeatureBootstrap::OnCreate() {
    ActiveChat::Get().bootstraps.push_back(this);
    // Registered once for the bootstrap's life. It reads context_ when the account ends, so it
    // closes whichever context is there by then, or none.
    foundation::WhenAccountEnds({this, [this] {
                                     if (context_) context_->Close();
                                 }});
    if (initializeOnAwake) Initialize();
}

void ChatFeatureBootstrap::OnDestroy() {
    if (context_) context_->Close();
    LeftConversations::Add(std::move(context_));
}

void ChatFeatureBootstrap::Initialize() {
    auto& active = ActiveChat::Get();
    const int clan = *active.wantedClan;
    context_ = nullptr;
    // Looks for a left conversation by its name, "clan 7" for clan 7. A fake one is not taken back
    // but built anew.
    if (configuration.transportMode == ChatTransportMode::Real)
        context_ = LeftConversations::Take<ChatFeatureRuntimeContext>(ChatFeatureRuntimeContext::NameFor(clan));
    if (!context_) context_ = ChatFeatureCompositionRoot::Get().Create(configuration, factories_);
    // An older bootstrap that is initialized again stays closed, since the wish belongs to the
    // active one.
    if (clan != 0 && active.Context() == context_.get()) context_->Open(clan);
}

}  // namespace social::clans
