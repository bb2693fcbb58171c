#pragma once
#include "engine/kernel/type.h"
#include "foundation/services/state_service.h"
#include "social/clans/chat/chat_feature_runtime_context.h"

namespace social::clans {

/// Builds contexts. The clan chat's Install() sets the two factories of real mode.
struct ChatFeatureCompositionRoot final : foundation::StateService<ChatFeatureCompositionRoot> {
    struct Factories {
        ChatTransportFactory fake, real;  // an empty one is the root's
    };
    engine::Own<ChatFeatureRuntimeContext> Create(const ChatFeatureRuntimeConfiguration& configuration,
                                                  const Factories& factories = {}) const;

    ChatTransportFactory realTransportFactory = UnsupportedRealChatTransportFactory();
    std::function<engine::Own<ChatSocketLifecycle>(ChatFeatureRuntimeContext&)> socketFactory;
};

/// Keeps the clan chat's context for as long as its scene lives. In a template:
///
///     "ChatFeatureBootstrap": {"configuration": {"transportMode": "Real"}}
class ChatFeatureBootstrap final : public engine::Component {
public:
    static const engine::TypeOf<ChatFeatureBootstrap> type;

    // For the clans feature. The wish outlives scenes, and ends with the account.
    static void OpenActive(int clanId);
    static void CloseActive();
    /// A match begins: closes the chat and keeps the wish, so that the next scene's bootstrap opens it again.
    static void CloseForMatch();
    static ChatPresenceSource* ActivePresence();

    /// Builds the context, in place of an earlier one.
    void Initialize();
    ChatFeatureRuntimeContext* Context() const { return context_.get(); }
    // Both take effect at the next Initialize.
    void SetConfiguration(ChatFeatureRuntimeConfiguration value) { configuration = std::move(value); }
    void ConfigureTransportFactories(ChatFeatureCompositionRoot::Factories value) { factories_ = std::move(value); }

    void OnCreate() override;
    void OnDestroy() override;

private:
    bool initializeOnAwake = true;
    ChatFeatureRuntimeConfiguration configuration;
    ChatFeatureCompositionRoot::Factories factories_;
    engine::Own<ChatFeatureRuntimeContext> context_;
};

void Read(const engine::Json& from, ChatFeatureRuntimeConfiguration& to, engine::Node& at);

}  // namespace social::clans
