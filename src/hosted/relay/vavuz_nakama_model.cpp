#include "hosted/relay/vavuz_nakama_model.h"

namespace hosted {

VavuzNakamaModel::VavuzNakamaModel(NakamaManager& relay) : relay_(&relay) {
    hostId = relay.presence->HostId();
    relay.matchState.Add(this, &VavuzNakamaModel::HandleState);
    relay.presence->RegisterCallBackForMatchPresenceLobbyUpdate(
        {this, [this](const PresenceTable&) { HandlePresence(); }});
    // Nothing may be decided here meanwhile, since somebody else may take over.
    relay.connectionLost.Add(this, [this] { SetHost(kNobody); });
}

void VavuzNakamaModel::SendMessage(int opCode, const std::string& message, const SeatIds& playerIds) {
    if (relay_) relay_->SendMessage_AsMatchState(opCode, EncryptionManager::Get().Encrypt(message), playerIds);
}

void VavuzNakamaModel::Begin(engine::Callback<void()> onAllSeated) {
    if (!relay_) return;
    onAllSeated_ = std::move(onAllSeated);
    begun_ = true;
    HandlePresence();
    relay_->SendMessage_AsMatchState(relay::kSeated, "");
}

void VavuzNakamaModel::HandleState(int opCode, const std::string& data, int senderId) {
    if (!begun_) return;
    if (senderId == relay::kFromRelay && opCode == relay::kHistory) {
        // Without a host this seat is it. That is no change of host: there is nothing to resume from yet.
        if (hostId == kNobody && relay_->MySeat() <= kGodSeat) hostId = relay_->MySeat();
        historyReceived.Raise(engine::FromJson<std::vector<std::string>>(engine::Json::Parse(data)));
    } else if (senderId == relay::kFromRelay) {
        HandleControl(opCode, engine::Json::TryParse(data).value_or(engine::Json()).Or(kNobody));
    } else {
        OnTransfererRecieveMatchState(opCode, data, senderId);
    }
}

void VavuzNakamaModel::HandleControl(int opCode, int number) {
    if (opCode == relay::kAllSeated) return std::exchange(onAllSeated_, {})();
    if (opCode == relay::kSpectatorCount) return spectatorCountChanged.Raise(std::max(0, number));
    if (hostId != relay_->MySeat()) return;
    if (opCode == relay::kSpectatorJoined) spectatorNeedsData.Raise(number);
    if (opCode == relay::kPlayerRejoined) rejoinedPlayerNeedsData.Raise(number);
    if (opCode == relay::kAskHost) relay_->SendMessage_AsMatchState(relay::kAcknowledge, std::to_string(hostId));
}

void VavuzNakamaModel::HandlePresence() {
    if (!begun_) return;
    SetHost(relay_->presence->HostId());
    for (auto& row : relay_->presence->GetUserPresencesTable()) {
        if (row.username == relay_->Username()) continue;
        if (row.currentStatus == relay::kHere) {
            if (away_.erase(row.logicalId)) playerRejoined.Raise(row.logicalId);
        } else if (away_.insert(row.logicalId).second) {
            playerLeft.Raise(row.logicalId);
        }
    }
}

}  // namespace hosted
