#pragma once
#include "social/clans/chat/chat_screen_vorn_binder.h"
#include "ui/popups/base_popup.h"

namespace social::clans {

/// The chat screen over the fake server, for the development console, tests and the benchmark. Its people are made up
/// (configuration/chat_preview.json): one of them answers what the player sends.
class Popup_ChatPreview final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_ChatPreview> type;
    static constexpr ChatParticipantId Me{1};

    /// Fills the history with so many messages. Call it before the first frame.
    Popup_ChatPreview& Setup(int messageCount);
    /// Another player writes now.
    void Receive(const std::string& text);
    ChatFeatureRuntimeContext& Context() const { return *GetNode().Find<ChatFeatureBootstrap>()->Context(); }

    DeterministicFakeChatServer server;
    double latency = 0.25;  // seconds until the server responds
    bool offline = false;   // requests for messages fail
    bool answersBack = true;
};

}  // namespace social::clans
