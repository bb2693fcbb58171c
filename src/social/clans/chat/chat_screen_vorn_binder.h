#pragma once
#include "chat/screen/chat_screen.h"
#include "social/clans/chat/chat_feature_bootstrap.h"

namespace social::clans {

/// Shows the conversation of a ChatFeatureBootstrap on the ChatScreen of its node, and adds what only a clan's chat
/// has: the members' presence, reports without a reason, and the catalogue of reactions.
class ChatScreenVornBinder final : public engine::Component {
public:
    static const engine::TypeOf<ChatScreenVornBinder> type;
    void OnStart() override;

private:
    void EnsureContext();
    void Subscribe();
    bool RefuseWithoutPhone();
    void OnReportClicked(std::string id);
    void OnApplicationPause(bool paused);
    engine::Task<> LoadReactionChoicesAsync();

    engine::Ref<ChatFeatureBootstrap> bootstrap;  // when empty, the one on this node or above
    bool loadNewestOnStart = true;

    engine::Ref<ChatScreen> screen_;
    engine::Ref<ChatFeatureRuntimeContext> context_;
    bool reactionChoicesRequested_ = false;
};

}  // namespace social::clans
