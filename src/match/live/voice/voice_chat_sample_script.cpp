#include "engine/view/graphics.h"
#include "engine/view/text_input.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "match/live/voice/voice_chat_factory.h"
#include "ui/popups/base_popup.h"

using namespace engine;
using foundation::LogInfo;

namespace match {

/// A developer's panel for trying the voice chat by hand, outside a match. It uses the voice server that the last way
/// into a match has named.
class VoiceChatSampleScript final : public ui::BasePopup {
public:
    static const TypeOf<VoiceChatSampleScript> type;

    void OnCreate() override {
        BasePopup::OnCreate();
        voiceChatVornFactory_ = Make<VoiceChatVornFactory>();
        voiceChat_ = voiceChatVornFactory_->GetVoicesChatByType(VoiceChatType::Photon);
        BindNumber(*userIdField, userId_);
        BindNumber(*muteIdField, muteTargetId_);
        roomIdField->Set("test1");
        ShowId("");
        voiceChat_->OnVoiceRoomMembersChanged.Add(this, [this] { HearAllButMuted(); });
    }

private:
    void Initialize() { voiceChat_->Initialize(); }
    void Connect() {
        if (!joining_ || joining_->Done()) joining_ = Join();
    }
    Task<> Join() {
        const bool joined = co_await voiceChat_->Join(userId_, roomIdField->Text());
        ShowId(voiceChat_->Id());
        LogInfo(voiceChat_->Id());
        LogInfo("join result : {}", joined ? "True" : "False");
    }
    void EnableMic() {
        LogInfo("try to enable current microphone");
        voiceChat_->EnableMicrophone();
    }
    void DisableMic() {
        LogInfo("try to disable current microphone");
        voiceChat_->DisableMicrophone();
    }
    void MuteTarget() {
        muted_.insert(muteTargetId_);
        HearAllButMuted();
    }
    void Disconnect() {
        voiceChat_->Leave();
        ShowId("");
    }

    /// Voices begin muted, and here no phase unmutes them.
    void HearAllButMuted() {
        voiceChat_->UnDeafen();
        for (int player : muted_)
            voiceChat_->SetMutePlayerLocally(player);
    }
    /// A text that is no number leaves the last one.
    void BindNumber(TextInput& field, int& number) {
        field.Set(std::to_string(number));
        field.changed.Add(this, [&number](const std::string& text) {
            std::from_chars(text.data(), text.data() + text.size(), number);
        });
    }
    void ShowId(const std::string& id) { currentIdText->SetText("Current VoiceChat Id: " + id); }

    Ref<Label> currentIdText;
    Ref<TextInput> userIdField, roomIdField, muteIdField;
    Own<VoiceChatVornFactory> voiceChatVornFactory_;
    Ref<VoiceChat> voiceChat_;
    int userId_ = 1, muteTargetId_ = 0;
    std::set<int> muted_;
    std::optional<Task<>> joining_;
};

using Script = VoiceChatSampleScript;
const TypeOf<Script> Script::type{
    "Vorn.VoiceChatSampleScript",
    {Base<ui::BasePopup>(), Field("currentIdText", &Script::currentIdText), Field("userIdField", &Script::userIdField),
     Field("roomIdField", &Script::roomIdField), Field("muteIdField", &Script::muteIdField),
     Operation("Initialize", &Script::Initialize), Operation("Connect", &Script::Connect),
     Operation("EnableMic", &Script::EnableMic), Operation("DisableMic", &Script::DisableMic),
     Operation("MuteTarget", &Script::MuteTarget), Operation("Disconnect", &Script::Disconnect)}};

const devtools::DevelopmentOptionsDefinition kVoiceOptions{
    "Vorn.VoiceDevOptions",
    {{"Voice", "Open Test Panel", [] { foundation::Popups().OpenPopup<VoiceChatSampleScript>(); }}}};

}  // namespace match
