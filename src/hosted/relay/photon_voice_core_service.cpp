#include "hosted/relay/photon_voice_core_service.h"

#include "engine/app/app.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"

namespace hosted {
namespace {

constexpr double kVoiceJoinSeconds = 6, kVoiceCheckSeconds = 3;

}  // namespace

PhotonVoiceCoreService::PhotonVoiceCoreService(engine::Callback<int()> mySeat)
    : client_(net::MakeVoiceClient()), mySeat_(std::move(mySeat)) {
    using namespace foundation;
    client_->settings = {.server = Data<PhotonVoiceUrl>(), .port = Data<PhotonVoicePort>()};
    client_->MembersChanged.Add(this, &PhotonVoiceCoreService::UpdateAudible);
    client_->Dropped.Add(this, [this](const std::string& cause) {
        if (!cause.empty()) onTimeout();
    });
    engine::App::paused.Add(this, [this](bool) { UpdateMicrophone(); });
}

void PhotonVoiceCoreService::JoinRoom(const std::string& roomId, bool joinDeaf,
                                      engine::Callback<void()> onJoinComplete) {
    stay_.End();
    SetDeaf(joinDeaf);
    StayInRoom(roomId, std::move(onJoinComplete)).StopWith(stay_);
}

engine::Task<> PhotonVoiceCoreService::StayInRoom(std::string roomId, engine::Callback<void()> onFirstAttempt) {
    for (;;) {
        const std::string user = std::to_string(mySeat_());
        if (client_->room != roomId || client_->user != user) {
            client_->Disconnect();
            auto entering = client_->Enter(user, roomId);
            co_await engine::WhenAny(entering.Finished(), engine::RealSeconds(kVoiceJoinSeconds));
            entering.Stop();
            if (client_->room.empty()) foundation::LogWarning("[PhotonVoiceCoreService]: not in the voice room");
            UpdateMicrophone();
            UpdateAudible();
        }
        std::exchange(onFirstAttempt, {})();
        co_await engine::RealSeconds(kVoiceCheckSeconds);
    }
}

void PhotonVoiceCoreService::LeaveRoom() {
    stay_.End();
    SetMicrophone(false);
    client_->Disconnect();
}

void PhotonVoiceCoreService::SetMicrophone(bool on) {
    wantsMicrophone_ = on;
    UpdateMicrophone();
}

void PhotonVoiceCoreService::UpdateMicrophone() {
    // The match goes on behind a minimised window, and may give the player the word there.
    client_->transmits = wantsMicrophone_ && !engine::App::paused.IsOn();
}

void PhotonVoiceCoreService::SetDeaf(bool deaf) {
    isDeaf_ = deaf;
    UpdateAudible();
}

bool PhotonVoiceCoreService::SetMutePlayerLocally(int speakerId, bool muted) {
    if (muted)
        muted_.insert(std::to_string(speakerId));
    else
        muted_.erase(std::to_string(speakerId));
    UpdateAudible();
    return muted;
}

void PhotonVoiceCoreService::UpdateAudible() {
    client_->audible.clear();
    if (isDeaf_) return;
    for (auto& member : client_->Members())
        if (member != client_->user && !muted_.contains(member)) client_->audible.insert(member);
}

}  // namespace hosted
