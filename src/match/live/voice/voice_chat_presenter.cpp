#include "match/live/voice/voice_chat_presenter.h"

#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "match/flow/role_mappings.h"
#include "match/transport/registry/presenter_registry.h"

using engine::Task;

namespace match {

/// In which nobody is heard.
static constexpr Phases kSilentPhases{Phase::None,       Phase::VoteCall,   Phase::HandVote, Phase::SecretVoteCall,
                                      Phase::SecretVote, Phase::VoteResult, Phase::Farewell};

VoiceChatPresenter::VoiceChatPresenter(VoiceChat& voiceChat) : voiceChat_(&voiceChat) {
    voiceChat_->OnUserJoinedRoom.Add(this, [this] { CallCacheMethodsAndClearCache().Forget(); });
    voiceChat_->OnDisconnectedToVoiceChat.Add(this, [this] { HandleVoiceDisconnected().Forget(); });
}

void VoiceChatPresenter::Register() {
    PresenterRegistry::Register<StartGameSuccessResponseModel, GameMasterModeStartGameSuccessResponseModel,
                                GeneralResponseModel<SpectatorStartGameResponse>,
                                GeneralResponseModel<RejoinNotificationResponse>, Phase, ChaosHandshakeSelectResponse,
                                GameMasterInstantEliminationResponse, SpecialChallengeAuctionEndedResponse,
                                CancelGameNotification>(this);
}

void VoiceChatPresenter::Stop() {
    voiceChat_->OnUserJoinedRoom.Remove(this);
    voiceChat_->OnDisconnectedToVoiceChat.Remove(this);
    voiceChat_->DisableMicrophone();  // nothing would close it any more
    SetStatus(VoiceConnectionStatus::Stopped);
}

void VoiceChatPresenter::Leave() {
    Stop();
    if (voiceChat_->InRoom()) voiceChat_->Leave();
}

void VoiceChatPresenter::SetStatus(VoiceConnectionStatus status) {
    if (std::exchange(status_, status) != status) StatusChanged.Raise();
}

// The room

template <class Start> void VoiceChatPresenter::Begin(const Start& start) {
    allPlayerId_.insert(start.allPlayerLogicalIds.begin(), start.allPlayerLogicalIds.end());
    if constexpr (requires { start.gameMasterLogicalId; })
        if (start.gameMasterLogicalId != GameModel::kNobody) allPlayerId_.insert(start.gameMasterLogicalId);
    if constexpr (requires { start.spectatorId; })
        JoinToChatRoom(start.MatchId, start.spectatorId).Forget();
    else if (!model_->IsSpectator)
        JoinToChatRoom(start.MatchId, start.playerLogicalId).Forget();
}
template void VoiceChatPresenter::Begin(const StartGameSuccessResponseModel&);
template void VoiceChatPresenter::Begin(const GameMasterModeStartGameSuccessResponseModel&);
template void VoiceChatPresenter::Begin(const SpectatorStartGameResponse&);

Task<> VoiceChatPresenter::JoinToChatRoom(Guid match, int user) {
    voiceRoomId_ = match.Text();
    voiceUserId_ = user;
    co_await engine::RealSeconds(kJoinDelay);
    co_await Connect(false);
}

Task<> VoiceChatPresenter::Connect(bool isReconnect) {
    if (isJoining_ || status_ == VoiceConnectionStatus::Stopped || voiceRoomId_.empty()) co_return;
    isJoining_ = true;
    SetStatus(isReconnect ? VoiceConnectionStatus::Reconnecting : VoiceConnectionStatus::Connecting);
    const bool joined = co_await voiceChat_->Join(voiceUserId_, voiceRoomId_);
    isJoining_ = false;
    if (status_ == VoiceConnectionStatus::Stopped) co_return Leave();  // the match was cancelled meanwhile
    SetMicrophone(false);
    if (!joined || !voiceChat_->InRoom()) {
        SetStatus(VoiceConnectionStatus::Failed);
        co_return;
    }
    connectedAtUtc_ = foundation::Utility::GetDateTimeUtc();
    SetStatus(VoiceConnectionStatus::Connected);
    if (lastResponseAction_) lastResponseAction_();  // the first words of a speaker who is back count, too
    if (isReconnect || !canContinueExecuteCachedMethods_) co_await ReapplyLastVoiceState();
}

Task<> VoiceChatPresenter::HandleVoiceDisconnected() {
    if (isJoining_ || isReconnectScheduled_ || status_ != VoiceConnectionStatus::Connected) co_return;
    isReconnectScheduled_ = true;
    SetStatus(VoiceConnectionStatus::Reconnecting);
    co_await engine::RealSeconds(kReconnectDelay);
    isReconnectScheduled_ = false;
    co_await Connect(true);
}

Task<> VoiceChatPresenter::ReapplyLastVoiceState() {
    co_await engine::RealSeconds(kSettling);
    if (status_ == VoiceConnectionStatus::Connected && lastResponseAction_) lastResponseAction_();
}

Task<> VoiceChatPresenter::Present(GeneralResponseModel<RejoinNotificationResponse>) {
    co_await engine::RealSeconds(kSettling);
    if (lastResponseAction_) lastResponseAction_();
}

void VoiceChatPresenter::AddOrCallCachedMethods(Rule rule) {
    if (isJoinedToRoom_)
        rule();
    else
        cachedMethods_.push_back(std::move(rule));
}

Task<> VoiceChatPresenter::CallCacheMethodsAndClearCache() {
    co_await engine::RealSeconds(kSettling);
    auto rules = std::exchange(cachedMethods_, {});
    if (canContinueExecuteCachedMethods_)
        for (auto& rule : rules)
            rule();
    isJoinedToRoom_ = true;
}

// The rules

void VoiceChatPresenter::SetMicrophone(bool on) {
    if (on && !controls_->HasClosedMicrophone())
        voiceChat_->EnableMicrophone();
    else
        voiceChat_->DisableMicrophone();
}

void VoiceChatPresenter::UnmuteOnlyThesePlayers(const std::vector<int>& players) {
    for (int player : allPlayerId_) {
        const bool heard = std::ranges::find(players, player) != players.end() && model_->IsAlive(player) &&
                           !controls_->IsSilenced(player);
        if (heard)
            voiceChat_->SetUnMutePlayerLocally(player);
        else
            voiceChat_->SetMutePlayerLocally(player);
    }
}

void VoiceChatPresenter::Follow(const Message& message) {
    const Rule rule = [this, message] {
        if (status_ != VoiceConnectionStatus::Stopped) Apply(message);
    };
    if (message.Phase() == Phase::End) return Stop();
    if (message.kind.envelope == Envelope::Rejoin) {
        if (canContinueExecuteCachedMethods_) lastResponseAction_ = rule;
        return AddOrCallCachedMethods(rule);
    }
    canContinueExecuteCachedMethods_ = false;
    lastResponseAction_ = rule;
    rule();
}

void VoiceChatPresenter::Apply(const Message& message) {
    const Phase phase = message.Phase();
    if (phase == Phase::Defence) canContinueExecuteCachedMethods_ = false;
    if (kSpeeches.Has(phase)) {
        const int speaker = message.Turn()->CurrentTurn;
        const bool isMine = model_->IsMe(speaker) && model_->IsAlive(speaker);
        SetMicrophone(phase == Phase::GameMasterSpeech ? model_->IsGameMaster() : isMine);
        UnmuteOnlyThesePlayers({speaker});
    } else if (auto* chaos = message.Body<ChaosStartedAnnouncementResponse>()) {
        const auto& speakers = chaos->InChaosPlayers;
        SetMicrophone(std::ranges::any_of(speakers, [this](int player) { return model_->IsMe(player); }));
        UnmuteOnlyThesePlayers(speakers);
    } else if (phase == Phase::Night) {
        HandleNightVoice();
    } else {
        SetMicrophone(false);  // also where nothing else changes: its button went with the last turn
    }
    if (kSilentPhases.Has(phase)) UnmuteOnlyThesePlayers({});
}

/// The Vavuz talk among themselves, and the game master listens.
void VoiceChatPresenter::HandleNightVoice() {
    const bool vavuz = !model_->IsSpectator && RoleMappings::IsVavuz(model_->MyRole);
    std::vector<int> heard;
    if (vavuz) {
        for (auto& mate : model_->MyTeammates)
            heard.push_back(mate.PlayerId);
    } else if (!model_->IsSpectator && model_->IsGameMaster()) {
        for (auto& [player, role] : model_->PlayersRoles)
            if (RoleMappings::IsVavuz(role) && model_->IsAlive(player)) heard.push_back(player);
    }
    SetMicrophone(vavuz && model_->IsAlive(model_->MyLogicalId));
    UnmuteOnlyThesePlayers(heard);
    if (!vavuz)
        for (int player : heard)
            if (!controls_->IsSilenced(player)) voiceChat_->UnDeafenSpecificPlayer(player);
}

// For a match

Task<> VoiceChatInitializer::Initialize() {
    if (!VoiceChatVornFactory::IsPermitted()) co_return;
    voiceChat_ = factory_->GetVoiceChat();
    if (!voiceChat_) {
        foundation::LogWarning("voiceChatInitializer: no voice chat implementation is active");
        co_return;
    }
    voiceChatPresenter_ = engine::Make<VoiceChatPresenter>(*voiceChat_);
    voiceChatPresenter_->Register();
    engine::Guarded("voiceChatInitializer", [&] { voiceChat_->Initialize(); });
}

void VoiceChatInitializer::OnRetire() {
    if (voiceChatPresenter_) voiceChatPresenter_->Leave();
}

}  // namespace match
