#pragma once
#include <set>

#include "hosted/ports/message_transferer.h"
#include "hosted/relay/nakama_manager.h"

namespace hosted {

/// A seat's transport over the relay. It turns the relay's states and presence tables into the transferer's events.
class VavuzNakamaModel final : public BaseMessageTransferer {
public:
    explicit VavuzNakamaModel(NakamaManager& relay);

    MatchType GetMatchType() const override { return MatchType::Online; }
    void SendMessage(int opCode, const std::string& message, const SeatIds& playerIds) override;

    /// Tells the relay that the seat's table stands. Until then nothing is passed on.
    void Begin(engine::Callback<void()> onAllSeated);

    /// No host sends this seat a snapshot, since there is none or the match is over. Gives the stored texts.
    engine::Event<const std::vector<std::string>&> historyReceived;

private:
    void HandleState(int opCode, const std::string& data, int senderId);
    void HandleControl(int opCode, int number);
    void HandlePresence();

    engine::Ref<NakamaManager> relay_;
    engine::Callback<void()> onAllSeated_;
    bool begun_ = false;
    std::set<int> away_;  // as last reported to the seat
};

}  // namespace hosted
