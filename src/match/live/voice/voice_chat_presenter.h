#pragma once
#include "match/live/voice/voice_controls.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/spectators.h"
#include "match/transport/contract/votes.h"

namespace match {

enum class VoiceConnectionStatus {
    NotStarted,
    Connecting,  // for the first time
    Connected,
    Reconnecting,
    Failed,   // until the player tries again
    Stopped,  // for good: the game is over
};

/// How the match's voice stands, for those who show it.
class VoiceConnectionState : public engine::Object {
public:
    virtual VoiceConnectionStatus Status() const = 0;
    virtual std::string LastError() const = 0;
    virtual DateTime ConnectedAtUtc() const = 0;
    virtual void Retry() = 0;  // after a failure
    engine::Event<> StatusChanged;
};

/// Keeps this client in the match's voice room and decides, by phase, whose microphone is on and who is heard. Each
/// client does so for itself, since the game server says nothing about voice.
///
/// A live message applies at once. Replayed ones wait until the room is joined, and are dropped if a live one came
/// first. The newest rule holds from the moment the room is joined, and is applied again when its voices are linked.
class VoiceChatPresenter final : public VoiceConnectionState {
public:
    explicit VoiceChatPresenter(VoiceChat& voiceChat);
    void Register();
    void Stop();
    void Leave();

    VoiceConnectionStatus Status() const override { return status_; }
    std::string LastError() const override { return voiceChat_->LastError(); }
    DateTime ConnectedAtUtc() const override { return connectedAtUtc_; }
    void Retry() override {
        if (status_ == VoiceConnectionStatus::Failed) Connect(true).Forget();
    }

    void Present(const GeneralResponseModel<StartGameSuccessResponseModel>& start) { Begin(start.response); }
    void Present(const RejoinResponseModel<StartGameSuccessResponseModel>& start) { Begin(start.response); }
    void Present(const GeneralResponseModel<GameMasterModeStartGameSuccessResponseModel>& start) {
        Begin(start.response);
    }
    void Present(const RejoinResponseModel<GameMasterModeStartGameSuccessResponseModel>& start) {
        Begin(start.response);
    }
    void Present(const GeneralResponseModel<SpectatorStartGameResponse>& start) { Begin(start.response); }
    /// On another device of the player the match may go on, with a microphone of its own.
    void Present(const CancelGameNotification&) { Leave(); }
    engine::Task<> Present(GeneralResponseModel<RejoinNotificationResponse>);  // the newcomer comes under the rule, too
    void BeginPhase(const Message& phase) { Follow(phase); }
    /// What ends all speeches without beginning a phase.
    template <class T> void Present(const GeneralResponseModel<T>& live) { Follow(live); }
    template <class T> void Present(const RejoinResponseModel<T>& replayed) { Follow(replayed); }

private:
    using Rule = std::function<void()>;
    void AddOrCallCachedMethods(Rule rule);

    void Follow(const Message& message);
    void Apply(const Message& message);
    void HandleNightVoice();
    void SetMicrophone(bool on);
    void UnmuteOnlyThesePlayers(const std::vector<int>& players);

    template <class Start> void Begin(const Start& start);
    engine::Task<> JoinToChatRoom(Guid match, int user);
    engine::Task<> Connect(bool isReconnect);
    engine::Task<> HandleVoiceDisconnected();
    engine::Task<> CallCacheMethodsAndClearCache();
    engine::Task<> ReapplyLastVoiceState();
    void SetStatus(VoiceConnectionStatus status);

    static constexpr double kJoinDelay = 1, kReconnectDelay = 1.5;  // seconds
    static constexpr double kSettling = 3;                          // seconds until the voices of a room are linked
    Needs<GameModel> model_;
    Needs<VoiceControls> controls_;
    engine::Ref<VoiceChat> voiceChat_;
    std::vector<Rule> cachedMethods_;              // replayed before the room was joined
    bool canContinueExecuteCachedMethods_ = true;  // until a live message, which is newer than those
    Rule lastResponseAction_;                      // the newest
    std::set<int> allPlayerId_;
    bool isJoinedToRoom_ = false, isJoining_ = false, isReconnectScheduled_ = false;
    VoiceConnectionStatus status_{};
    DateTime connectedAtUtc_{};
    std::string voiceRoomId_;
    int voiceUserId_ = 0;
};

/// Brings voice into a match that has some, unless the player has refused the microphone.
class VoiceChatInitializer final : public engine::Object {
public:
    engine::Task<> Initialize();
    VoiceChat* GetVoiceChat() const { return voiceChat_.Get(); }
    VoiceConnectionState* GetConnectionState() const { return voiceChatPresenter_.get(); }

private:
    void OnRetire() override;
    Needs<VoiceChatVornFactory> factory_;
    engine::Ref<VoiceChat> voiceChat_;
    engine::Own<VoiceChatPresenter> voiceChatPresenter_;
};

}  // namespace match
